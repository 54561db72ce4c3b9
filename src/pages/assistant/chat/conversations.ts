/*
 * Builds the entries of the chat history from two sources: the service's list, and the rounds kept
 * here that the service does not have yet. Both come out in the same shape, so that a caller can
 * show them together.
 */
import { askRecord } from '@/service/askService'
import { asNumber, asText, rowsOf } from '@/utils/values'
import { keptRounds } from './keptRounds'

const untitled = '未命名对话'

/** An entry of the history. */
export interface Conversation {
  id: string
  title: string
  /** Of both sides. */
  messages: number
  updatedAt: string
}

export async function listConversations(): Promise<Conversation[]> {
  const { conversations } = await askRecord('AIAssistant.listConversations', {}, { verb: 'post' })
  return rowsOf(conversations).map((row) => ({
    id: asText(row.session_id) || asText(row.id),
    title: asText(row.title) || untitled,
    messages: asNumber(row.message_count),
    updatedAt: asText(row.updated_at) || asText(row.created_at),
  }))
}

/** Those of which the service has nothing yet, the newest first. */
export function ownConversations(): Conversation[] {
  // A Set keeps the order in which ids first appear, so reversing it below puts the conversation
  // that began last first.
  const ids = new Set(keptRounds.all().map(({ conversationId }) => conversationId))
  return [...ids]
    .filter(keptRounds.isNew)
    .reverse()
    .map((id) => {
      // Each id was taken from a kept round, so a first and a last one are expected here. Three
      // rounds count as 6 messages, a question and an answer each.
      const rounds = keptRounds.of(id).map(({ round }) => round)
      return {
        id,
        title: rounds[0]!.question || untitled,
        messages: rounds.length * 2,
        updatedAt: rounds.at(-1)!.askedAt,
      }
    })
}
