/*
 * Works out which part of a photo to keep for a ratio and an anchor, and describes the JPEG made
 * of it. The box is in the photo's own pixels and may have fractions; the size of the file is
 * derived from that box, not from the whole photo.
 */
import type { Box, PictureFile, Size } from '@/shell/drawing'
import type { PickedImage } from './photos'
import { fileSize, fitted } from './sizes'

/** Width by height; 0 keeps the whole picture. */
export const ratios = {
  '1:1': { name: '方图', value: 1 },
  '4:3': { name: '横图', value: 4 / 3 },
  '3:4': { name: '竖图', value: 3 / 4 },
  '16:9': { name: '横屏', value: 16 / 9 },
  '9:16': { name: '竖屏', value: 9 / 16 },
  free: { name: '比例', value: 0 },
}
export const anchors = { center: '居中', top: '靠上', bottom: '靠下', left: '靠左', right: '靠右' }

export type CropRatio = keyof typeof ratios
export type CropAnchor = keyof typeof anchors
export interface Cut {
  ratio: CropRatio
  anchor: CropAnchor
}

/** The largest part of a photo that has the ratio. */
export function cropBox({ width: W, height: H }: Size, { ratio, anchor }: Cut): Box {
  const { value } = ratios[ratio]
  // A photo wider than the ratio keeps its full height, otherwise its full width: 4000 × 3000 to
  // 1:1 gives 3000 × 3000.
  const [width, height] = !value ? [W, H] : W / H > value ? [H * value, H] : [W, W / value]
  // At least one of these is 0, so 'top' moves nothing in a photo cut at its sides.
  const [right, bottom] = [W - width, H - height]
  return {
    x: anchor === 'left' ? 0 : anchor === 'right' ? right : right / 2,
    y: anchor === 'top' ? 0 : anchor === 'bottom' ? bottom : bottom / 2,
    width,
    height,
  }
}

export function croppedPicture(photo: PickedImage, cut: Cut): PictureFile {
  const from = cropBox(photo, cut)
  return {
    ...fileSize(fitted(from, 640)),
    background: '#FFFFFF',
    photos: [{ file: photo.file, from }],
    type: 'image/jpeg',
    quality: 0.92,
  }
}
