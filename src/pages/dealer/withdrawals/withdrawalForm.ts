import { asText, type Fields } from '@/utils/values'
import type { WithdrawalSettings } from './withdrawalSettings'

/** What the user has typed as a sum: one plain number, or 0. */
export const amountOf = (price: number | string) =>
  /^(\d+\.?\d*|\.\d+)$/.test(String(price).trim()) ? Number(price) : 0

/** Yuan that arrive once the fee is kept back. */
export const netAmount = (amount: number, fee: number | string) =>
  Math.max(0, amount - (amount * Number(fee)) / 100).toFixed(2)

/** Whether the service lets the user withdraw. */
export interface Verdict {
  eligible: unknown
  reasons: string[]
}
export const noObjection: Verdict = { eligible: true, reasons: [] }

export const readVerdict = ({ eligible = true, reasons }: Fields): Verdict => ({
  eligible,
  reasons: Array.isArray(reasons) ? reasons.map(asText) : [],
})

interface Attempt {
  amount: number
  balance: number
  qrcode: string
  verdict: Verdict
  /** How many there were today. */
  count: number
  settings: WithdrawalSettings
}

/** The first reason why it cannot be sent; the service itself judges sums below the minimum. */
export function objectionTo({ amount, balance, qrcode, verdict, count, settings }: Attempt): string {
  const { max_withdrawal, daily_withdrawal_limit } = settings
  if (!(amount > 0)) return '请输入提现金额'
  if (amount > Number(max_withdrawal)) return `单笔最高提现 ¥${max_withdrawal}`
  if (balance < amount) return '可提现余额不足'
  if (!qrcode) return '请上传微信收款码'
  if (!verdict.eligible) return verdict.reasons[0] || '暂未达到提现门槛'
  if (count >= Number(daily_withdrawal_limit)) return '今日提现次数已用完，请明天再试'
  return ''
}
