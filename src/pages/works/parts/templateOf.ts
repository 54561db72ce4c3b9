import { isVideoUrl, mediaKind, stillUrl } from '@/utils/mediaUrl'
import { isComic } from '@/works/labels'
import { downloadUrl, firstText, isProductNote, paramsOf, type WorkItem } from '@/works/records'

/** The answer of a model that has taken a video apart: its thoughts, and a record of the shots. */
const isRaw = (text: string) => /<think>|"shots"\s*:/.test(text)

/** What the user typed or had spoken. A comic is made from a story, which is no prompt. */
export function promptOf(work: WorkItem): string {
  const words = firstText(paramsOf(work), 'script_text', 'prompt', 'video_prompt', 'content', 'text')
  const prompt = words || work.prompt
  return isComic(work) || isRaw(prompt) ? '' : prompt
}

/** The first of these addresses that leads to a picture. */
export const firstPicture = (...urls: string[]) => urls.find((url) => url && mediaKind(url) === 'image') ?? ''

/** A finished work as a template for others. */
export function templateOf(work: WorkItem) {
  const result = downloadUrl(work)
  const cover = firstPicture(
    isProductNote(work) ? result : '',
    work.cover_url,
    work.first_frame_url,
    work.image_url,
    result,
  )
  return {
    title: (work.title || '我的作品模板').slice(0, 50),
    prompt: promptOf(work),
    category_id: 0,
    tags: '',
    ...(isVideoUrl(result)
      ? { video_url: result, first_frame_url: cover || stillUrl(result) }
      : { image_url: cover }),
  }
}
