import type { Message } from '@/components/vk-conversation/useConversation'
import { asRecord, asText } from '@/utils/values'

const pause = 300_000

/** iPhones read no date with "-" and a blank. */
const timeOf = (text: unknown) => new Date(asText(text).replace(/-/g, '/')).getTime()

/** What the user and the staff have written. A time stands where somebody has let more than 5 minutes pass. */
export function readReplies(value: unknown): Message[] {
  const replies = Array.isArray(value) ? value.map(asRecord) : []
  return replies.map(({ role, content, created_at, created_at_format }, place) => {
    const before = replies[place - 1]
    const isLate = !before || timeOf(created_at) - timeOf(before.created_at) > pause
    return {
      from: role === 'user' ? 'user' : 'staff',
      text: asText(content),
      timeLine: isLate ? asText(created_at_format) : undefined,
    }
  })
}
