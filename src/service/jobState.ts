import { asText } from '@/utils/values'

export type JobState = 'running' | 'done' | 'failed'

const done = ['success', 'succeeded', 'succeed', 'completed', 'complete', 'finished', 'done']
const failed = ['failed', 'fail', 'failure', 'error', 'timeout', 'cancelled', 'canceled']

/**
 * How far a job is, by the service's word for it. Some methods send numbers instead: `numbers` says what each of them
 * means, from 0 on. A job whose state nobody knows is running: whoever called it failed would have it paid a second
 * time. What was never ordered is no job; ask before.
 */
export function jobState(word: unknown, numbers: readonly JobState[] = []): JobState {
  const told = asText(word).trim().toLowerCase()
  if (done.includes(told)) return 'done'
  if (failed.includes(told)) return 'failed'
  return (told && numbers[Number(told)]) || 'running'
}
