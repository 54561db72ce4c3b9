import { shallowReactive } from 'vue'
import { fileOf, isLocalFile } from '@/shell/files'
import { media, type PickedFile } from '@/shell/media'
import { siteConfig } from '@/utils/site'

/** A video or a sound as a form holds it: plain data. */
export interface Clip {
  /** Its address, or the handle of a file that is stored with the submit. */
  url: string
  /** Undefined while it is not known. */
  seconds?: number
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

/** What a player can open. */
export const playableUrl = (url: string) => (isLocalFile(url) ? url : siteConfig.fullUrl(url))

/** What has been measured, by address. */
export const clipLengths = shallowReactive(new Map<string, number>())
const measuring = new Map<string, Promise<number | undefined>>()

/**
 * The length of a clip in seconds, or undefined when it cannot be read. Each call after a failure tries again; the
 * clip's card takes over what is found.
 */
export async function clipSeconds({ url, seconds }: Clip): Promise<number | undefined> {
  const known = seconds ?? clipLengths.get(url)
  if (known) return known
  if (!measuring.has(url))
    measuring.set(
      url,
      measure(url).finally(() => measuring.delete(url)),
    )
  return measuring.get(url)
}

async function measure(url: string) {
  try {
    const seconds = await media.clipSeconds(playableUrl(url))
    if (seconds > 0) clipLengths.set(url, seconds)
  } catch (error) {
    console.warn('[素材] 时长未识别', url, error)
  }
  return clipLengths.get(url)
}
