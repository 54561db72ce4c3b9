import { travelTime } from '@/points/ledger'
import { askRecord } from '@/service/askService'
import { ownNote } from '@/service/session/ownNote'
import { wasRemoved } from '@/service/tasks'
import { pause } from '@/utils/pause'
import { asNumber, asText, rowsOf } from '@/utils/values'
import type { Drama } from './drama'
import type { Job } from './parts'

/** The jobs of the service's own queue, by the numbers of their shots. */
type Queue = Record<string, string>
async function readQueue(task_id: number): Promise<Queue> {
  const { shot_results } = await askRecord('AiDrama.getShotsProgress', { task_id })
  return Object.fromEntries(
    rowsOf(shot_results).map(({ index, taskId }) => [asNumber(index, -1), asText(taskId)]),
  )
}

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
export const batchOf = async (version: Drama, jobs: Job[]): Promise<Batch> => ({
  version,
  jobs,
  before: await readQueue(version.taskId).catch(() => ({})),
  until: Date.now() + travelTime,
})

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
