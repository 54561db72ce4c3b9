import type { PictureFile } from '@/shell/drawing'
import type { PickedImage } from './photos'
import { fileSize, fitted } from './sizes'

export const sides = [
  { value: 640, label: '640px', note: '高清' },
  { value: 480, label: '480px', note: '标准' },
  { value: 320, label: '320px', note: '小图' },
]

/** A photo as a smaller JPEG, never with more pixels than it has; `quality` in percent. */
export function smallerPicture(photo: PickedImage, longest: number, quality: number): PictureFile {
  const { width, height } = fileSize(fitted(photo, longest))
  return {
    ...fitted(photo, Math.max(width, height)),
    background: '#FFFFFF',
    photos: [{ file: photo.file }],
    type: 'image/jpeg',
    quality: quality / 100,
  }
}

/** By how much files became smaller, such as "63%"; empty when they did not. */
export const savedShare = (before: number, after: number) =>
  after > 0 && after < before ? `${Math.round(100 * (1 - after / before))}%` : ''

export const sumOf = <Item>(items: readonly Item[], bytesOf: (item: Item) => number) =>
  items.reduce((sum, item) => sum + bytesOf(item), 0)
