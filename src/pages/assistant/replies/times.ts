import { type Round, timeOf } from '../chat/round'

const pause = 1_800_000
const day = 86_400_000
const twoDigits = (number: number) => String(number).padStart(2, '0')

export function formatDividerTime(time: number, now = Date.now()): string {
  const date = new Date(time)
  const clock = `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
  const isDay = (other: number) => date.toDateString() === new Date(other).toDateString()
  if (isDay(now)) return clock
  if (isDay(now - day)) return `昨天 ${clock}`
  const inYear = `${date.getMonth() + 1}月${date.getDate()}日 ${clock}`
  return date.getFullYear() === new Date(now).getFullYear() ? inYear : `${date.getFullYear()}年${inYear}`
}

/** The times that stand between rounds, by the round below them: after each pause of half an hour. */
export function dividers(rounds: readonly Round[], now = Date.now()): Map<Round, string> {
  const found = new Map<Round, string>()
  let last = 0
  for (const round of rounds) {
    const time = timeOf(round.askedAt)
    if (!time) continue
    if (last ? time - last > pause : now - time > pause) found.set(round, formatDividerTime(time, now))
    last = time
  }
  return found
}
