/*
 * Brings raw tasks of the service into the one shape that the works list shows. The functions for
 * comics, dramas, songs and notes rewrite a task in place, each for its own kind.
 * normalizeWorkItem belongs after them, since it builds the key from an id that they may have
 * changed and turns the status into one that the list knows.
 */
import { formatDateTime, timeOf } from '@/utils/time'
import { asRecord, asText } from '@/utils/values'
import { isBlocked } from './failures'
import { kindOf, statusFor } from './kinds'
import { type GenerationTask, isDraft, paramsOf, type WorkItem } from './records'

/** A record of any kind as the list shows it. */
export function normalizeWorkItem(task: GenerationTask, place = 0): WorkItem {
  const submittedAt = task.created_at || task.create_time
  return Object.assign(task, {
    key: `${kindOf(task).name} ${task.id || task.task_id || `at ${place}`}`,
    status: isDraft(task) ? ('draft' as const) : statusFor(task, task.status),
    time: timeOf(submittedAt),
    created_at: formatDateTime(submittedAt),
  })
}

export function toComicWork(task: GenerationTask) {
  task.project_code = task.model_code = 'comic'
  task.id = `comic_${task.task_id}`
}

/** Until its clips are joined, a drama has words of its own: there is no video to wait for. */
export const joinedWords: unknown[] = ['pending', 'processing', 'downloading', 'success', 'failed']

export function toDramaWork(task: GenerationTask) {
  const composite = asRecord(task.composite)
  const [firstClip] = Array.isArray(composite.video_urls) ? composite.video_urls : []
  const media = asText(composite.result_url) || asText(firstClip) || task.result_url || task.cover_url
  const isWithheld = isBlocked(task)
  task.project_code = task.model_code = 'drama'
  // Copied before the prefix goes on: id 7 leaves task_id 7 and id "drama_7".
  task.task_id = task.id
  task.id = `drama_${task.id}`
  // A word outside joinedWords gives way to the composite's status, or becomes "draft" if there is
  // none; an empty status without a composite stays empty.
  if (isWithheld) task.status = 'failed'
  else if (!joinedWords.includes(task.status)) task.status = composite.status || (task.status && 'draft')
  task.error_msg ||= isWithheld ? '该内容不符合平台规则，已被拦截' : ''
  task.cover_url = isWithheld ? '' : task.cover_url || media
  task.result_url = isWithheld ? '' : media
}

/** Songs and notes tell beside their parameters what the user typed. */
function addParam(task: GenerationTask, name: string, text: string) {
  // A new object, so the order as it came stays unchanged; the typed text wins over a parameter of
  // the same name.
  if (text) task.request_params = { ...paramsOf(task), [name]: text }
}

export function toMusicWork(task: GenerationTask) {
  task.project_code = task.model_code = 'music'
  addParam(task, 'prompt', task.prompt)
  task.result_url = task.audio_url || task.result_url
  // Without an address there is nothing to play yet, so the song goes on waiting.
  if (statusFor(task, task.status) === 'success' && !task.result_url) task.status = 'processing'
}

export function toProductNoteWork(task: GenerationTask) {
  task.project_code = task.model_code = 'product_note'
  addParam(task, 'content', task.content || task.prompt)
  task.result_url = task.image_url || task.result_url
}
