/*
 * Fills an account with a plausible past: sign-ins, movements of points and orders of memberships.
 * Times are given as hours before the present of the account's client, so the samples never grow
 * old. Sign-ins and movements go through the same functions as real ones, which keeps points and
 * ledger in step, while orders are put in place as finished records. The ledger is sorted at the
 * end because its rows are not added in order of time.
 */
import { newId, timeOf, type Account } from '../state'
import { movePoints, type Reason } from './ledger'
import type { Purchase } from './purchases'
import { signInFor } from './rewards'

const hour = 3_600_000

const spentOn = (project_code: string, model_code = project_code): Reason => ({
  change_type: 'consume',
  project_code,
  model_code,
})
const refundOf = (model_code: string): Reason => ({ change_type: 'refund', model_code })
const chat = spentOn('ai_chat')
const readAloud = spentOn('ai_chat', 'cosyvoice_tts')
const tool = spentOn('toolbox')
const bought: Reason = { change_type: 'recharge', remark: '购买轻量套餐' }

/** The oldest first. */
const movements: [hoursAgo: number, points: number, reason: Reason, times?: number][] = [
  [300, 100, { change_type: 'reward', model_display_name: '新人礼包' }],
  [298, -10, spentOn('banana'), 4],
  [290, -1, chat, 8],
  [266, -20, spentOn('jimeng')],
  [265, 20, refundOf('jimeng')],
  [244, 1400, bought],
  [243, -62.5, spentOn('avatar')],
  [242, -40, spentOn('kling')],
  [241, -2, tool, 4],
  [218, -40, spentOn('music')],
  [196, -10, spentOn('gpt_image'), 3],
  [195, 100, { change_type: 'recharge', remark: '兑换码 DEMO100' }],
  [172, -12, spentOn('ai_drama')],
  [171, -25.5, spentOn('digital_human_pro')],
  [147, -1, chat, 5],
  [146, -10, spentOn('tryon')],
  [123, -40, spentOn('sora2')],
  [122, 40, refundOf('sora2')],
  [99, 15, { change_type: 'reward', remark: '模板贡献奖励' }],
  [98, -2, tool, 3],
  [50, -10, spentOn('seedream'), 2],
  [26, -1, chat, 12],
  [26, -2, readAloud, 3],
  [2, -10, spentOn('banana'), 2],
  [1, -1, chat, 4],
]

/**
 * The orders carry their final status and grant nothing here; their points and productions are set
 * to 0 below.
 */
type PastOrder = [hoursAgo: number, name: string, level: number, price: number, status: Purchase['status']]

/** Memberships, the newest first. */
const orders: PastOrder[] = [
  [0.2, '终身会员', 4, 499, 0],
  [240, '年卡', 3, 199, 2],
  [1400, '季卡', 2, 69, 3],
  [2200, '月卡', 1, 29, -1],
]

/** What an account of some weeks has paid, bought and collected. Its points are the sum of its ledger. */
export function addBills(account: Account) {
  const now = timeOf(account.client)
  // From the oldest day on, so that the streak grows to 3 and brings 5, 5 and 10 points. Today
  // stays unsigned.
  for (const daysAgo of [3, 2, 1]) signInFor(account, now - daysAgo * 24 * hour)
  for (const [hoursAgo, points, reason, times = 1] of movements) {
    for (let left = times; left > 0; left--) {
      // Repeated uses lie a second apart, the oldest first: with 8 times, the first is 8 seconds
      // before the given hour and the last 1 second before it.
      movePoints(account, points, reason, now - hoursAgo * hour - left * 1000)
    }
  }
  // The newest first. The sign-ins were booked before movements that are up to 300 hours old.
  account.ledger.sort((one, other) => other.at - one.at)
  for (const [hoursAgo, name, level, price, status] of orders) {
    const createdAt = now - hoursAgo * hour
    const goods = { name, level, price, product: `member.${level}`, points: 0, productions: 0 }
    const id = newId()
    // Appended, since the list above already runs from the newest to the oldest, the order that
    // new purchases keep by going in at the front.
    account.purchases.push({
      ...goods,
      kind: 'package',
      id,
      order_no: `${createdAt}${id}`,
      status,
      createdAt,
    })
  }
}
