/*
 * Offers picture making on two channels, normal and pro, paid in points or in creation counts.
 * Creating starts a job that keeps the whole request as JSON, and asking for details finds that
 * job again and merges the stored request with its present state. The settings and templates need
 * no login.
 */
import { isMarked } from '../content'
import { pictureTemplates } from '../home/templates'
import { samplePicture } from '../samples'
import { asNumber, asText, refuse, type PublicMethods, type ServiceMethods } from '../service'
import { jobRecord, startJob } from './jobs'

/** What a job of the two-channel image generator costs: points, or creation counts. */
const config = {
  normal_enable: 1,
  normal_point: 10,
  normal_productions: 1,
  pro_enable: 1,
  pro_point: 25,
  pro_productions: 2,
}

export const publicChannelMethods: PublicMethods = {
  'ImageGenerate/config': () => config,
  'ImageGenerate/templates': ({ body }) => {
    const limit = asNumber(body.limit, 10)
    // Pages count from 1: page 2 with a limit of 10 starts at index 10.
    const start = (asNumber(body.page, 1) - 1) * limit
    return { data: pictureTemplates.slice(start, start + limit), total: pictureTemplates.length }
  },
}

export const channelMethods: ServiceMethods = {
  'ImageGenerate/create': ({ account, body }) => {
    const prompt = asText(body.prompt)
    const images = Array.isArray(body.image_urls) ? body.image_urls : []
    if (!prompt && !images.length) return refuse(400, '请添加参考图或输入描述内容')
    if (isMarked(prompt)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    // Only the number 2 selects pro; any other type gets the normal prices.
    const [point, productions] =
      body.type === 2
        ? [config.pro_point, config.pro_productions]
        : [config.normal_point, config.normal_productions]
    // One of the two costs is always 0. Pro with usage 1 takes 25 points and no counts; with any
    // other usage it takes 2 counts and no points.
    const job = startJob(account, {
      cost: body.usage === 1 ? point : 0,
      productions: body.usage === 1 ? 0 : productions,
      seconds: 8,
      failure: prompt.includes('生成失败') ? '生成失败，消耗已退回，请重试' : undefined,
      record: {
        type: 'image',
        title: 'AI作品',
        model_code: 'nano-banana',
        request_params: JSON.stringify(body),
      },
      result: { result_url: samplePicture(prompt, account.jobs.length) },
    })
    return { id: job.id, task_id: job.taskId }
  },

  'ImageGenerate/detail': ({ account, body, now }) => {
    // The model code is compared too, so the id of a job from another tool isn't found here.
    const job = account.jobs.find(
      ({ id, record, deleted }) =>
        !deleted && id === asNumber(body.id) && record.model_code === 'nano-banana',
    )
    if (!job) return refuse(404, '任务不存在')
    // Both are taken out because they go back in another form: the time as create_at and the
    // status as a number. They are written after the stored request, so no field in it can replace
    // them.
    const { status, created_at, ...record } = jobRecord(job, now) as Record<string, unknown>
    return {
      ...record,
      ...JSON.parse(asText(job.record.request_params)),
      create_at: created_at,
      status: { success: 1, failed: 2 }[asText(status)] ?? 0,
    }
  },
}
