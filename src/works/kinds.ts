import { type JobState, jobState } from '@/service/jobState'
import { isStored } from '@/utils/mediaUrl'
import { asText, type Fields } from '@/utils/values'
import { isComic } from './labels'
import {
  type GenerationTask,
  hasPendingSubtitles,
  isDigitalHumanProWork,
  isDigitalHumanWork,
  isFilm,
  isMusicWork,
  isProductNote,
  type TaskStatus,
  type WorkItem,
} from './records'

/** How the service treats one kind of work. */
export interface WorkKind {
  name: string
  is: (task: GenerationTask) => boolean
  /** Asks how far a work is. */
  query: string
  queryParams?: (work: WorkItem) => Fields
  /** The answer has the record one level deeper: always, or when it carries a `ret` beside it. */
  isNested?: true | 'besideRet'
  /** The answer may tell the state in `state`, too. */
  hasState?: boolean
  /** What its numbers for the states mean, where it sends such. */
  numbers?: JobState[]
  /** The answer's field with the result, where it is not `result_url`. */
  resultField?: string
  /** What is taken from an answer besides the state, the progress, the result and the reason of a failure. */
  copies?: string[]
  /** A success counts once this holds. */
  isComplete?: (work: WorkItem) => boolean
  /** The finished record tells more than the answer: load the list again. */
  reloads?: boolean
  /** How long it usually takes. */
  seconds?: (work: WorkItem) => number
  remove?: { method: string; params: (work: WorkItem) => Fields }
  /** Which work the page for shared works shall show. */
  shareQuery?: (work: WorkItem) => string
}

const code = (task: GenerationTask, name: string) => [task.project_code, task.model_code].includes(name)

const comicTask = ({ task_id }: WorkItem) =>
  Number.parseInt(asText(task_id).replace('comic_', ''), 10) || task_id

const modelSeconds: [words: RegExp, seconds: number][] = [
  [/jimeng|seedance/, 60],
  [/kling/, 180],
  [/[bB]anana/, 50],
  [/^wanxiang_image |wan2\.7-image-pro$/, 30],
  [/^wanxiang | wan/, 180],
]
const secondsOfModel = ({ project_code, model_code }: WorkItem) =>
  modelSeconds.find(([words]) => words.test(`${project_code} ${model_code}`))?.[1] ?? 120

const isOnOurStorage = ({ result_url }: WorkItem) => !/^https?:/i.test(result_url) || isStored(result_url)

/** What the makers of images and videos have in common. */
const generated = {
  // Until the result has been copied to us, its address may end at any time.
  isComplete: isOnOurStorage,
  reloads: true,
} satisfies Partial<WorkKind>

/** The first kind that a work fits is its kind. */
export const workKinds: WorkKind[] = [
  {
    name: 'product_note',
    is: (task) => isProductNote(task) || task._category === 'product_note',
    query: 'Tenant.productNoteDetail',
    queryParams: ({ id }) => ({ id }),
    resultField: 'image_url',
    copies: ['image_url', 'result'],
    reloads: true,
    seconds: () => 30,
    remove: { method: 'Tenant.productNoteDelete', params: ({ id }) => ({ id }) },
    shareQuery: ({ id }) => `id=${id}&type=product_note`,
  },
  {
    name: 'song',
    is: (task) => code(task, 'music') || task.type === 'music',
    query: 'App.Music.query',
    isNested: 'besideRet',
    hasState: true,
    numbers: ['running', 'running', 'running', 'done', 'failed'],
    resultField: 'audio_url',
    copies: 'audio_url video_url image_url title duration lyrics lyrics_aligned lyrics_timeline'.split(' '),
    isComplete: ({ audio_url, result_url }) => Boolean(audio_url || result_url),
    remove: { method: 'Music.delete', params: ({ id }) => ({ record_id: id }) },
  },
  {
    name: 'film',
    is: isFilm,
    query: 'Generate.QueryHotcopyTask',
    copies: (
      'film_status film_url shots shot_total shot_done plan_done plan_total ' +
      'audit_status output_audit_status blocked is_blocked'
    ).split(' '),
  },
  {
    name: 'video without subtitles',
    is: (task) => task.project_code === 'remove_subtitle' || task.model_code.startsWith('remove_subtitle'),
    query: 'Generate.QueryRemoveSubtitleTask',
    resultField: 'video_url',
  },
  {
    name: 'image without subtitles',
    is: (task) => task.project_code === 'remove_image_subtitle',
    query: 'Generate.QueryRemoveImageSubtitleTask',
    resultField: 'image_url',
  },
  {
    name: 'dance video',
    is: (task) => task.project_code.startsWith('animateanyone'),
    query: 'DigitalHuman.queryAnimateAnyone',
    isNested: true,
    resultField: 'video_url',
    reloads: true,
  },
  {
    name: 'video edit',
    is: (task) => task.project_code === 'video_edit',
    query: 'VideoEdit.queryTask',
    numbers: ['running', 'running', 'done', 'failed'],
  },
  {
    name: 'reworked video',
    is: (task) => ['pixverse_upscale', 'pixverse_motion', 'pixverse_r2v'].includes(task.project_code),
    query: 'Pixverse.QueryTask',
    ...generated,
  },
  {
    name: 'sales image',
    is: (task) => code(task, 'video_sales'),
    query: 'VideoSales.queryImage',
  },
  {
    name: 'comic',
    is: isComic,
    query: 'AiComic.Query',
    queryParams: (work) => ({ task_id: comicTask(work) }),
    copies: ['images', 'storyboard'],
    reloads: true,
    seconds: ({ mode }) => (mode === 'mix' ? 180 : 300),
    remove: { method: 'AiComic.Delete', params: ({ task_id, id }) => ({ task_id: task_id || id }) },
    shareQuery: ({ task_id }) => `id=${task_id}&type=comic`,
  },
  {
    name: 'professional avatar',
    is: (task) => isDigitalHumanWork(task) && isDigitalHumanProWork(task),
    query: 'DigitalHuman.queryProNiwaaiStatus',
    isNested: true,
    reloads: true,
    seconds: (work) =>
      (work.model_code === 'niwaai_xpro' ? 480 : 180) + (hasPendingSubtitles(work) ? 120 : 0),
  },
  {
    name: 'talking avatar',
    is: (task) => isDigitalHumanWork(task) && task.model_code === 'aliyun_videoretalk',
    query: 'DigitalHuman.queryVideoRetalk',
    isNested: true,
    reloads: true,
  },
  {
    name: 'avatar',
    is: isDigitalHumanWork,
    query: 'DigitalHuman.queryLivePortrait',
    isNested: true,
    reloads: true,
  },
  {
    name: 'drama',
    is: (task) => code(task, 'drama') || task.type === 'drama',
    query: 'AiDrama.QueryComposite',
    reloads: true,
    seconds: () => 300,
    remove: { method: 'AiDrama.DeleteTask', params: ({ task_id }) => ({ task_id }) },
    shareQuery: ({ task_id }) => `id=${task_id}&type=drama`,
  },
  { name: 'generated', is: () => true, query: 'Video.Query', ...generated },
]

export const kindOf = (task: GenerationTask) => workKinds.find(({ is }) => is(task))!

export const secondsExpected = (work: WorkItem) => (kindOf(work).seconds ?? secondsOfModel)(work)

export function queryOf(work: WorkItem) {
  const { query, queryParams } = kindOf(work)
  return { method: query, params: queryParams?.(work) ?? { task_id: work.task_id } }
}

export const deletionOf = (work: WorkItem) => {
  const { remove } = kindOf(work)
  return { method: remove?.method ?? 'Video.DeleteHistory', params: remove?.params(work) ?? { id: work.id } }
}

export const shareQueryOf = (work: WorkItem) =>
  kindOf(work).shareQuery?.(work) ?? `id=${work.id}${isMusicWork(work) ? '&type=music' : ''}`

/** How far a work is, by the service's word or number for it. */
export function statusFor(task: GenerationTask, word: unknown): TaskStatus {
  const state = jobState(word, kindOf(task).numbers)
  if (state === 'running') return word === 'pending' || word === 'created' ? 'pending' : 'processing'
  return state === 'done' ? 'success' : 'failed'
}
