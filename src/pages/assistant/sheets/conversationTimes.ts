/*
 * Sorts conversations into day groups and gives each its short age and initial.
 */
import { ageText } from '@/utils/age'
import { formatDateTime, timeOf } from '@/utils/time'
import type { Conversation } from '../chat/conversations'

const day = 86_400_000

/**
 * The first ten characters are the date alone, parsed again as the start of that day.
 */
const midnight = (time: number) => timeOf(formatDateTime(time).slice(0, 10))

/** Conversations by day, in the order of the service. */
export function groupByDay(conversations: Conversation[], now = Date.now()) {
  const groups: [name: string, since: number][] = [
    ['今天', midnight(now)],
    ['昨天', midnight(now - day)],
    ['7 天内', midnight(now - 6 * day)],
    ['更早', -Infinity],
  ]
  // Groups run from newest to oldest, so the first whose start is not after the time wins;
  // -Infinity catches older ones.
  const groupOf = ({ updatedAt }: Conversation) => groups.find(([, since]) => timeOf(updatedAt) >= since)![0]
  return groups
    .map(([name]) => ({ name, conversations: conversations.filter((one) => groupOf(one) === name) }))
    .filter(({ conversations: found }) => found.length)
}

export const timeAgo = ({ updatedAt }: Conversation, now?: number) =>
  ageText(timeOf(updatedAt), now, (month, day) => `${month}/${day}`)

/** The letter that stands for a conversation. */
export function initialOf(title: string): string {
  const words = /^(未命名对话|新对话)$/.test(title) ? '' : title.trim()
  // Takes the first Han character, Latin letter or digit, so （草稿）报告 gives 草; failing that, the
  // first whole code point, which does not cut an emoji in half.
  return (/[\u4e00-\u9fff]|[a-z\d]/i.exec(words)?.[0] ?? [...words][0] ?? '对').toUpperCase()
}
