import { draftNote } from '@/studio/workbench/useDraft'
import { copyOf } from '@/utils/values'
import { type Drama, isSameScript } from './drama'
import { type Job, writeJobs } from './parts'

/** Seconds. So long a drama stays on the phone after its last change. */
export const month = 2_592_000
export const noteAt = (place: string) => draftNote<Drama>(place, month)
/**
 * Where an idea lies until it has a script: one that was begun before the login, one that takes the place of an older
 * drama, and one that waits for the next new drama. The next visit goes on with the first that there is.
 */
const ideaPlaces = ['DRAMA_BEGUN', 'DRAMA_ANEW', 'DRAMA'] as const
export const [begun, anew, waiting] = ideaPlaces
export const waitingIdea = () => ideaPlaces.find((place) => noteAt(place).read().draft?.idea.trim())
/** With its script, each drama has its own place on the phone. */
export const placeOf = (taskId: number) => `DRAMA_${taskId}`
/** A drama as this phone has it. */
export const keptDrama = (taskId: number) => noteAt(placeOf(taskId)).read().draft
/** Puts jobs into a drama whose page is gone. The next one finds them there, and so do those in other tabs. */
export function keepJobs(ordered: Drama, jobs: Job[]) {
  const note = noteAt(placeOf(ordered.taskId))
  const { draft = copyOf(ordered), base = '', bases = [ordered] } = note.read()
  if (!isSameScript(draft.script, ordered.script)) return
  writeJobs(draft, jobs)
  note.write({ draft, base, bases })
}
/** The service has the idea now, and tells of it as a drama. */
export function sortOut(opened: number) {
  for (const note of ideaPlaces.map(noteAt)) {
    const { draft, base = '', bases } = note.read()
    if (!draft?.taskId || draft.taskId !== opened) continue
    noteAt(placeOf(draft.taskId)).write({ draft, base, bases })
    note.remove()
  }
}
