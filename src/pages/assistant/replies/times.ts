/*
 * Decides which rounds of a conversation carry a time above them, and words that time by its
 * distance from now: the clock alone, yesterday, month and day, or with the year.
 */
import { formatDateTime, timeOf } from '@/utils/time'
import type { Round } from '../chat/round'

const pause = 1_800_000
const day = 86_400_000

export function formatDividerTime(time: number, now = Date.now()): string {
  const [date = '', clock] = formatDateTime(time).split(' ')
  const isDay = (other: number) => formatDateTime(other).startsWith(date)
  if (isDay(now)) return `${clock}`
  if (isDay(now - day)) return `昨天 ${clock}`
  const [year = 0, month, dayOfMonth] = date.split('-').map(Number)
  const inYear = `${month}月${dayOfMonth}日 ${clock}`
  return formatDateTime(now).startsWith(`${year}`) ? inYear : `${year}年${inYear}`
}

/** The times that stand between rounds, by the round below them: after each pause of half an hour. */
export function dividers(rounds: readonly Round[], now = Date.now()): Map<Round, string> {
  const found = new Map<Round, string>()
  let last = 0
  for (const round of rounds) {
    const time = timeOf(round.askedAt)
    // A round without a usable time gets no divider and leaves last as it was.
    if (!time) continue
    // The first dated round is measured against now, later ones against the dated round before.
    if (last ? time - last > pause : now - time > pause) found.set(round, formatDividerTime(time, now))
    last = time
  }
  return found
}
