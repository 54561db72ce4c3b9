/*
 * Offers models that are described by data alone. The app lists them, asks for the fields of one
 * and sends its values back under the keys of those fields. Submit checks the values against the
 * same fields, works out the price and starts a job, whose record the task queries later put into
 * the words of task. A new model therefore needs only an entry in the list, as long as costOf can
 * bill its unit.
 */
import { isMarked } from '../content'
import { sampleClip, samplePicture } from '../samples'
import { asNumber, asText, pageOf, refuse, type PublicMethods, type ServiceMethods } from '../service'
import type { Client } from '../state'
import { findJob, jobsOf, says } from '../works/works'
import { jobRecord, startJob } from './jobs'

type Fields = Record<string, unknown>

interface Model {
  model_code: string
  model_name: string
  capability_label: string
  /**
   * May be text, as in '2.5', so costOf turns it into a number before it multiplies.
   */
  points_cost: number | string
  billing_unit: string
  /**
   * Decides between a picture and a clip as the result, and becomes the type of the record.
   */
  makes: 'image' | 'video'
  /**
   * How long the job runs. With 0, Submit answers success at once.
   */
  seconds: number
  /**
   * Goes to the app as it stands. Submit itself reads only key, required and label, so limits such
   * as max are not checked there.
   */
  fields: Fields[]
}

/**
 * Shared by the models, which spread it and then override single entries, so their changes must
 * follow the spread. Submit reads the words from values.prompt, so the key has to stay the same.
 */
const prompt = {
  key: 'prompt',
  type: 'textarea',
  label: '画面描述',
  required: 1,
  placeholder: '想看到什么画面',
}

/** Models that the app learns of only here: each unit of billing, and each type of field. */
const models: Model[] = [
  {
    model_code: 'poster-studio',
    model_name: '海报工坊',
    capability_label: '一句话出海报，可带产品图',
    points_cost: 3,
    billing_unit: 'per_image',
    makes: 'image',
    seconds: 8,
    fields: [
      { ...prompt, max: 500 },
      { key: 'images', type: 'image', label: '产品图', max: '3' },
      {
        key: 'style',
        type: 'select',
        label: '风格',
        default: '简约',
        options: ['简约', '国潮', '复古', '插画'],
      },
      { key: 'count', type: 'slider', label: '张数', required: 1, default: 1 },
      { key: 'watermark', type: 'switch', label: '加上店名', default: 0 },
      { key: 'shop', type: 'text', label: '店名', placeholder: '不填则不显示' },
      { key: 'palette', type: 'colour', label: '主色', default: 'auto' },
    ],
  },
  {
    model_code: 'photo-motion',
    model_name: '照片动起来',
    capability_label: '让一张照片变成短视频',
    points_cost: '2.5',
    billing_unit: 'per_second',
    makes: 'video',
    seconds: 20,
    fields: [
      { key: 'image', type: 'image', label: '照片', required: 1 },
      { ...prompt, required: 0 },
      {
        key: 'duration',
        type: 'select',
        label: '时长',
        required: 1,
        default: 5,
        options: [
          { label: '5 秒', value: 5 },
          { label: '10 秒', value: 10 },
        ],
      },
      { key: 'music', type: 'audio', label: '配乐' },
    ],
  },
  {
    model_code: 'clip-restyle',
    model_name: '视频换风格',
    capability_label: '保留动作，换一种画风',
    points_cost: 12.5,
    billing_unit: 'per_call',
    makes: 'video',
    seconds: 20,
    fields: [
      { key: 'clip', type: 'video', label: '原视频', required: 1 },
      { ...prompt, label: '新的画风' },
      { key: 'strength', type: 'number', label: '强度（1-10）', default: 6 },
    ],
  },
  {
    model_code: 'quick-sketch',
    model_name: '秒出草图',
    capability_label: '马上出图，适合找灵感',
    points_cost: 1,
    billing_unit: '',
    makes: 'image',
    seconds: 0,
    fields: [prompt],
  },
]

const modelOf = (body: Fields) => models.find(({ model_code }) => model_code === body.model_code)

/** The fields of the last model arrive only when they are asked for again. */
const haveAsked = new WeakSet<Client>()

function costOf({ billing_unit, points_cost }: Model, values: Fields) {
  // The unit picks the value that multiplies the price. Units without an entry here, such as
  // per_call, are billed once.
  const amounts: Fields = { per_second: values.duration, per_image: values.count }
  // Ten seconds of photo-motion cost 2.5 × 10 = 25. Parts of a unit are dropped, so a count of 2.9
  // pays for 2, and a count of 0 or less still pays for 1.
  return asNumber(points_cost) * Math.max(1, Math.trunc(asNumber(amounts[billing_unit], 1)))
}

/**
 * Submit answers with the same words, so the app can compare its first answer with later ones.
 */
const task = (record: Fields) => says(record, 'pending', 'pending', 'success', 'failed')

export const publicUpstreamMethods: PublicMethods = {
  'Upstream.GetModels': () => ({
    list: models.map(({ model_code, model_name, capability_label, points_cost, billing_unit }) => ({
      model_code,
      model_name,
      capability_label,
      points_cost,
      billing_unit,
    })),
  }),

  'Upstream.GetSchema': ({ client, body }) => {
    const model = modelOf(body)
    if (!model) return refuse(404, '模型不存在')
    // The place in the list decides, so a model added at the end takes over this behaviour. The
    // client is noted before the refusal, which lets its second request through; another client
    // meets a refusal of its own.
    if (model === models.at(-1) && !haveAsked.has(client)) {
      haveAsked.add(client)
      return refuse(500, '服务繁忙，请稍后重试')
    }
    return { fields: model.fields }
  },
}

export const upstreamMethods: ServiceMethods = {
  'Upstream.Submit': ({ account, body }) => {
    const model = modelOf(body)
    if (!model) return refuse(404, '模型不存在')
    // Missing params become an empty object, so the check below can name the first required field.
    const values = JSON.parse(asText(body.params) || '{}') as Fields
    // Values are compared as text, so 0 and false count as given, while null, '' and an empty list
    // count as missing. The first gap in the order of the fields is the one reported.
    const missing = model.fields.find(({ key, required }) => required && !String(values[asText(key)] ?? ''))
    if (missing) return refuse(400, `缺少参数：${asText(missing.label)}`)
    // Stays empty for a model whose prompt is optional, and the title is then empty too.
    const words = asText(values.prompt)
    if (isMarked(words)) return refuse(2002, '该内容不符合平台规则，请修改提示词后重试')
    const { model_code, model_name, makes: type, seconds } = model
    const { taskId } = startJob(account, {
      cost: costOf(model, values),
      seconds,
      failure: words.includes('生成失败') ? '生成失败，积分已退回，请重试' : undefined,
      record: {
        type,
        title: words.slice(0, 30),
        project_code: 'upstream',
        model_code,
        model_name,
        request_params: JSON.stringify(values),
      },
      result: type === 'image' ? { result_url: samplePicture(words) } : sampleClip(words),
    })
    // Only quick-sketch runs for 0 seconds and is told as done right away.
    return { task_id: taskId, status: seconds ? 'pending' : 'success' }
  },

  'Upstream.MyTasks': (call) =>
    pageOf(
      jobsOf(call, 'upstream').map((job) => ({ ...task(jobRecord(job, call.now)), points: job.cost })),
      call.body,
    ),

  'Upstream.TaskStatus': (call) => task(jobRecord(findJob(call), call.now)),
}
