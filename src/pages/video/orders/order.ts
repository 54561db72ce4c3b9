import { usagePrice } from '@/points/usageCost'
import { hasPoints } from '@/studio/checks'
import { withNamed } from '@/studio/story/actors'
import { type Actor, namedIn } from '@/studio/story/named'
import type { Job, StudioForm } from '@/studio/studio'
import { asNumber, asText, type Fields, isRecord } from '@/utils/values'
import type { Offer } from './offer'

/** What all orders of a video with actors ask for. */
export const orderForm = {
  prompt: '',
  /** All that were picked; the story tells who is still named. */
  actors: [] as Actor[],
  images: [] as string[],
  product_name: '',
  video_model: '',
  /** Seconds. */
  duration: 10,
  aspectRatio: '9:16',
  /** 1 for points and 0 for creation counts. */
  usage: 0,
}
export type OrderForm = typeof orderForm

/** A work that was left in the page's address. */
export function fillFrom(form: OrderForm, data = '') {
  let work: Fields
  try {
    const parsed: unknown = data && JSON.parse(data)
    if (!isRecord(parsed)) return undefined
    work = parsed
  } catch (error) {
    console.warn('[视频] 参数无法读取', error)
    return undefined
  }
  const { image_url, image_urls, video_model } = work
  const images = Array.isArray(image_urls) && image_urls.length ? image_urls : [image_url]
  Object.assign(form, {
    prompt: asText(work.prompt),
    images: images.map(asText).filter(Boolean),
    aspectRatio: asText(work.aspectRatio) || '9:16',
    duration: asNumber(work.duration) || 10,
    ...(asText(video_model) && { video_model: asText(video_model) }),
  })
  return work
}

/** Nobody pays for a video without the actors that its story names. */
export async function findActors(form: OrderForm) {
  form.actors = await withNamed(form.prompt, form.actors)
}
export const rolesIn = ({ prompt, actors }: OrderForm, { hasActors }: Offer) =>
  hasActors ? namedIn(prompt, actors).map(({ id }) => id) : []

/** Paid as the user has chosen, and found in the works. */
export function orderJob<Form extends StudioForm & OrderForm>(
  { usage }: OrderForm,
  { cost }: Offer,
  config: Fields,
  request: { method: string; body: Fields },
): Job<Form> {
  return {
    ...usagePrice(usage, cost, config),
    checks: [hasPoints],
    request,
    loading: '任务创建中...',
    success: { toast: '任务创建成功', ending: 'works' },
    works: { nav: 'works', delay: 300 },
  }
}
