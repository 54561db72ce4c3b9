import type { Query } from '@/shell/pages'
import type { Result } from '@/studio/studio'
import { siteConfig } from '@/utils/site'
import { asRecord, asText, type Fields } from '@/utils/values'

/** Without its watermark: a video, or the pictures of a post. */
export interface CleanMedia {
  isSet: boolean
  title: string
  /** Of the video. */
  url: string
  cover: string
  /** Of the set. */
  images: string[]
}

const imagesOf = (list: unknown) =>
  (Array.isArray(list) ? list : [])
    .map((image) => siteConfig.fullUrl(asText(asRecord(image).url)))
    .filter(Boolean)

/** The page holds the result in its address: a reload must not lose it, and no list has the pictures of a post. */
function pageFor(query: Query) {
  const fields = Object.entries(query).filter(([, value]) => value)
  const text = fields.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')
  return `/pages/video/removeWatermarkSuccess?${text}`
}

/** The service's answer, or why there is nothing in it. */
export function readAnswer(answer: Fields): Result | string {
  const data = asRecord(answer.data)
  if (data._code_204) return '暂不支持该视频格式，请尝试其他链接'
  const url = siteConfig.fullUrl(asText(data.video_url) || asText(answer.video_url))
  const title = asText(data.title) || asText(answer.message) || '去水印视频'
  if (url) return { route: pageFor({ url, title, cover: siteConfig.fullUrl(asText(data.cover_url)) }) }
  const images = imagesOf(data.images).map((image) => ({ url: image }))
  if (!images.length) return '未获取到视频或图片，请检查链接是否正确'
  return { route: pageFor({ type: 'images', title, images: JSON.stringify(images) }) }
}

export function readQuery({ type, title = '', url = '', cover = '', images = '' }: Query): CleanMedia {
  if (type !== 'images') return { isSet: false, title, url, cover, images: [] }
  const media = { isSet: true, title, url: '', cover: '' }
  try {
    return { ...media, images: imagesOf(JSON.parse(images)) }
  } catch {
    return { ...media, images: [] }
  }
}
