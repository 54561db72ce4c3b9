import { toHex } from '../calculators/color'

/** One of the colours that fill the most of a picture. */
export interface DominantColor {
  r: number
  g: number
  b: number
  hex: string
  /** Its share of the picture, at least 1. */
  percent: number
}

const most = 6
/** Nearer colours look alike; only the more frequent one counts. */
const nearest = 48

const distance = (one: DominantColor, [r, g, b]: number[]) =>
  Math.abs(one.r - r!) + Math.abs(one.g - g!) + Math.abs(one.b - b!)

/** The main colours of a picture's pixels (red, green, blue, opacity), the most frequent one first. */
export function mainColors(pixels: ArrayLike<number>): DominantColor[] {
  const counts = new Map<number, number>()
  let total = 0
  for (let place = 0; place < pixels.length; place += 4) {
    if (pixels[place + 3]! < 100) continue
    // Colours that differ only in their lower half are one.
    const [r, g, b] = [pixels[place]! >> 4, pixels[place + 1]! >> 4, pixels[place + 2]! >> 4]
    const color = (r << 8) | (g << 4) | b
    counts.set(color, (counts.get(color) ?? 0) + 1)
    total++
  }

  const colors: DominantColor[] = []
  for (const [color, count] of [...counts].sort(([, one], [, other]) => other - one)) {
    const [r, g, b] = [(color >> 8) << 4, ((color >> 4) & 15) << 4, (color & 15) << 4] as const
    if (colors.some((kept) => distance(kept, [r, g, b]) < nearest)) continue
    const percent = Math.max(1, Math.round((count / total) * 100))
    colors.push({ r, g, b, hex: toHex([r, g, b]), percent })
    if (colors.length === most) break
  }
  return colors
}
