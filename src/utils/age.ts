/*
 * Turns a timestamp into a short Chinese age: minutes or hours within a day, then the calendar
 * day.
 */
import { formatDateTime } from './time'

const dayText = (month: number, day: number) => `${month}月${day}日`

/** How long ago, or the day. */
export function ageText(time: number, now = Date.now(), textOf = dayText): string {
  if (!time) return ''
  // Rounded down, so 90 seconds read 1分钟前; a time ahead of `now` goes negative and reads 刚刚.
  const minutes = Math.floor((now - time) / 60_000)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes}分钟前`
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)}小时前`
  const [, month = 0, day = 0] = formatDateTime(time).split(/\D/).map(Number)
  return textOf(month, day)
}
