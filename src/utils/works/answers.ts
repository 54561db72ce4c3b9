import { asRecord, asText, type Fields, isRecord } from '@/utils/values'
import { kindOf, statusFor } from './kinds'
import { isUnfinished, readTask, type WorkItem } from './records'

/** The work after an answer about it. Whatever the answer leaves out stays as it was. */
export function withAnswer(work: WorkItem, data: unknown): WorkItem {
  const kind = kindOf(work)
  const inner = asRecord(data).data
  const record = kind.isNested && isRecord(inner) ? inner : asRecord(data)
  const answer = readTask({ ...record })
  if (answer.state === 'error') answer.status = 'failed'

  const hasEnded = !isUnfinished(work)
  const next = { ...work }
  for (const name of ['progress', 'subtitle_status', 'error_msg', ...(kind.copies ?? [])])
    if (answer[name]) next[name] = answer[name]
  Object.assign(next, shotCounts(record))
  next.error_msg ||= asText(answer.error)

  const result = asText(answer[kind.resultField ?? 'result_url']) || answer.result_url
  // A video comes a second time, with its subtitles.
  if (result && (!hasEnded || !work.result_url || answer.subtitle_status === 'success'))
    next.result_url = result
  if (hasEnded) return next

  next.status = statusFor(work, answer.status) ?? work.status
  if (answer.status === 'downloading') next.progress = 95
  if (next.status === 'success' && kind.isComplete && !kind.isComplete(next)) {
    next.status = 'processing'
    next.progress = 98
  }
  return next
}

/** Films list their shots in place of counting them. */
function shotCounts({ shots }: Fields) {
  if (!Array.isArray(shots) || !shots.length) return {}
  const done = shots.filter((shot) => asRecord(shot).status === 'success')
  return { shot_total: shots.length, shot_done: done.length }
}
