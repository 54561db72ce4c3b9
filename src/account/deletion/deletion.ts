import type { UserInfo } from '@/service/user'
import { timeOf } from '@/utils/time'
import { asNumber } from '@/utils/values'

const day = 86_400_000
const coolingDays = 7

/** How far the cooling period of a deletion has come. */
export function coolingPeriod(appliedAt: unknown, now = Date.now()) {
  const end = timeOf(appliedAt) + coolingDays * day
  const daysLeft = appliedAt ? Math.max(0, Math.ceil((end - now) / day)) : 0
  const daysOver = Math.max(0, coolingDays - daysLeft)
  return { daysLeft, daysOver, percent: Math.min(100, Math.round((daysOver / coolingDays) * 100)) }
}

/** The money in an account that its deletion would take away; empty when there is none. */
export function moneyIn(user: UserInfo | null): string {
  const [commission, points] = [asNumber(user?.balance), asNumber(user?.points)]
  return [commission > 0 && `¥${commission.toFixed(2)} 未提现佣金`, points > 0 && `${points} 积分`]
    .filter(Boolean)
    .join('、')
}
