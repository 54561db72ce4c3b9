import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import type { Message } from '@/ui/conversation/useConversation'
import { useUnreadStore } from '@/ui/nav/unread'
import { formatDateTime } from '@/utils/time'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'

const senders: Record<string, Message['from']> = { user: 'user', admin: 'staff' }

/** Of a full date and time, the day and the minute. */
const shortChatTime = (text: string) => (text.length < 16 ? text : text.slice(5, 16))

const readMessage = ({ sender, content, created_at }: Fields): Message => ({
  from: senders[asText(sender)] ?? 'system',
  text: asText(content),
  time: shortChatTime(formatDateTime(created_at)),
})

/** The one conversation that the service keeps for a user under these methods. */
export function ticketTalk(methods: { load: string; send: string }) {
  const unread = useUnreadStore()
  return {
    async load() {
      const { banned, reason, messages } = await askRecord(methods.load)
      // What was just read is counted no longer.
      if (unread.total) void unread.load()
      return {
        isBanned: Number(banned) === 1,
        reason: asText(reason),
        messages: rowsOf(messages).map(readMessage),
      }
    },
    async send(content: string) {
      const { ret, msg } = await askRecord(methods.send, { content }, { verb: 'post' })
      if (asNumber(ret, 200) !== 200) throw new ApiError(asText(msg))
    },
  }
}
