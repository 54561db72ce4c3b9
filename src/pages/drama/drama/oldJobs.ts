import { ownNote } from '@/service/session/ownNote'
import type { Drama } from './drama'
import { type Job, partAt, writeJobs } from './parts'

/** Jobs that were accepted for one script, and how their parts stood then. */
interface Begun {
  task_id: number
  script: string
  jobs: (Job & { was: string })[]
}
const fields = ['imageTaskId', 'photo', 'image', 'taskId', 'videoUrl', 'generating']

/** Until version 4.5.8, accepted jobs lay in a note of their own, for a day at most. */
export function takeOldJobs(drama: Drama) {
  const note = ownNote<{ open: Begun[] }>('DRAMA_JOBS', { isOfPage: true })
  const mark = `${drama.script?.title}/${JSON.stringify(drama.script?.shots)?.length}`
  const isOwn = ({ task_id, script }: Begun) => task_id === drama.taskId && script === mark
  const { open = [] } = note.read()
  if (!open.some(isOwn)) return
  const isMissing = ({ key, was }: Begun['jobs'][number]) =>
    JSON.stringify(fields.map((name) => partAt(drama, key)?.[name])) === was
  for (const { jobs } of open.filter(isOwn)) writeJobs(drama, jobs.filter(isMissing))
  note.write({ open: open.filter((begun) => !isOwn(begun)) })
}
