/*
 * Cuts a photo into equal tiles, each described as a JPEG of its own. Size and source are computed
 * apart: one size, brought to whole pixels, serves all the tiles, while the source boxes divide
 * the photo's own pixels.
 */
import type { PictureFile } from '@/shell/drawing'
import type { PickedImage } from './photos'
import { fileSize, fitted, scaled } from './sizes'

/** The ways to cut a photo: columns by rows. */
export const grids = {
  '3x3': { name: '九宫格', columns: 3, rows: 3 },
  '2x2': { name: '四宫格', columns: 2, rows: 2 },
  '1x3': { name: '竖切三张', columns: 1, rows: 3 },
  '3x1': { name: '横切三张', columns: 3, rows: 1 },
  '2x3': { name: '六宫格', columns: 2, rows: 3 },
  '4x4': { name: '十六宫格', columns: 4, rows: 4 },
}
export type GridMode = (typeof grids)[keyof typeof grids]

/** The tiles of a photo, row by row. */
export function tilesOf(photo: PickedImage, { columns, rows }: GridMode): PictureFile[] {
  const whole = fitted(photo, 640)
  const drawn = scaled({ width: whole.width / columns, height: whole.height / rows }, 1)
  const size = fileSize(drawn)
  // Left unrounded, so that neighbouring boxes meet: 2000 pixels in 3 rows are 666.67 each.
  const [width, height] = [photo.width / columns, photo.height / rows]
  return Array.from({ length: columns * rows }, (_, index) => {
    // Index 4 of three columns is column 1, row 1.
    const [x, y] = [(index % columns) * width, Math.floor(index / columns) * height]
    return {
      ...size,
      photos: [{ file: photo.file, from: { x, y, width, height } }],
      background: '#FFFFFF',
      type: 'image/jpeg',
      quality: 0.95,
    }
  })
}
