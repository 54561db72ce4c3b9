import { apiClient } from '@/service/http'
import { readPage } from '@/ui/list/usePagedList'
import { isVideoUrl, resizedUrl, stillUrl } from '@/utils/mediaUrl'
import { asNumber, asText, rowsOf } from '@/utils/values'
import { isBought } from './check/purchases'

/** A ready prompt with sample media. Numbers may come as text. */
export interface PromptTemplateItem {
  id?: number | string
  /** 1: for members; 2: sold by its creator; all others are free. */
  template_level?: unknown
  is_own?: unknown
  /** As the list knew it when it was loaded; `isBought` knows it now. */
  purchased?: unknown
  points_cost?: unknown
  title?: string
  prompt?: string
  category_id?: number | string
  category_name?: string
  project_code?: string | null
  model_code?: string | null
  project?: string | null
  model?: string | null
  image_url?: string
  input_image_url?: string
  video_url?: string
  first_frame_url?: string
  last_frame_url?: string
  cover_url?: string
  video_cover?: string
  use_count?: number | string
  is_hot?: unknown
  is_new?: unknown
  /** "duet": for two people. */
  type?: string
  /** Seconds of its video, where they are known. */
  duration?: number
}

/** The still that stands for a template; an empty text when it has none. */
export function templateCoverUrl(template: PromptTemplateItem, width = 400): string {
  const { video_url, image_url, input_image_url, first_frame_url, cover_url } = template
  const still = video_url && stillUrl(video_url, { width })
  const picture = [image_url, input_image_url, first_frame_url, cover_url].find(
    (url) => url && !isVideoUrl(url),
  )
  return still || (picture ? resizedUrl(picture, width) : '')
}

/** In a feed the pictures that were chosen for a template go before a still of its video. */
export function feedCoverUrl(template: PromptTemplateItem, width = 400): string {
  const { first_frame_url, image_url, video_cover, video_url } = template
  const picture = [first_frame_url, image_url, video_cover].find((url) => url && !isVideoUrl(url))
  return picture ? resizedUrl(picture, width) : video_url ? stillUrl(video_url, { width }) : ''
}

export interface TemplateTag {
  text: string
  look: 'vip' | 'points' | 'owned'
}

/** What a template asks of its user; free ones carry no tag. */
export function templateTag(template: PromptTemplateItem): TemplateTag | undefined {
  const level = asNumber(template.template_level)
  if (level === 1) return { text: '会员专享', look: 'vip' }
  if (level !== 2) return undefined
  if (isBought(template)) return { text: '已购', look: 'owned' }
  return { text: `${asText(template.points_cost)}积分`, look: 'points' }
}

export async function loadTemplatePage(params: object) {
  const options = { silent: true, timeout: 15_000 }
  const { data } = await apiClient.get('PromptTemplate.GetPublicList', params, options)
  const page = readPage(data, (row): PromptTemplateItem => row)
  return { ...page, total: asNumber(data?.total) }
}

export const loadTemplates = async (params: object) => (await loadTemplatePage(params)).list

/** A template that moved to the next page while the user read this one comes twice. */
export const uniqueTemplates = (templates: PromptTemplateItem[]) => [
  ...new Map(templates.map((template) => [asNumber(template.id), template])).values(),
]

/** "热门" is not one of them. */
export interface TemplateCategory {
  id: number
  name: string
}

export async function loadTemplateCategories(): Promise<TemplateCategory[]> {
  const options = { silent: true, timeout: 15_000 }
  const { data } = await apiClient.get('PromptTemplate.GetPublicCategories', {}, options)
  return rowsOf(data).map(({ id, name }) => ({ id: asNumber(id), name: asText(name) }))
}

/** The template as the service has it now; undefined when its lists no longer hold it. */
export async function findTemplate({ id, category_id, project_code }: PromptTemplateItem) {
  const filter = asNumber(category_id) ? { category_id } : { project_code }
  let seen = 0
  for (let page = 1; ; page++) {
    const { list, sent, total } = await loadTemplatePage({ ...filter, limit: 100, page })
    const found = list.find((template) => asText(template.id) === asText(id))
    seen += sent
    if (found || !sent || seen >= total) return found
  }
}

/** Counts one use, without waiting for the answer. */
export function countTemplateUse({ id }: PromptTemplateItem) {
  if (id) apiClient.get('PromptTemplate.IncrementUse', { id }, { silent: true }).catch(() => undefined)
}
