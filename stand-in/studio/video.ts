/*
 * Starts picture and video jobs on an account and answers the calls that quote, poll, list and
 * hide them. Creation first offers the call to the story code and starts a single copy only when
 * that returns nothing. The model table supplies price, project code and, for some models, a fixed
 * clip. Query, history and deletion work on the same account.jobs list and pass over jobs marked
 * as deleted.
 */
import { isMarked } from '../content'
import { stagePicture } from '../marketing/stagePictures'
import { clipNamed, sampleClip, samplePicture } from '../samples'
import { asNumber, asText, pageOf, refuse, type ServiceMethods } from '../service'
import type { Account } from '../state'
import { ownHistories, says } from '../works/works'
import { jobRecord, startJob, type Job } from './jobs'
import { episodesOf, episodeWithId, storyOrder } from './stories'
import { copyPrice, videoModelOf } from './videoModels'

/** A new video first lies with its maker; the copy on our own storage takes a moment. */
const copyingTime = 4000

/** Makes one picture or video. Those of a series show which they are. */
export function startCopy(account: Account, body: Record<string, unknown>) {
  const prompt = asText(body.prompt)
  // Thrown before startJob is reached, so a refused prompt leaves no job behind.
  if (isMarked(prompt)) throw refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
  const model = videoModelOf(body)
  // The table marks only some models as picture makers: a banana job counts as a picture only if
  // its type is 'image'. The outcome decides the seconds (8 or 20), the record's type and the kind
  // of sample.
  const isImage = model?.makesPictures || body.type === 'image' || body.model === 'inpaint'
  const isStage = ['medical_process', 'slim_process'].includes(asText(body.project))
  return startJob(account, {
    cost: copyPrice(body),
    seconds: isImage ? 8 : 20,
    failure: prompt.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
    record: {
      type: isImage ? 'image' : 'video',
      title: 'AI作品',
      project_code: model?.project ?? body.project ?? body.model,
      model_code: body.model,
      request_params: JSON.stringify(body),
      group_id: body.group_id,
    },
    result: isImage
      ? {
          result_url: isStage ? stagePicture(body) : samplePicture(prompt, asNumber(body.batch_index) % 10),
        }
      : model?.clip
        ? clipNamed(model.clip)
        : sampleClip(prompt),
  })
}

export const videoMethods: ServiceMethods = {
  'Video.GetBalance': ({ account }) => ({
    balance: String(account.points),
    productions: String(account.productions),
  }),

  'Video.Create': (call) => {
    // Whatever the story code returns is the whole answer; a single copy must not be started as
    // well.
    const ordered = storyOrder(call)
    if (ordered) return ordered
    return { task_id: startCopy(call.account, call.body).taskId }
  },

  /** What the chosen options cost, for one copy and for all. */
  'Video.GetPointsCost': ({ body }) => {
    const single_cost = copyPrice(body)
    // Without a count, one copy is assumed. A kling-avatar-high job without a sound length costs 5
    // * 2 = 10, so a count of 3 gives 30.
    return { single_cost, points_cost: single_cost * asNumber(body.count, 1) }
  },

  'Video.Query': (call) => {
    const { account, body, now } = call
    // An id alone means an episode; once a task_id is present, the job list is searched.
    if (body.id !== undefined && body.task_id === undefined) return episodeWithId(call)
    const job = account.jobs.find((job) => job.taskId === body.task_id && !job.deleted)
    if (!job) return refuse(404, '任务不存在')
    const record = jobRecord(job, now)
    // With readyAt at 10000, a video shows the maker's address from 10000 up to and including
    // 14000, and the record's own result from 14001. Failed jobs and pictures skip this stage.
    const isCopied = job.failure || job.record.type !== 'video' || now > job.readyAt + copyingTime
    return isCopied || now < job.readyAt
      ? record
      : { ...record, result_url: `https://maker.invalid/${job.taskId}.mp4` }
  },

  'Video.History': (call) => {
    const { account, body, now } = call
    if (body.shot_id !== undefined) return episodesOf(call)
    // Filters run before paging, so pages are cut from matching jobs only. A project may match
    // either the project code or the model code.
    const records = account.jobs
      .filter((job) => !job.deleted)
      .filter(({ record }) => !ownHistories.includes(asText(record.project_code)))
      .filter(({ record }) => !body.type || record.type === body.type)
      .filter(
        ({ record }) => !body.project || [record.project_code, record.model_code].includes(body.project),
      )
    const { list, total } = pageOf(records, body)
    const isEdit = (job: Job) => job.record.project_code === 'video_edit'
    return {
      list: list.map((job) => (isEdit(job) ? says(jobRecord(job, now), 0, 1, 2, 3) : jobRecord(job, now))),
      total,
    }
  },

  'Video.DeleteHistory': ({ account, body }) => {
    // Deletion goes by the numeric id, not the taskId that Video.Query uses. Deleting twice gives
    // 404.
    const job = account.jobs.find(({ id, deleted }) => id === asNumber(body.id) && !deleted)
    if (!job) return refuse(404, '作品不存在')
    // It stays on the account's books: a job that still fails must give its points back.
    job.deleted = true
    return {}
  },
}
