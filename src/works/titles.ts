import { dotted } from '@/utils/dotted'
import { asNumber, asText, type Fields } from '@/utils/values'
import { comicLabel, isComic, modelName, workModelLabel } from './labels'
import {
  firstText,
  type GenerationTask,
  isAllroundWork,
  isMusicWork,
  isProductNote,
  isUnfinished,
  paramsOf,
  parseJson,
  type WorkItem,
} from './records'

/** The first line that says something. */
function firstLine(text: string): string {
  return text.split(/\r?\n/).find((line) => line.trim()) ?? text.slice(0, 50)
}

function paramsTitle(params: Fields): string {
  return firstLine(firstText(params, 'script_text', 'prompt', 'video_prompt', 'content', 'text'))
}

/** An avatar that speaks a sound of the user's has no text. */
const speaks = ({ audio_url, audio_duration }: Fields) => Boolean(audio_url || audio_duration)

function noteTitle(work: WorkItem) {
  const { titles } = parseJson(work.result)
  const [title] = Array.isArray(titles) ? titles : []
  return asText(title) || (isUnfinished(work) ? 'AI笔记生成中...' : '')
}

function hotcopyTitle({ hotcopy_style, hotcopy_type, shot_total }: GenerationTask) {
  const shots = Math.trunc(asNumber(shot_total))
  const parts = [hotcopy_type.trim(), shots > 0 && `共 ${shots} 个镜头`]
  return hotcopy_style.trim() || dotted(parts) || '爆款复刻'
}

function comicTitle(work: GenerationTask) {
  const story = work.story_text.replace(/[#*_\-[\]()\r\n]/g, '').trim()
  return story.slice(0, 30) || work.style || comicLabel(work)
}

function seriesTitle(work: GenerationTask) {
  const [subject = ''] = firstText(paramsOf(work), 'prompt').split(/，?当前阶段：/, 1)
  // The project of that name stands behind the name of the page.
  return (
    subject.trim().replace('医美医美', '医美') ||
    (work.project_code === 'slim_process' ? '瘦身过程组图' : '医美过程组图')
  )
}

/** "AI作品" is what the service calls a work without a title. */
const givenTitle = ({ title }: GenerationTask) => (title === 'AI作品' ? '' : title.trim())

/** Kinds that have a title of their own. An empty text leaves it to the rules for all. */
const ownTitles: [(work: WorkItem) => boolean, (work: WorkItem) => string][] = [
  [(work) => work._groupItems !== undefined, seriesTitle],
  [isAllroundWork, (work) => givenTitle(work) || firstText(paramsOf(work), 'user_prompt')],
  [isComic, comicTitle],
  [({ project_code }) => project_code === 'hotcopy', hotcopyTitle],
  [isProductNote, noteTitle],
  [
    ({ model_code }) => model_code.startsWith('niwaai_'),
    (work) => firstText(paramsOf(work), 'script_text', 'text', 'prompt'),
  ],
]

/** For works without any text, by model, where the model's own name is not the title. */
const defaultTitles = new Map([
  ['drama', '未命名短剧'],
  ['music', '音乐作品'],
  ['remove_subtitle_pro', '视频去字幕'],
])

export function workTitle(work: WorkItem): string {
  const own = ownTitles.find(([is]) => is(work))?.[1](work)
  const params = paramsOf(work)
  return (
    own ||
    givenTitle(work) ||
    paramsTitle(params) ||
    defaultTitles.get(work.model_code) ||
    modelName(work) ||
    (speaks(params) ? '数字人口播' : workModelLabel(work))
  )
}

/** A song's styles in one line. */
export function workTagsText(work: WorkItem): string {
  const tags = isMusicWork(work) ? work.tags || work.style || paramsOf(work).tags : ''
  const text = Array.isArray(tags) ? tags.join('/') : asText(tags)
  return text
    .split(/[,，/]/)
    .map((tag) => tag.trim())
    .filter(Boolean)
    .join(' / ')
}
