import { jobState } from '@/service/jobState'
import { asRecord, asText, type Fields, isRecord } from '@/utils/values'
import { isInReview } from './failures'
import { kindOf, statusFor } from './kinds'
import { type GenerationTask, isUnfinished, readTask, type WorkItem } from './records'

/** The record in an answer about a task, and the state that it tells, if any. */
export function readAnswer(task: GenerationTask, data: unknown) {
  const { isNested, hasState } = kindOf(task)
  const outer = asRecord(data)
  const isInside = isNested === 'besideRet' ? 'ret' in outer : isNested
  const answer = readTask({ ...(isInside && isRecord(outer.data) ? outer.data : outer) })
  if (answer.state === 'error') answer.status = 'failed'
  const words = [answer.status, hasState && answer.state].filter(Boolean)
  const told = words.map((word) => statusFor(task, word))
  const status = told.find((state) => state === 'success' || state === 'failed') ?? told[0]
  return { answer, status }
}

/** The work after an answer about it. Whatever the answer leaves out stays as it was. */
export function withAnswer(work: WorkItem, data: unknown): WorkItem {
  const kind = kindOf(work)
  const { answer, status } = readAnswer(work, data)

  const hasEnded = !isUnfinished(work)
  const next = { ...work }
  for (const name of ['progress', 'subtitle_status', 'error_msg', ...(kind.copies ?? [])])
    if (answer[name]) next[name] = answer[name]
  Object.assign(next, shotCounts(answer))
  // A review ends without a word.
  if (isInReview(work)) Object.assign(next, { audit_status: answer.audit_status, blocked: answer.blocked })
  next.error_msg ||= asText(answer.error)

  const result = asText(answer[kind.resultField ?? 'result_url']) || answer.result_url
  // A video comes a second time, with its subtitles.
  if (result && (!hasEnded || !work.result_url || answer.subtitle_status === 'done')) next.result_url = result
  if (hasEnded) return next

  next.status = status ?? work.status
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
  const done = shots.filter((shot) => jobState(asRecord(shot).status) === 'done')
  return { shot_total: shots.length, shot_done: done.length }
}
