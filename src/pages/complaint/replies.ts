import type { Message } from '@/ui/conversation/useConversation'
import { timeOf } from '@/utils/time'
import { asText, type Fields, rowsOf } from '@/utils/values'
import { readComplaint } from './complaints'

const pause = 300_000

/** A time stands where somebody has let more than 5 minutes pass. */
function readReply({ role, content, created_at, created_at_format }: Fields, before?: Fields): Message {
  const isLate = !before || timeOf(created_at) - timeOf(before.created_at) > pause
  return {
    from: role === 'user' ? 'user' : 'staff',
    text: asText(content),
    timeLine: isLate ? asText(created_at_format) : undefined,
  }
}

/** A complaint with what the user and the staff have written, from its filing to its end. */
export function readConversation(record: Fields) {
  const complaint = readComplaint(record)
  const replies = rowsOf(record.replies)
  const messages: Message[] = replies.map((reply, place) => readReply(reply, replies[place - 1]))
  messages.unshift({ from: 'system', text: `${complaint.createdAt} 提交反馈` })
  if (complaint.status === 3) {
    const end = `${complaint.processedAt} 该反馈已完成，如有问题可继续回复`
    messages.push({ from: 'system', text: end.trim() })
  }
  return { ...complaint, messages }
}
