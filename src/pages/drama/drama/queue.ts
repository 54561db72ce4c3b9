import { travelTime } from '@/points/ledger'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { wasRemoved } from '@/service/tasks'
import { pause } from '@/utils/pause'
import { asNumber, asText, rowsOf } from '@/utils/values'
import type { Drama } from './drama'
import type { Job } from './parts'
import { untilAnswered } from './untilAnswered'

/** The jobs of the service's own queue, by the numbers of their shots. */
type Queue = Record<string, string>
async function readQueue(task_id: number): Promise<Queue> {
  const { shot_results } = await askRecord('AiDrama.getShotsProgress', { task_id })
  return Object.fromEntries(
    rowsOf(shot_results).map(({ index, taskId }) => [asNumber(index, -1), asText(taskId)]),
  )
}

export const notSubmitted = () => new ApiError('网络中断，分镜没有提交，积分会退回，请重试')

/** Clips on their way to the queue. */
export interface Batch {
  /** The drama for which they were ordered. */
  version: Drama
  /** What changes there once the service has them. */
  jobs: Job[]
  before: Queue
  /** Milliseconds. What is not in the queue by then has never arrived. */
  until: number
}
export async function batchOf(version: Drama, jobs: Job[], hasLeft: () => boolean): Promise<Batch> {
  // A drama without clips may have no queue. One that can't be read holds older jobs, which must not look new later.
  const before = await untilAnswered(() => readQueue(version.taskId), hasLeft, {})
  if (!before) throw notSubmitted()
  return { version, jobs, before, until: Date.now() + travelTime }
}

/** When the answer is lost, new jobs in the queue tell that it has begun. Throws when nobody can tell. */
export async function hasArrived({ version, jobs, before, until }: Batch): Promise<boolean> {
  for (;;) {
    const askedAt = Date.now()
    const now = await readQueue(version.taskId).catch((error: unknown) => {
      // The drama was deleted, and its queue with it.
      if (wasRemoved(error)) return before
      throw error
    })
    if (jobs.some(({ key }) => now[key] !== before[key])) return true
    if (askedAt > until) return false
    await pause(1000)
  }
}

/** The batch that was sent last, until its answer is there: the app may end before. `charges` have paid for it. */
export const sentBatch = ownNote<Batch & { points: number; charges: number[] }>('DRAMA_SENT', {
  outlivesLogin: true,
})
