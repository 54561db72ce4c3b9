/*
 * Answers for the kinds of work that have calls of their own, such as comics, dramas, notes, edits
 * and avatars. A call finds one job with `findJob` or a project's jobs with `jobsOf`, and
 * `jobRecord` turns each into a record for the time of the call. Small shapers then rename states
 * and fields to what that call's users expect. Unfinished dramas take another path, through
 * `draftRecord`.
 */
import { asText, pageOf, refuse, type ServiceMethods, type SignedInCall } from '../service'
import { draftRecord, isDraft } from '../studio/dramas'
import { jobRecord, type Job } from '../studio/jobs'

/** The other kinds are in `Video.History`. */
export const ownHistories = ['comic', 'drama', 'music', 'lyrics', 'product_note', 'role']

type Fields = Record<string, unknown>

const projectOf = ({ record }: Job) => asText(record.project_code)

/**
 * Leaves out deleted jobs and keeps the account's order, which the history calls pass on to
 * `pageOf`.
 */
export function jobsOf({ account }: SignedInCall, project: string) {
  return account.jobs.filter((job) => !job.deleted && projectOf(job) === project)
}

export function findJob({ account, body }: SignedInCall): Job {
  // The first of these fields that is not empty decides; the others are then ignored, even if it
  // matches no job.
  const wanted = asText(body.task_id) || asText(body.search_id) || asText(body.record_id) || asText(body.id)
  // A job with the id 12 answers to "12", to "task_12" and to its own task id. The project is not
  // compared, so a call finds works of other kinds too.
  const job = account.jobs.find(
    ({ id, taskId, deleted }) => !deleted && [String(id), taskId, `task_${id}`].includes(wanted),
  )
  // Thrown and not returned, so callers can use the job at once without checking for a refusal.
  if (!job) throw refuse(404, '任务不存在')
  return job
}

/** Each part of the service has its own words for waiting, running, done and failed. */
export const says = (record: Fields, ...words: unknown[]) => ({
  ...record,
  status: words[['pending', 'processing', 'success', 'failed'].indexOf(asText(record.status))],
})

const recordOf = (call: SignedInCall) => jobRecord(findJob(call), call.now) as Fields

/**
 * Wraps the record in `data`, with the states in capitals.
 */
const avatar = (call: SignedInCall) => ({
  data: says(recordOf(call), 'PENDING', 'RUNNING', 'SUCCEEDED', 'FAILED'),
})

/** These tools tell their result under another name. */
const tool = (field: string) => (call: SignedInCall) => {
  // Both fields are taken out first, so the answer carries the result and the error only under
  // their new names.
  const { result_url, error_msg, ...record } = recordOf(call)
  return { ...says(record, 'queued', 'running', 'completed', 'error'), [field]: result_url, error: error_msg }
}

/**
 * Set to undefined after the spread, these two lose the values the record gave them, and
 * `JSON.stringify` leaves them out.
 */
const comic = (record: Fields) => ({
  ...says(record, 'created', 'composing', 'completed', 'failed'),
  id: undefined,
  project_code: undefined,
})

/**
 * Moves the state and the result address into `composite`, so neither remains at the top level.
 * The state keeps its original word, as `says` is not used.
 */
function drama(record: Fields) {
  const { id, status, title, result_url, cover_url, created_at, ...rest } = record
  return { ...rest, id, title, cover_url, created_at, task_id: undefined, composite: { status, result_url } }
}

/**
 * Gives the nested result as JSON text. A record without one keeps its empty value and does not
 * get the text of it.
 */
export const note = ({ status, progress, ...record }: Fields) => ({
  ...record,
  status,
  progress,
  result: record.result && JSON.stringify(record.result),
})

/**
 * Only marks the job. `findJob` passes marked jobs over, so a second delete ends in its 404.
 */
export const remove: ServiceMethods[string] = (call) => {
  findJob(call).deleted = true
  return {}
}

export const workMethods: ServiceMethods = {
  'AiComic.History': (call) =>
    pageOf(
      jobsOf(call, 'comic').map((job) => comic(jobRecord(job, call.now))),
      call.body,
    ),
  'AiDrama.getList': (call) =>
    pageOf(
      jobsOf(call, 'drama').map((job) =>
        isDraft(job) ? draftRecord(job, call.now) : drama(jobRecord(job, call.now)),
      ),
      call.body,
    ),
  'Tenant.productNoteHistory': (call) =>
    pageOf(
      jobsOf(call, 'product_note').map((job) => note(jobRecord(job, call.now))),
      call.body,
    ),

  'VideoEdit.History': (call) =>
    pageOf(
      jobsOf(call, 'video_edit').map((job) => ({
        ...says(jobRecord(job, call.now), 0, 1, 2, 3),
        task_type: job.record.model_code,
      })),
      call.body,
    ),

  'AiComic.Query': (call) => comic(recordOf(call)),
  'AiDrama.queryComposite': (call) => {
    // The job itself is needed to tell a draft, so `recordOf` alone would not do. A drama past
    // that stage comes back as the plain record, without the `composite` of the list.
    const job = findJob(call)
    return isDraft(job) ? draftRecord(job, call.now) : recordOf(call)
  },
  'Tenant.productNoteDetail': (call) => note(recordOf(call)),
  'Generate.QueryRemoveSubtitleTask': tool('video_url'),
  'Generate.QueryRemoveImageSubtitleTask': tool('image_url'),
  'DigitalHuman.queryAnimateAnyone': (call) => {
    // `avatar` has already put the state into its own words; only the result's field still changes
    // its name here.
    const { result_url, ...data } = avatar(call).data as Fields
    return { data: { ...data, video_url: result_url } }
  },
  'DigitalHuman.queryProNiwaaiStatus': avatar,
  'DigitalHuman.queryVideoRetalk': avatar,
  'DigitalHuman.queryLivePortrait': avatar,
  'VideoEdit.queryTask': (call) => says(recordOf(call), 0, 1, 2, 3),
  'Pixverse.QueryTask': (call) => says(recordOf(call), 'queued', 'running', 'succeeded', 'failed'),
  'VideoSales.queryImage': recordOf,

  'AiComic.Delete': remove,
  'AiDrama.DeleteTask': remove,
  'Tenant.productNoteDelete': remove,
}
