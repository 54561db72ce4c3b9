/*
 * Prices, starts, looks up, lists and deletes an account's generated pictures and clips.
 * `Video.Create` hands `startJob` the cost, the running time and the outcome together, so the
 * result is chosen before the job has run. `Video.Query` and `Video.History` later turn the stored
 * job into a record for the time of the call. Deleting only marks a job, and the lookups here pass
 * marked jobs over.
 */
import { jobRecord, startJob } from './jobs'
import { isMarked } from './content'
import { priceOf } from './prices'
import { sampleClip, samplePicture } from './samples'
import { asNumber, asText, pageOf, refuse, type ServiceMethods } from './service'

export const videoMethods: ServiceMethods = {
  'Video.GetBalance': ({ account }) => ({
    balance: String(account.points),
    productions: String(account.productions),
  }),

  'Video.Create': ({ account, body }) => {
    const prompt = asText(body.prompt)
    if (isMarked(prompt)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    const isImage = body.type === 'image'
    // A prompt that contains 生成失败 orders a job that fails. For pictures `batch_index` is taken
    // modulo 10, so 13 asks for sample 3.
    const { taskId } = startJob(account, {
      cost: priceOf(body),
      seconds: isImage ? 8 : 20,
      failure: prompt.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
      record: {
        type: isImage ? 'image' : 'video',
        title: 'AI作品',
        project_code: body.project ?? body.model,
        model_code: body.model,
        request_params: JSON.stringify(body),
      },
      result: isImage
        ? { result_url: samplePicture(prompt, asNumber(body.batch_index) % 10) }
        : sampleClip(prompt),
    })
    return { task_id: taskId }
  },

  /** What the chosen options cost, for one copy and for all. */
  'Video.GetPointsCost': ({ body }) => {
    // Ten seconds cost 10 * 12 = 120 points, and three copies 360.
    const single_cost = asNumber(body.seconds, 5) * 12
    return { single_cost, points_cost: single_cost * asNumber(body.count, 1) }
  },

  'Video.Query': ({ account, body, now }) => {
    const job = account.jobs.find((job) => job.taskId === body.task_id && !job.deleted)
    return job ? jobRecord(job, now) : refuse(404, '任务不存在')
  },

  'Video.History': ({ account, body, now }) => {
    // A filter left empty lets each job through. Marked jobs go before `pageOf`, so they take no
    // place on a page.
    const records = account.jobs
      .filter((job) => !job.deleted)
      .filter(({ record }) => !body.type || record.type === body.type)
      .filter(({ record }) => !body.project || record.project_code === body.project)
    return pageOf(
      records.map((job) => jobRecord(job, now)),
      body,
    )
  },

  'Video.DeleteHistory': ({ account, body }) => {
    // A work that is already marked is not found again, so deleting it twice answers 404.
    const job = account.jobs.find(({ id, deleted }) => id === asNumber(body.id) && !deleted)
    if (!job) return refuse(404, '作品不存在')
    // It stays on the account's books: a job that still fails must give its points back.
    job.deleted = true
    return {}
  },
}
