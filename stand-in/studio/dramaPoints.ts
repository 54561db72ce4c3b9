import { charge, movePoints } from '../points/ledger'
import { prices } from '../points/prices'
import { asNumber, asText, refuse, refuseInside, type ServiceMethods } from '../service'
import { newId, timeOf, type Account } from '../state'
import { dramaJob, type DramaJob } from './dramas'
import { type PlatformTask, taskState } from './modelPlatform'

/** What was taken for a job, less what has come back. */
export interface DramaCharge {
  id: number
  /** The drama. */
  task_id: number
  type: string
  points: number
  /** The clips that were made for it. */
  clips: { task: PlatformTask; cost: number }[]
}

const kinds: Record<string, string> = { photo: '角色定妆照', scene: '场景照', shot: '分镜视频' }
const reasonOf = ({ type, task_id }: Pick<DramaCharge, 'type' | 'task_id'>) => ({
  project_code: 'ai_drama',
  remark: `AI短剧-${kinds[type]} #${task_id}`,
})

/** Points for a second of a clip. */
export function clipRate(model: unknown, resolution: unknown) {
  const { video } = prices.ai_drama!
  const key = `${asText(model) || 'vidu-q3-turbo'}_${asText(resolution) || '720p'}`
  return video![key.toLowerCase().replaceAll('-', '_')] || video!.vidu_q3_pro_720p!
}

/** Gives back no more than was taken. */
function giveBack(account: Account, paid: DramaCharge, wanted: number) {
  const points = Math.min(wanted, paid.points)
  paid.points -= points
  movePoints(account, points, { change_type: 'refund', ...reasonOf(paid) })
  return points
}

/** Clips belong to the newest charge for which none was ordered yet. */
export function payWithCharge({ dramaCharges }: Account, clips: DramaCharge['clips'], job?: DramaJob) {
  const paid = dramaCharges.find(
    ({ type, clips, task_id }) => type === 'shot' && !clips.length && (!job || task_id === job.id),
  )
  paid?.clips.push(...clips)
}

/** Gives back the points of clips that have failed by now. Failed pictures are made again for nothing. */
export function refundClips(account: Account) {
  const now = timeOf(account.client)
  for (const paid of account.dramaCharges)
    for (const clip of paid.clips) {
      if (taskState(clip.task, now) !== 'FAILED') continue
      giveBack(account, paid, clip.cost)
      clip.cost = 0
    }
}

export const dramaPointMethods: ServiceMethods = {
  /** By the tenant's prices: the page's own sum counts for nothing. */
  'AiDrama.deductPoints': (call) => {
    const { account, body } = call
    const type = asText(body.type)
    if (!kinds[type]) return refuse(400, '扣点类型错误')
    const rate = type === 'shot' ? clipRate(body.model, body.resolution) : prices.ai_drama!.photo!.per_photo!
    const points = Math.max(1, Math.round(rate * asNumber(body.amount, 1)))
    const paid = { id: newId(), task_id: dramaJob(call).id, type, points, clips: [] }
    charge(account, points, reasonOf(paid))
    account.dramaCharges.unshift(paid)
    return { deduct_id: paid.id, points, balance_after: account.points }
  },

  'AiDrama.refundPoints': ({ account, body }) => {
    const paid = account.dramaCharges.find(({ id }) => id === asNumber(body.deduct_id))
    if (!paid?.points) return refuseInside(400, '没有可退回的积分')
    return { points: giveBack(account, paid, paid.points), balance_after: account.points }
  },
}
