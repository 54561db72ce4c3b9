import { mediaKind } from '@/utils/mediaUrl'
import { siteConfig } from '@/utils/site'
import { asText, type Fields } from '@/utils/values'
import { firstText, paramsOf, requestParam, type WorkItem } from './records'
import { resolveWorkPage } from './workPages'

const isPicture = (url: string) => url !== '' && mediaKind(url) === 'image'

/** One address, a list of them, or such a list as JSON text. */
function addressesOf(images: unknown): string[] {
  if (Array.isArray(images)) return images.map(asText)
  const text = asText(images)
  try {
    const list: unknown = JSON.parse(text)
    return Array.isArray(list) ? list.map(asText) : [text]
  } catch {
    return [text]
  }
}

/** Where the studios send the pictures that something is made after. */
const pictureFields = (
  'images image_urls reference_images ref_images image_url product_image product_img_url image ' +
  'first_frame_url first_frame'
).split(' ')

function picturesIn(order: Fields): string[] {
  const sent = pictureFields.map((field) => addressesOf(order[field]).filter(isPicture))
  return sent.find((pictures) => pictures.length) ?? []
}

/** A video that leads from one picture to another; some makers get the two as a list. */
function framesIn(order: Fields, [first, second]: string[]) {
  const isPair = order.aspect_ratio === 'adaptive' || order.generation_type === 'FIRST&LAST'
  const last = firstText(order, 'last_frame_url', 'last_frame') || (isPair && second)
  return first && last ? { first_frame_url: first, last_frame_url: siteConfig.fullUrl(last) } : {}
}

/** Some makers follow several pictures, and others only the one that a video begins with. */
const isAfterReferences = ({ scene, generation_type, model }: Fields) =>
  scene === 'r2v' || generation_type === 'REFERENCE' || asText(model).endsWith('-r2v')

/** `wanxiang` makes pictures and four kinds of videos on one page, at very different prices. */
function wanxiangModeOf(work: WorkItem, order: Fields): string {
  const makesPictures = `${work.project_code} ${work.model_code}`.includes('image')
  return firstText(order, 'wanxiang_mode') || (makesPictures ? 'text2image' : '')
}

/**
 * The page that makes a work again, and what its order had brought: words, pictures and mode; `route` is empty when there
 * is none. Size, length and number begin anew. Somebody else's work brings its result as `otherwise`, which stands in for
 * pictures that the order did without. Its people have not agreed to speak or dance for anybody else.
 */
export function remakeOf(work: WorkItem, otherwise?: string) {
  const order = paramsOf(work)
  const page = resolveWorkPage(work)
  const mode = page === '/pages/video/wanxiang' && wanxiangModeOf(work, order)
  const sent = picturesIn(order)
  const isOwn = otherwise === undefined
  const image_urls = (sent.length ? sent : [otherwise ?? ''].filter(isPicture)).map(siteConfig.fullUrl)
  return {
    route: mode ? `${page}?mode=${mode}` : page,
    left: {
      prompt:
        firstText(order, 'prompt', 'video_prompt', 'content', 'text', 'script_text') ||
        work.prompt ||
        work.story_text,
      image: image_urls[0] ?? '',
      image_urls,
      ...framesIn(order, image_urls),
      mode: isAfterReferences(order) ? 'ref' : image_urls.length ? 'image' : 'text',
      made_by: work.model_code,
      clothes_image: siteConfig.fullUrl(firstText(order, 'clothes_image')),
      model_image: siteConfig.fullUrl(firstText(order, 'model_image', 'model_img_url')),
      bg_image: siteConfig.fullUrl(firstText(order, 'bg_image')),
      mask_url: siteConfig.fullUrl(firstText(order, 'mask_url')),
      // The shop that a link leads to.
      product_url: firstText(order, 'product_url'),
      platform: firstText(order, 'platform'),
      // Of people who speak or dance.
      face_image: isOwn ? (image_urls[0] ?? '') : '',
      clip_url: isOwn ? siteConfig.fullUrl(firstText(order, 'video_url')) : '',
      template_id: order.template_id,
      template_duration: order.template_duration,
      // Of a song.
      custom_mode: requestParam(work, 'custom_mode'),
      make_instrumental: requestParam(work, 'make_instrumental'),
      title: requestParam(work, 'title'),
      tags: requestParam(work, 'tags'),
      model: requestParam(work, 'model'),
      gender: requestParam(work, 'gender'),
    },
  }
}
