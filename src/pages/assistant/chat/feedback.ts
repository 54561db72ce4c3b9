import { storage } from '@/shell/storage'
import { asRecord } from '@/utils/values'
import type { Round } from './round'

/** What the user thinks of replies, by `feedbackKey`. It stays on the phone. */
export type FeedbackStore = Record<string, 'up' | 'down'>

const storageKey = 'assistant_feedback_v1'

export const readFeedback = () => ({ ...asRecord(storage.get(storageKey)) }) as FeedbackStore

/** Keeps the marks of the 400 replies that were marked last, and answers them. */
export function writeFeedback(marks: FeedbackStore): FeedbackStore {
  const newest = Object.fromEntries(Object.entries(marks).slice(-400))
  storage.set(storageKey, newest)
  return newest
}

/** Names a reply by its text: its number may not be known yet. */
export function feedbackKey(conversationId: string, { reply }: Round): string {
  let hash = 5381
  for (let place = 0; place < reply.length; place++) hash = (hash * 33 + reply.charCodeAt(place)) | 0
  return `${conversationId || 'local'}:${(hash >>> 0).toString(36)}:${reply.length}`
}
