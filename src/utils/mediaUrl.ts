import { externalSoundHosts, mediaHosts, siteConfig, videoHosts } from './site'
import { asText } from './values'

const videoEndings = ['mp4', 'mov', 'avi', 'webm', 'mkv', 'flv', 'wmv', 'm4v', '3gp', 'm3u8']
export const soundEndings = 'mp3 wav flac aac ogg wma m4a opus amr ape aiff audio'.split(' ')

const withoutQuery = (url: string) => asText(url).split(/[?#]/, 1)[0]!
const hostOf = (url: string) => /^(?:https?:)?\/\/([^/:?#]+)/i.exec(url)?.[1]?.toLowerCase() ?? ''
const liesOn = (hosts: string[], url: string) => hosts.some((host) => `.${hostOf(url)}`.endsWith(`.${host}`))

/** Lower-case ending of the address's path, without its dot. */
export const endingOf = (url: string) => /\.(\w{2,5})$/.exec(withoutQuery(url))?.[1]?.toLowerCase() ?? ''

export function mediaKind(url: string): 'image' | 'video' | 'audio' {
  if (videoEndings.includes(endingOf(url))) return 'video'
  if (soundEndings.includes(endingOf(url))) return 'audio'
  return liesOn(videoHosts, url) ? 'video' : 'image'
}

export const isVideoUrl = (url: string) => mediaKind(url) === 'video'

/** Only media that the service has stored can be resized or shown as a still. */
export const isStored = (url: string) => url.includes('/uploads/') || liesOn(mediaHosts, url)

export const isExternalSound = (url: string) => liesOn(externalSoundHosts, url)

/** The absolute address with a processing step of the object store, unless it has one already. */
function processed(url: string, step: string): string {
  const [address = ''] = siteConfig.fullUrl(url).split('#', 1)
  if (!isStored(address) || address.includes('x-oss-process')) return address
  return `${address}${address.includes('?') ? '&' : '?'}x-oss-process=${step}`
}

/** A picture no wider than it is drawn. */
export const resizedUrl = (url: string, width: number) => processed(url, `image/resize,w_${width}`)

/** A still of a stored video; an empty text for a video that the service cannot take one of. */
export function stillUrl(url: string, { width = 400, at = 1000 } = {}): string {
  if (!isStored(siteConfig.fullUrl(url))) return ''
  return processed(url, `video/snapshot,t_${at},f_jpg,w_${width},m_fast`)
}

/** What a small preview of an image or a video shows; an empty text when only an icon can stand for it. */
export const previewUrl = (url: string, width = 400) =>
  isVideoUrl(url) ? stillUrl(url, { width }) : resizedUrl(url, width)
