const day = 86_400_000
const coolingDays = 7

/** How far the cooling period of a deletion has come. `appliedAt` reads like "2026-12-01 10:24:00". */
export function coolingPeriod(appliedAt: string, now = Date.now()) {
  const [year = 0, month = 0, ...rest] = (appliedAt.match(/\d+/g) ?? []).map(Number)
  const end = new Date(year, month - 1, ...rest).getTime() + coolingDays * day
  const daysLeft = appliedAt ? Math.max(0, Math.ceil((end - now) / day)) : 0
  const daysOver = Math.max(0, coolingDays - daysLeft)
  return { daysLeft, daysOver, percent: Math.min(100, Math.round((daysOver / coolingDays) * 100)) }
}
