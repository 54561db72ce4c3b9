import { ref } from 'vue'
import { type FeedbackStore, readFeedback, writeFeedback } from '../chat/feedback'

const marks = ref<FeedbackStore>()

/** Thumbs up or down for replies, the same in all places. */
export function useFeedback() {
  marks.value ??= readFeedback()
  /** Answers whether the reply is marked now: the same mark again takes it back. */
  function mark(key: string, value: 'up' | 'down'): boolean {
    const { [key]: old, ...others } = marks.value!
    const isMarked = old !== value
    marks.value = writeFeedback(isMarked ? { ...marks.value, [key]: value } : others)
    return isMarked
  }
  return { marks: marks as { value: FeedbackStore }, mark }
}
