import { isVideoUrl } from '@/utils/mediaUrl'
import { asNumber, asText, type Fields } from '@/utils/values'

/** A template that a user proposes, as they fill it in. */
export const newProposal = () => ({
  /** 0 for a new one. */
  id: 0,
  title: '',
  prompt: '',
  category_id: 0,
  image_url: '',
  video_url: '',
  points_cost: '',
  tags: '',
})
export type Proposal = ReturnType<typeof newProposal>

/** The sample is a picture or a video. An older template may have both, until its sample is changed. */
export const sampleFields = (url: string, isVideo = isVideoUrl(url)) =>
  isVideo ? { image_url: '', video_url: url } : { image_url: url, video_url: '' }

/** From a finished work. */
export const proposalOfWork = ({ prompt, mediaUrl, mediaType }: Fields): Proposal => ({
  ...newProposal(),
  prompt: asText(prompt),
  ...sampleFields(asText(mediaUrl), mediaType === 'video'),
})

/** From one of the user's own templates. */
export const proposalOfTemplate = (template: Fields): Proposal => ({
  id: asNumber(template.id),
  title: asText(template.title),
  prompt: asText(template.prompt),
  category_id: asNumber(template.category_id),
  image_url: asText(template.image_url),
  video_url: asText(template.video_url),
  points_cost: asNumber(template.points_cost) ? asText(template.points_cost) : '',
  tags: asText(template.tags),
})

/** The template as it is now, with what the user has changed since it was `opened`: another phone may have saved more. */
export function changedIn(now: Proposal, changed: Proposal, opened: Proposal): Proposal {
  const isChanged = (field: string) => changed[field as keyof Proposal] !== opened[field as keyof Proposal]
  const { image_url, video_url, ...others } = changed
  const hasOwnSample = isChanged('image_url') || isChanged('video_url')
  const own = Object.entries(others).filter(([field]) => isChanged(field))
  return { ...now, ...Object.fromEntries(own), ...(hasOwnSample && { image_url, video_url }) }
}

/** What is still missing; an empty text when nothing is. */
export function missingIn({ title, prompt, image_url, video_url }: Proposal): string {
  if (!title.trim()) return '请输入模板标题'
  if (!prompt.trim()) return '请输入提示词内容'
  return image_url || video_url ? '' : '请上传视频或图片'
}

export const bodyOf = ({ id, points_cost, category_id, ...texts }: Proposal) => ({
  ...(id && { id }),
  ...Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, text.trim()])),
  category_id,
  points_cost: Math.trunc(asNumber(points_cost)),
})
