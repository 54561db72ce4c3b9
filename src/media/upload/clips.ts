import { ApiError } from '@/service/http'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { fileOf, isLocalFile } from '@/shell/files'
import { media, type PickedFile } from '@/shell/media'
import { siteConfig } from '@/utils/site'
import { storeKept, type UploadOptions } from '.'

/** A video or a sound as a form holds it: plain data. */
export interface Clip {
  /** Its address, or the handle of a file that is stored with the submit. */
  url: string
  /** Undefined while it is not known. */
  seconds?: number
  /** The last look found no length. */
  isUnread?: boolean
  /** Of a file from the phone. A clip of the asset library has none. */
  name?: string
  /** Bytes. */
  size?: number
}

export const clipOf = ({ name, size, duration }: PickedFile, url: string): Clip => ({
  url,
  seconds: duration || undefined,
  name,
  size,
})

/** A file that was kept for the submit is gone after a reload. */
export const isThere = ({ url }: Clip) => Boolean(url) && (!isLocalFile(url) || fileOf(url) !== undefined)

/** The address of a video that goes up with its order. Whatever stops it says that the upload has failed. */
export const storeClip = ({ url }: Clip, options: UploadOptions) =>
  storeKept(url, 'video', options).catch((error: unknown) => {
    if (error instanceof ApiError || wasCancelled(error)) throw error
    throw new ApiError(error instanceof ShellFailure ? '上传失败，请检查网络连接' : '上传失败')
  })

/** What a player can open. */
export const playableUrl = (url: string) => (isLocalFile(url) ? url : siteConfig.fullUrl(url))

/**
 * Fills in the lengths that are not known yet. One that cannot be read stays undefined, and the next call tries again:
 * a price that needs it can wait for this.
 */
export const measureClips = (clips: Clip[]) => Promise.all(clips.map(measure))

async function measure(clip: Clip) {
  if (clip.seconds) return
  clip.seconds = await secondsOf(clip.url)
  clip.isUnread = !clip.seconds
}

async function secondsOf(url: string): Promise<number | undefined> {
  try {
    return (await media.clipSeconds(playableUrl(url))) || undefined
  } catch (error) {
    console.warn('[素材] 时长未识别', url, error)
    return undefined
  }
}
