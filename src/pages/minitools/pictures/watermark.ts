import type { PictureFile, Size } from '@/shell/drawing'
import type { PickedImage } from './photos'
import { fitted, scaled, sharpness } from './sizes'

export const markColors = [
  { value: '#FFFFFF', label: '白色' },
  { value: '#000000', label: '黑色' },
  { value: '#2F64F5', label: '品牌蓝' },
  { value: '#94A3B8', label: '浅灰' },
]

/** Top, middle or bottom; left, centre or right. */
export const positions = {
  tl: '左上',
  tc: '上方居中',
  tr: '右上',
  ml: '左侧居中',
  mc: '正中',
  mr: '右侧居中',
  bl: '左下',
  bc: '下方居中',
  br: '右下',
}

export interface Mark {
  words: string
  /** On a picture whose longer side has 640 pixels. */
  size: number
  /** In percent. */
  opacity: number
  color: string
  position: keyof typeof positions
  tiled: boolean
}

/** Where the text stands, by the left end of its baseline. */
export function markPlaces(
  { width: W, height: H }: Size,
  font: number,
  textWidth: number,
  { position, tiled }: Pick<Mark, 'position' | 'tiled'>,
) {
  if (tiled) {
    const places = []
    for (let y = 4 * font; y < H + 4 * font; y += 4 * font)
      for (let x = -textWidth; x < W + textWidth; x += textWidth + 2 * font) places.push({ x, y })
    return places
  }
  const margin = Math.round(0.8 * font)
  const [band, column] = position
  const x = { l: margin, c: (W - textWidth) / 2, r: W - textWidth - margin }[column!]!
  const y = { t: margin + font, m: H / 2 + font / 2, b: H - margin }[band!]!
  return [{ x: Math.max(0, x), y: Math.max(font, Math.min(H - 2, y)) }]
}

/** Tells how wide words become. */
type Measure = (words: string, size: number) => number

/** The mark on a photo of this size, and the size that both are drawn at. */
export function drawnMark(photo: Size, mark: Mark, measure: Measure) {
  const size = fitted(photo, 1024)
  const font = Math.max(8, Math.round((mark.size * Math.max(size.width, size.height)) / 640))
  const width = measure(mark.words, font) || font * mark.words.length
  const scale = sharpness(size)
  const places = markPlaces(size, font, width, mark).map(({ x, y }) => ({ x: x * scale, y: y * scale }))
  const opacity = Math.round((mark.opacity / 100) * 255)
  return {
    ...scaled(size, scale),
    text: {
      words: mark.words,
      size: font * scale,
      color: mark.color + opacity.toString(16).padStart(2, '0'),
      places,
    },
  }
}

export const markedPicture = (photo: PickedImage, mark: Mark, measure: Measure): PictureFile => ({
  ...drawnMark(photo, mark, measure),
  background: '#FFFFFF',
  photos: [{ file: photo.file }],
  type: 'image/jpeg',
  quality: 0.92,
})
