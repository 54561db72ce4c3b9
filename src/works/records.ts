import { jobState } from '@/service/jobState'
import { mediaKind, soundEndings } from '@/utils/mediaUrl'
import { siteConfig } from '@/utils/site'
import { asNumber, asRecord, asText, type Fields, isYes } from '@/utils/values'
import { projectList } from './projects'

/** A "draft" is a drama whose user has not finished it. */
export type TaskStatus = 'draft' | 'pending' | 'processing' | 'success' | 'failed'

/** The service leaves many of these out or sends null; here each of them is a text. */
// prettier-ignore
const texts = [
  'title', 'stage_name', 'error_msg', 'prompt', 'story_text', 'style', 'mode', 'content', 'artist',
  'model_code', 'model_name', 'project_code', 'type', 'subtitle_status', 'created_at',
  'result_url', 'cover_url', 'image_url', 'first_frame_url', 'audio_url', 'video_url',
  'film_status', 'film_url', 'hotcopy_style', 'hotcopy_type', 'lyrics',
  'audit_status', 'output_audit_status', 'audit_reason', 'block_label', 'block_msg',
] as const

/** One paid job as the service tells of it. Kinds differ in what else they carry. */
export type GenerationTask = Record<(typeof texts)[number], string> & {
  id: string | number
  task_id: string | number
  status: unknown
  progress?: unknown
  is_blocked?: unknown
  duration?: unknown
  shots?: unknown
  [field: string]: unknown
}

/** A job in the works list. */
export interface WorkItem extends GenerationTask {
  /** Kind and id: a product note and a picture may share a number. */
  key: string
  status: TaskStatus
  /** When it was submitted, in milliseconds; 0 when the service does not tell. */
  time: number
  /** The stages of a before-and-after series, which the list shows as one work. */
  _groupItems?: WorkItem[]
}

export function readTask(record: unknown): GenerationTask {
  const task = asRecord(record)
  for (const name of texts) if (typeof task[name] !== 'string') task[name] = asText(task[name])
  task.film_status = filmStatusOf(task.film_status)
  // Nobody sees a film that is still looked at.
  if (task.audit_status === 'manual_block' || isYes(task.blocked)) task.film_url = ''
  // A video without subtitles tells no state of them.
  task.subtitle_status &&= jobState(task.subtitle_status)
  return task as GenerationTask
}

/** How far a film is: "" and "draft" before it was ordered, then "pending" or "rendering", and in the end what came of it. */
export function filmStatusOf(word: unknown): string {
  const told = asText(word).toLowerCase()
  if (['', 'draft', 'rendering', 'needs_check'].includes(told)) return told
  return { running: 'pending', done: 'success', failed: 'failed' }[jobState(told)]
}

export function parseJson(value: unknown): Fields {
  if (typeof value !== 'string') return asRecord(value)
  try {
    return asRecord(JSON.parse(value))
  } catch {
    return {}
  }
}

/** What was submitted. Reading it takes time, so it is read only for what is on screen. */
export const paramsOf = (work: GenerationTask): Fields => parseJson(work.request_params)

/** The first of these parameters that holds a text. */
export function firstText(params: Fields, ...names: string[]): string {
  for (const name of names) {
    const text = asText(params[name]).trim()
    if (text) return text
  }
  return ''
}

/** A parameter, or else the work's own field of that name. */
export const requestParam = (work: GenerationTask, name: string): unknown =>
  paramsOf(work)[name] ?? work[name]

export const isUnfinished = ({ status }: WorkItem) => status === 'pending' || status === 'processing'

/** A drama that its user has not finished yet. Its studio offers to go on with it. */
export const isDraft = (work: GenerationTask) => work.project_code === 'drama' && work.status === 'draft'

export const isAllroundWork = (work: GenerationTask) => work.model_code === 'hotcopy_work'
/** Its shots are still being planned. */
export const isAllroundPlanning = (work: GenerationTask) =>
  isAllroundWork(work) &&
  work.status !== 'failed' &&
  ['', 'draft'].includes(work.film_status) &&
  // The list counts them, the workbench has them.
  asNumber(work.shot_total) <= 0 &&
  !(Array.isArray(work.shots) && work.shots.length)

/** Made shot by shot on a workbench. */
export const isFilm = (work: GenerationTask) => work.project_code === 'hotcopy' || isAllroundWork(work)

export const isProductNote = (work: GenerationTask) =>
  [work.model_code, work.project_code].includes('product_note')

export const digitalHumanProjects = projectList
  .filter(({ tab }) => tab === 'digital_human')
  .map(({ code }) => code)
const digitalHumanModels = [
  'avatar_digital_human',
  'kling-avatar-high',
  'kling-avatar-std',
  'aliyun_videoretalk',
  'liveportrait_video',
  'niwaai_vpro',
  'niwaai_xpro',
]
export const isDigitalHumanWork = (work: GenerationTask) =>
  digitalHumanProjects.includes(work.project_code) || digitalHumanModels.includes(work.model_code)

export const isDigitalHumanProWork = (work: GenerationTask) =>
  work.project_code === 'digital_human_pro' || ['niwaai_vpro', 'niwaai_xpro'].includes(work.model_code)

/** The video is there, but comes a second time with its subtitles. */
export const hasPendingSubtitles = (work: GenerationTask) =>
  isDigitalHumanProWork(work) && work.subtitle_status === 'running'

/** Some results have no ending and tell their format in a parameter. */
const soundParameter = new RegExp(`[?&](format|type|ext|suffix)=(${soundEndings.join('|')})(&|#|$)`, 'i')
export const isSoundUrl = (url: string) => mediaKind(url) === 'audio' || soundParameter.test(url)

/** A talking avatar has a sound, too, but is no song. */
export const isMusicWork = (work: GenerationTask) =>
  !isDigitalHumanWork(work) &&
  ([work.model_code, work.project_code].includes('music') ||
    Boolean(work.audio_url || work.lyrics || work.lyrics_aligned || work.lyrics_timeline) ||
    isSoundUrl(work.result_url))

export const workAudioUrl = (work: GenerationTask) => siteConfig.fullUrl(work.audio_url || work.result_url)

/** What was made for a note, without the photo of the product that it was made after. */
export function notePictures({ image_url, generated_images }: GenerationTask): string[] {
  const photo = siteConfig.fullUrl(image_url)
  const pictures = Array.isArray(generated_images) ? generated_images.map(asText) : []
  return pictures.filter((url) => url && siteConfig.fullUrl(url) !== photo)
}

/** What "下载" saves: the song, the finished film or the result. An empty text: nothing yet. */
export function downloadUrl(work: WorkItem): string {
  if (isFilm(work)) return work.film_status === 'success' ? work.film_url : ''
  if (work.status !== 'success') return ''
  if (isProductNote(work)) return notePictures(work)[0] ?? work.result_url
  return isMusicWork(work) ? work.audio_url || work.result_url : work.result_url
}
