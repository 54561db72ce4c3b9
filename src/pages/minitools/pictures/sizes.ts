import type { Box, Size } from '@/shell/drawing'

export function toolPixelRatio(): number {
  const { devicePixelRatio: ratio } = window
  return ratio > 0 && Number.isFinite(ratio) ? Math.min(3, ratio) : 2
}

/** By how much a file is larger than what the tool draws: it is as sharp as the screen, up to 4096 pixels. */
export const sharpness = ({ width, height }: Size): number =>
  Math.max(1, Math.min(toolPixelRatio(), 4096 / Math.max(width, height)))

/** Whole pixels, and one at least. */
export const scaled = ({ width, height }: Size, scale: number): Size => ({
  width: Math.max(1, Math.round(width * scale)),
  height: Math.max(1, Math.round(height * scale)),
})

/** The size with its longer side brought down to a limit. Nothing grows. */
export const fitted = (size: Size, longest: number): Size =>
  scaled(size, Math.min(1, longest / Math.max(size.width, size.height)))

/** The size of the file for what a tool draws at this size. */
export const fileSize = (size: Size): Size => scaled(size, sharpness(size))

/** Moved and enlarged without a gap to its neighbours: edges fall on whole pixels. */
export function placeIn(scale: number, { x, y, width, height }: Box): Box {
  const [left, top] = [Math.round(x * scale), Math.round(y * scale)]
  return {
    x: left,
    y: top,
    width: Math.round((x + width) * scale) - left,
    height: Math.round((y + height) * scale) - top,
  }
}

/** Such as "1.0 KB". */
export function formatBytes(bytes: number): string {
  if (!(bytes >= 1024)) return `${bytes || 0} B`
  return bytes < 1_048_576 ? `${(bytes / 1024).toFixed(1)} KB` : `${(bytes / 1_048_576).toFixed(2)} MB`
}
