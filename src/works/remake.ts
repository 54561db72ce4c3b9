import { mediaKind } from '@/utils/mediaUrl'
import { siteConfig } from '@/utils/site'
import { asNumber, asText, type Fields } from '@/utils/values'
import { isComic } from './labels'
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
  'first_frame_url first_frame imageUrl'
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

function modeOf(work: WorkItem, order: Fields, pictures: string[]) {
  const told = isComic(work) ? work.mode : firstText(order, 'mode')
  return told || (isAfterReferences(order) ? 'ref' : pictures.length ? 'image' : 'text')
}

/** `wanxiang` makes pictures and four kinds of videos on one page, at very different prices. */
function wanxiangModeOf(work: WorkItem, order: Fields): string {
  const makesPictures = `${work.project_code} ${work.model_code}`.includes('image')
  return firstText(order, 'wanxiang_mode') || (makesPictures ? 'text2image' : '')
}

const addressIn = (order: Fields, ...names: string[]) => siteConfig.fullUrl(firstText(order, ...names))

/** What a page chooses among and finds again by the name in its order. */
const choices = [
  'model',
  'model_id',
  'scene_id',
  'action_id',
  'audio',
  'multi_shot',
  'platform',
  'style',
  'negative_prompt',
  'product_name',
  'product_url',
  'template_id',
  'template_duration',
  'task_type',
  'edit_options',
  // Of a story.
  'material_ids',
  'voice_id',
  'scene_count',
  'ratio',
  'bgm',
  'bgm_volume',
  'subtitle',
  // Of a song.
  'custom_mode',
  'make_instrumental',
  'title',
  'tags',
  'gender',
]

/**
 * Photos of people, clips and sounds. They go to their own user alone: whoever is seen or heard in them has not agreed
 * to speak or dance for anybody else.
 */
function ownMediaIn(order: Fields, [photo = '']: string[]) {
  const clips = ['ref_videos', 'video_url', 'videoUrl', 'action_video_url'].map((field) =>
    addressesOf(order[field]).filter(Boolean),
  )
  const sounds = [
    { url: addressIn(order, 'audio_url'), seconds: asNumber(order.audio_duration) || undefined },
  ]
  // Their seconds are paid again, like those of any clip that has a name.
  const clipAt = (url: string) => ({ url: siteConfig.fullUrl(url), name: '参考视频' })
  return {
    face_image: photo,
    model_image: addressIn(order, 'model_image', 'model_img_url'),
    custom_model_url: addressIn(order, 'custom_model_url'),
    custom_scene_url: addressIn(order, 'custom_scene_url'),
    clips: (clips.find((urls) => urls.length) ?? []).map(clipAt),
    sounds: sounds.filter(({ url }) => url),
    // A model that the service offers at run time has inputs of its own.
    params: order,
  }
}

/**
 * The page that makes a work again, and what its order had brought: words, media and mode; `route` is empty when there
 * is none. Size, length and number begin anew, except those of a story. Somebody else's work brings its result as `otherwise`, which stands in for
 * pictures that the order did without.
 */
export function remakeOf(work: WorkItem, otherwise?: string) {
  const order = paramsOf(work)
  const page = resolveWorkPage(work)
  const mode = page === '/pages/video/wanxiang' && wanxiangModeOf(work, order)
  const sent = picturesIn(order)
  const image_urls = (sent.length ? sent : [otherwise ?? ''].filter(isPicture)).map(siteConfig.fullUrl)
  return {
    route: mode ? `${page}?mode=${mode}` : page,
    left: {
      ...Object.fromEntries(choices.map((name) => [name, requestParam(work, name)])),
      prompt:
        firstText(order, 'prompt', 'video_prompt', 'content', 'text', 'script_text') ||
        work.prompt ||
        work.story_text,
      image: image_urls[0] ?? '',
      image_urls,
      ...framesIn(order, image_urls),
      mode: modeOf(work, order, image_urls),
      made_by: work.model_code,
      clothes_image: addressIn(order, 'clothes_image'),
      bg_image: addressIn(order, 'bg_image'),
      mask_url: addressIn(order, 'mask_url'),
      // Of a series: what each picture was to show, and how many stages there are.
      prompts: work._groupItems?.map((stage) => asText(paramsOf(stage).prompt)),
      total_count: order.total_count,
      ...(otherwise === undefined && ownMediaIn(order, image_urls)),
    },
  }
}
