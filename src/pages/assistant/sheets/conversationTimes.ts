import { ageText } from '@/utils/age'
import type { Conversation } from '../chat/conversations'

const day = 86_400_000

/** Milliseconds of the service's local time; 0 for none. */
const timeOf = ({ updatedAt }: Conversation) => Date.parse(updatedAt.replace(/-/g, '/')) || 0
const midnight = (time: number) => new Date(time).setHours(0, 0, 0, 0)

/** Conversations by day, in the order of the service. */
export function groupByDay(conversations: Conversation[], now = Date.now()) {
  const groups: [name: string, since: number][] = [
    ['今天', midnight(now)],
    ['昨天', midnight(now - day)],
    ['7 天内', midnight(now - 6 * day)],
    ['更早', -Infinity],
  ]
  const groupOf = (conversation: Conversation) =>
    groups.find(([, since]) => timeOf(conversation) >= since)![0]
  return groups
    .map(([name]) => ({ name, conversations: conversations.filter((one) => groupOf(one) === name) }))
    .filter(({ conversations: found }) => found.length)
}

const shortDay = (day: Date) => `${day.getMonth() + 1}/${day.getDate()}`
export const timeAgo = (conversation: Conversation, now?: number) =>
  ageText(timeOf(conversation), now, shortDay)

/** The letter that stands for a conversation. */
export function initialOf(title: string): string {
  const words = /^(未命名对话|新对话)$/.test(title) ? '' : title.trim()
  return (/[\u4e00-\u9fff]|[a-z\d]/i.exec(words)?.[0] ?? [...words][0] ?? '对').toUpperCase()
}
