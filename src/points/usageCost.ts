import { asNumber, asRecord, type Fields } from '@/utils/values'
import { roundPoints } from './points'

/** What a job costs: points, or creation counts. */
export interface UsageCost {
  point: number
  productions: number
}

export interface UsageJob {
  /** "image", or a kind of video: 1 and 3 cost by speed, 2 is an advertisement. */
  type?: number | string
  /** Speed of a video: 10 routine, 20 fast, 30 pro. */
  video_type?: number | string
  video_model?: string
  /** 2: the pro channel. */
  imageType?: number | string
  imageConfig?: Fields
  /** The chosen model's own prices, `deduct_point` and `deduct_times`. */
  modelBilling?: Fields | null
  generateCount?: number | string
}

/** Each price has two fields in the tenant's configuration. */
const speedPrices: Record<string, [string, string]> = {
  10: ['routine_video_point', 'routine_video_productions'],
  20: ['routine_video_point_fast', 'routine_video_productions_fast'],
  30: ['pro_video_point', 'pro_video_productions'],
}
const billedModels = ['pix', 'runway', 'pika', 'veo3_1_fast', 'veo3_1_pro', 'sora_2']

/** The two fields of the tenant's configuration that price this video. */
function priceFields({ type = 1, video_type = 10, video_model = '' }: UsageJob, config: Fields): string[] {
  const isOn = (name: string) => Number(config[name]) === 1
  const model = `model_billing_${video_model}`
  const hasOwnPrice =
    billedModels.includes(video_model) && isOn('model_billing_enable') && isOn(`${model}_enable`)

  if (Number(type) === 2) return ['ad_video_point', 'ad_video_productions']
  if (Number(type) === 1 && hasOwnPrice) return [`${model}_point`, `${model}_productions`]
  return [1, 3].includes(Number(type)) ? (speedPrices[String(video_type)] ?? []) : []
}

export function usageCost(job: UsageJob, config: Fields): UsageCost {
  if (job.type === 'image') {
    const [channel, usualPoint] = Number(job.imageType) === 2 ? ['pro', 20] : ['normal', 10]
    const { [`${channel}_point`]: point, [`${channel}_productions`]: productions } = asRecord(job.imageConfig)
    return { point: asNumber(point) || usualPoint, productions: asNumber(productions) || 1 }
  }
  const { deduct_point, deduct_times } = asRecord(job.modelBilling)
  const [point, productions] =
    (deduct_point ?? deduct_times) == null
      ? priceFields(job, config).map((field) => config[field])
      : [deduct_point, deduct_times]
  const copies = asNumber(job.generateCount) || 1
  return { point: roundPoints(asNumber(point) * copies), productions: asNumber(productions) * copies }
}

/** The price of a job as its user has chosen to pay it; `usage` is 1 for points and 0 for creation counts. */
export function usagePrice(usage: number, job: UsageJob, config: Fields) {
  const { point, productions } = usageCost(job, config)
  return usage ? { price: point } : { price: productions, isInCounts: true }
}
