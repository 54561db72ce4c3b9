import { shareLinkHosts, siteConfig } from '@/utils/site'
import { endingOf, soundEndings } from '@/utils/mediaUrl'
import { asText, type Fields } from '@/utils/values'

export type ContentKind = 'text' | 'image' | 'audio' | 'video'

/** One text or medium that a request would bring to the service. */
export interface Content {
  kind: ContentKind
  value: string
}

const moderationTextFields = [
  'prompt',
  'speech_text',
  'text',
  'description',
  'script',
  'message',
  'story_text',
  'title',
  'product_name',
  'nickname',
  'action_prompt',
  'subtitle',
  'lyrics',
  'topic',
  'content',
  'input',
  'query',
  'design_desc',
  'clone_text',
  'idea',
  'script_text',
]

/** Each holds an address, a list of them, or such a list as JSON text. */
const moderationMediaFields = [
  'images',
  'image_urls',
  'image_url',
  'mask_url',
  'product_img_url',
  'product_image',
  'model_img_url',
  'model_image',
  'avatar',
  'ref_images',
  'custom_model_url',
  'custom_scene_url',
  'clothes_image',
  'scene_image',
  'composite_url',
  'file_url',
  'file_urls',
  'imageUrl',
  'imageUrls',
  'first_frame',
  'last_frame',
  'audio_url',
  'audio_urls',
  'voice_url',
  'voice_urls',
  'clone_audio_url',
  'bgm_url',
  'sound_url',
  'audio',
  'video_url',
  'video_urls',
  'ref_video_url',
  'reference_video',
  'reference_video_url',
  'action_video_url',
  'ref_videos',
]

/** The texts of a request; its media only when it has no text. */
export function contentOf(data: Fields): Content[] {
  const texts = moderationTextFields
    .map((field) => data[field])
    .filter((value) => typeof value === 'string')
    .map((text) => text.trim())
    .filter(Boolean)
  if (texts.length) return [...new Set(texts)].map((value) => ({ kind: 'text', value }))
  if (data._skip_media_precheck === true) return []

  const byPath = new Map<string, string>()
  for (const address of moderationMediaFields.flatMap((field) => addressesIn(data[field]))) {
    const [path = ''] = address.split('?', 1)
    if (!byPath.has(path)) byPath.set(path, address)
  }
  const addresses = [...byPath.values()].filter((address) => !isSocialShareLink(address))
  return addresses.map((value) => ({ kind: mediaKind(value), value }))
}

function addressesIn(value: unknown): string[] {
  let list = Array.isArray(value) ? value : [value]
  try {
    const parsed: unknown = JSON.parse(asText(value))
    if (Array.isArray(parsed)) list = parsed
  } catch {
    // A plain address.
  }
  return list.filter((entry) => typeof entry === 'string' && entry !== '').map(siteConfig.fullUrl)
}

/** Whether the address leads to a page of a video or social site, and not to a media file. */
export function isSocialShareLink(address: string): boolean {
  if (!/^https?:\/\//i.test(address)) return false
  if (/\.(mp4|m4v|mov|webm|flv|mkv|avi|m3u8)([?#&]|$)|mime_type=video|x-oss-process=video\//i.test(address))
    return false
  try {
    const host = `.${new URL(address).hostname}`
    return shareLinkHosts.some((shareHost) => host.endsWith(`.${shareHost}`))
  } catch {
    return false
  }
}

export const isAudioUrl = (address: string) => soundEndings.includes(endingOf(address))

function mediaKind(address: string): ContentKind {
  if (isAudioUrl(address)) return 'audio'
  const isVideo = /x-oss-process=video\/|\.(mp4|webm|mov|avi|mkv|m3u8|flv)([?#&/]|$)/i.test(address)
  return isVideo ? 'video' : 'image'
}
