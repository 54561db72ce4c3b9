import { askRecord } from '@/service/askService'
import { asNumber, asText, rowsOf } from '@/utils/values'

/** An entry of the history. */
export interface Conversation {
  id: string
  title: string
  /** Of both sides. */
  messages: number
  /** Local time, as "2027-01-01 09:30:00". */
  updatedAt: string
}

export async function listConversations(): Promise<Conversation[]> {
  const { conversations } = await askRecord('AIAssistant.listConversations', {}, { verb: 'post' })
  return rowsOf(conversations).map((row) => ({
    id: asText(row.session_id) || asText(row.id),
    title: asText(row.title) || '未命名对话',
    messages: asNumber(row.message_count),
    updatedAt: asText(row.updated_at) || asText(row.created_at),
  }))
}
