import type { PictureFile, Size } from '@/shell/drawing'
import type { PickedImage } from './photos'
import { toolPixelRatio, placeIn, scaled } from './sizes'

const usualWidth = 750
/** What every phone can draw. Above this height, the picture becomes narrower. */
export const tallest = 16_384

const heightAt = (width: number, photo: Size) => Math.max(1, Math.round((width * photo.height) / photo.width))

export const totalHeight = (photos: Size[], gap: number, width = usualWidth) =>
  photos.reduce((sum, photo) => sum + heightAt(width, photo), gap * Math.max(0, photos.length - 1))

/** As it is drawn: of the usual width, or narrower where it would be too tall. */
export function joinedSize(photos: Size[], gap: number): Size {
  const usualHeight = totalHeight(photos, gap)
  // Gaps do not shrink, and a photo may be rounded up.
  const gaps = gap * (photos.length - 1)
  const share = (tallest - gaps - photos.length) / (usualHeight - gaps)
  const width = usualHeight > tallest ? Math.floor(usualWidth * share) : usualWidth
  return { width, height: totalHeight(photos, gap, width) }
}

/** The photos below each other, all of one width. */
export function longPicture(photos: PickedImage[], gap: number, background: string): PictureFile {
  const size = joinedSize(photos, gap)
  const { width } = size
  const scale = Math.max(1, Math.min(toolPixelRatio(), 4096 / Math.max(width, size.height)))

  let y = 0
  const places = photos.map((photo) => {
    const place = { x: 0, y, width, height: heightAt(width, photo) }
    y += place.height + gap
    return { file: photo.file, to: placeIn(scale, place) }
  })
  return { ...scaled(size, scale), background, photos: places, type: 'image/jpeg', quality: 0.92 }
}
