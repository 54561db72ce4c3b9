import { isVideoUrl, previewUrl } from '@/utils/mediaUrl'
import { isBlocked } from './failures'
import { isFilmRunning } from './film'
import { isFilm, isMusicWork, isSoundUrl, isUnfinished, type WorkItem } from './records'

/** The picture that stands for a work; an empty text when it has none. */
export function workCoverUrl(work: WorkItem, width = 400): string {
  const { result_url, first_frame_url, image_url, cover_url, film_url } = work
  const addresses = isFilm(work)
    ? [film_url, cover_url]
    : work.project_code === 'remove_image_subtitle'
      ? [result_url]
      : [first_frame_url, image_url, cover_url, result_url]
  for (const address of addresses) {
    const cover = address && !isSoundUrl(address) ? previewUrl(address, width) : ''
    if (cover) return cover
  }
  return ''
}

export type CardPicture = 'blocked' | 'running' | 'failed' | 'cover' | 'song' | 'video' | 'none'

/** What the square of a card shows. */
export function cardPicture(work: WorkItem, hasCover: boolean): CardPicture {
  if (isBlocked(work)) return 'blocked'
  if (isUnfinished(work)) return 'running'
  if (isFilm(work)) {
    const isRunning = isFilmRunning(work)
    if (hasCover && (work.film_url || !isRunning)) return 'cover'
    if (isRunning) return 'running'
  }
  if (work.status !== 'success') return work.status === 'failed' ? 'failed' : 'none'
  if (hasCover) return 'cover'
  return isMusicWork(work) ? 'song' : isVideoUrl(work.result_url) ? 'video' : 'none'
}

const artColors = [
  ['#EEF4FF', '#D6E6FF', '#2E6CEC'],
  ['#F3EEFF', '#E2D9FF', '#7A5AF8'],
  ['#EAF7F2', '#D2EFE3', '#12805C'],
  ['#FFF3EC', '#FFE1CE', '#D2691E'],
  ['#FDEFF3', '#FBD9E3', '#D6417E'],
  ['#ECF5FB', '#D6E9F6', '#1F7A9C'],
]

/** A song without a cover always has the same colours: two for the ground and one for the note on it. */
export function musicArtColors(title: string): string[] {
  let hash = 0
  for (let index = 0; index < title.length; index++) hash = (hash * 31 + title.charCodeAt(index)) | 0
  return artColors[Math.abs(hash) % artColors.length]!
}
