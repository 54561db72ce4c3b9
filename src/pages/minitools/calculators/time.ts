/**
 * Reads typed timestamps and words a moment as local time, UTC, weekday and distance from now.
 * Inside, times are milliseconds; the unit matters only when a timestamp is read or written.
 * describeTime needs a valid time, such as readTimestamp returns, since toISOString throws on
 * others.
 */
export type TimeUnit = 's' | 'ms'
/**
 * getDay counts from Sunday as 0, so the order matters.
 */
const weekdays = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六']

const two = (value: number) => String(value).padStart(2, '0')

/** Local time such as 2026-05-03 08:30:00. */
export function formatLocalDateTime(ms: number): string {
  const date = new Date(ms)
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-')
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':')}`
}

/** How far it is from now, such as "2 天前". */
export function relativeTimeText(distance: number): string {
  const size = Math.abs(distance)
  const steps: [below: number, unit: number, name: string][] = [
    [60_000, 1000, '秒'],
    [3_600_000, 60_000, '分钟'],
    [86_400_000, 3_600_000, '小时'],
    [Infinity, 86_400_000, '天'],
  ]
  // The step is chosen before rounding, so 59,600 ms is "60 秒" and not a minute. Infinity lets the
  // longest distances find a step too.
  const [, unit, name] = steps.find(([below]) => size < below)!
  return `${Math.round(size / unit)} ${name}${distance >= 0 ? '后' : '前'}`
}

const isNumber = (text: string) => /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)

/** Milliseconds; undefined when the text is no time. */
export function readTimestamp(text: string, unit: TimeUnit): number | undefined {
  const typed = text.trim()
  // Without the pattern, Number would read an empty field as 0, which is a valid time.
  const ms = isNumber(typed) ? Number(typed) * (unit === 's' ? 1000 : 1) : NaN
  return Number.isNaN(new Date(ms).getTime()) ? undefined : ms
}

export const describeTime = (ms: number, now: number) => ({
  local: formatLocalDateTime(ms),
  utc: new Date(ms).toISOString().replace('T', ' ').slice(0, 19),
  distance: relativeTimeText(ms - now),
  weekday: weekdays[new Date(ms).getDay()]!,
})

/**
 * Rounds down before 1970 too: -1 ms lies in second -1.
 */
export const writeTimestamp = (ms: number, unit: TimeUnit) =>
  String(unit === 's' ? Math.floor(ms / 1000) : ms)
