import { timeOf } from '@/utils/time'

const day = 86_400_000

/** Hours, minutes and seconds until a time such as "2026-05-01 12:00:00"; a whole day when there is none. */
export function timeLeft(end: unknown, now: number): string[] {
  const left = Math.max(0, Math.floor(((timeOf(end) || now + day) - now) / 1000))
  return [left / 3600, (left / 60) % 60, left % 60].map((part) => String(Math.floor(part)).padStart(2, '0'))
}
