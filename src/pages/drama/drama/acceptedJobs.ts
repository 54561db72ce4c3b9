import { ownNote } from '@/service/session/ownNote'
import type { Fields } from '@/utils/values'
import { type Drama, type Part, partAt } from './drama'

/** What changes in a part of the drama as soon as the service has accepted its job. */
export interface Job {
  /** By `keyOf`. */
  key: string
  news: Fields
}
/** Tells whether a part is as it was when its job was ordered. */
const resultOf = (part?: Part) =>
  JSON.stringify([
    part?.imageTaskId,
    part?.photo,
    part?.image,
    part?.taskId,
    part?.videoUrl,
    part?.generating,
  ])
/** Tells the scripts of one drama apart: their shots have the same numbers. */
const markOf = ({ script }: Drama) => `${script?.title}/${JSON.stringify(script?.shots)?.length}`
/** Jobs that were accepted at one moment. */
interface Begun {
  /** Milliseconds since the epoch. */
  at: number
  task_id: number
  script: string
  jobs: (Job & { was: string })[]
}

interface Draft {
  /** Never rejects. */
  save: () => Promise<void>
  /** Rejects when the service doesn't have the drama then. */
  saveNow: () => Promise<void>
}

/**
 * Jobs that the service has accepted, until it has the record that tells of them: a reload, or the next order in another
 * tab, may come before.
 */
export function useAcceptedJobs(drama: Drama, draft: Draft) {
  const begun = ownNote<{ open: Begun[] }>('DRAMA_JOBS', { seconds: 86_400, isOfPage: true })
  const openJobs = () => begun.read().open ?? []
  /** Writes accepted jobs into the record. Throws when the service doesn't have it then. */
  async function takeUp() {
    const known = openJobs().filter(
      ({ task_id, script }) => task_id === drama.taskId && script === markOf(drama),
    )
    if (!known.length) return
    const isMissing = ({ key, was }: Begun['jobs'][number]) => resultOf(partAt(drama, key)) === was
    for (const job of known.flatMap(({ jobs }) => jobs))
      if (isMissing(job)) Object.assign(partAt(drama, job.key)!, job.news)
    await draft.saveNow()
    // What another phone has saved may have taken its place.
    const done = known.filter(({ jobs }) => !jobs.some(isMissing)).map(({ at }) => at)
    begun.change(({ open = [] }) => ({ open: open.filter(({ at }) => !done.includes(at)) }))
  }
  /** Jobs that the service has just accepted. Resolves when it has them in its record, too, or can't be reached. */
  function begin(jobs: Job[]): Promise<void> {
    const items = jobs.map((job) => ({ ...job, was: resultOf(partAt(drama, job.key)) }))
    begun.change(({ open = [] }) => ({
      open: [...open, { at: Date.now(), task_id: drama.taskId, script: markOf(drama), jobs: items }],
    }))
    return takeUp().catch(draft.save)
  }

  return { begin, takeUp }
}
