import { timeOf } from '@/utils/time'

const day = 86_400_000
const coolingDays = 7

/** How far the cooling period of a deletion has come. */
export function coolingPeriod(appliedAt: unknown, now = Date.now()) {
  const end = timeOf(appliedAt) + coolingDays * day
  const daysLeft = appliedAt ? Math.max(0, Math.ceil((end - now) / day)) : 0
  const daysOver = Math.max(0, coolingDays - daysLeft)
  return { daysLeft, daysOver, percent: Math.min(100, Math.round((daysOver / coolingDays) * 100)) }
}
