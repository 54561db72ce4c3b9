import { askRecord } from '@/service/askService'
import { showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import {
  downloadUrl,
  hasPendingSubtitles,
  isMusicWork,
  isProductNote,
  notePictures,
  type WorkItem,
} from '@/works/records'
import { readSeries } from '../kinds/series'

/** What `vk-download` does for the pages with works. */
export interface Downloads {
  downloadStart(url: string, kind?: 'audio'): unknown
  downloadBatch(urls: string[]): unknown
}

export function saveFiles(urls: string[], downloads: Downloads | null | undefined, kind?: 'audio') {
  const addresses = urls.map(siteConfig.fullUrl)
  return addresses.length > 1
    ? downloads?.downloadBatch(addresses)
    : downloads?.downloadStart(addresses[0]!, kind)
}

/** All pictures of a series or a note; otherwise the song, the film or the result. */
async function filesOf(work: WorkItem): Promise<string[]> {
  if (work._groupItems) return readSeries(work._groupItems).images
  if (!isProductNote(work) || work.status !== 'success') return [downloadUrl(work)].filter(Boolean)
  const pictures = notePictures(work)
  if (pictures.length) return pictures
  // The list may leave them out.
  const { generated_images } = await askRecord('Tenant.productNoteDetail', { id: work.id })
  return notePictures({ ...work, generated_images })
}

async function agreesToBare(): Promise<boolean> {
  const { confirm } = await dialogs.modal({
    title: '字幕合成中',
    content: '现在下载的视频还没有字幕，建议稍后再下载',
    confirmText: '仍要下载',
    cancelText: '稍后下载',
  })
  return confirm
}

/** Saves a work on the phone, whole. `nothing` says that there is none yet. */
export async function saveWork(work: WorkItem, downloads: Downloads | null | undefined, nothing: string) {
  try {
    const files = await filesOf(work)
    if (!files.length) return uiKit.toast(nothing)
    if (hasPendingSubtitles(work) && !(await agreesToBare())) return
    return saveFiles(files, downloads, isMusicWork(work) ? 'audio' : undefined)
  } catch (error) {
    showFailure(error, '加载失败，请重试')
  }
}
