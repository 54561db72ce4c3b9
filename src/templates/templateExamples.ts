/*
 * Loads sample media of one kind and gives each row the fields of a template, so that it can be
 * shown like one.
 */
import { apiClient } from '@/service/http'
import { isVideoUrl } from '@/utils/mediaUrl'
import { asText, type Fields, rowsOf } from '@/utils/values'
import type { PromptTemplateItem } from './promptTemplates'

export type ExampleKind = 'image' | 'video'

/** Sample media in the form of templates: `video_url` or else `image_url` is the file to take. */
export async function loadExamples(kind: ExampleKind, params: object): Promise<PromptTemplateItem[]> {
  const { data } = await apiClient.get('WanxiangExample.List', params, { silent: true, timeout: 15_000 })
  return rowsOf(data)
    .filter((example) => kindOf(example) === kind)
    .map(toTemplate)
}

const fileOf = ({ file_url, url }: Fields) => asText(file_url) || asText(url)

/**
 * The file outweighs the stated type: an image whose file is `/uploads/c.mp4?v=1` is a video. An
 * address that does not look like a clip keeps its type.
 */
function kindOf(example: Fields): ExampleKind | undefined {
  const { type } = example
  const file = fileOf(example)
  if (!file || (type !== 'image' && type !== 'video')) return undefined
  return isVideoUrl(file) ? 'video' : type
}

/**
 * An image gets an empty `video_url`, since readers take that field first and the row may carry
 * one of its own.
 */
const toTemplate = (example: Fields): PromptTemplateItem =>
  kindOf(example) === 'video'
    ? { ...example, video_url: fileOf(example) }
    : { ...example, video_url: '', image_url: fileOf(example) }
