import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { downloadUrl, isMusicWork, type WorkItem } from '@/works/records'

/** What `vk-download` does for the pages with works. */
export interface Downloads {
  downloadStart(url: string, kind?: 'audio'): unknown
}

/** Saves the song, the film or the result on the phone. `nothing` says that there is none yet. */
export function saveWork(work: WorkItem, downloads: Downloads | null | undefined, nothing: string) {
  const url = downloadUrl(work)
  if (!url) return uiKit.toast(nothing)
  downloads?.downloadStart(siteConfig.fullUrl(url), isMusicWork(work) ? 'audio' : undefined)
}
