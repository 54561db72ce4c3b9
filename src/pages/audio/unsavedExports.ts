import { ref } from 'vue'
import { ownNote } from '@/service/session/ownNote'

/** A speech that was paid for as a video. No list has it, so it is kept here until it lies on the phone. */
export interface Export {
  video: string
  /** Of the sound alone. */
  audio: string
}

/** The service keeps no results for longer. */
const week = 7 * 86_400
const note = ownNote<{ exports: Export[] }>('UNSAVED_EXPORTS', { seconds: week })

const changes = ref(0)
note.follow(() => changes.value++)

function change(update: (exports: Export[]) => Export[]) {
  note.change(({ exports = [] }) => {
    const left = update(exports)
    return left.length ? { exports: left } : undefined
  })
  changes.value++
}

/** Those of this account, the newest first. Pages that show them follow every change. */
export const unsavedExports = {
  all(): Export[] {
    void changes.value
    return note.read().exports ?? []
  },
  add: (made: Export) => change((exports) => [made, ...exports]),
  remove: (made: Export) => change((exports) => exports.filter(({ video }) => video !== made.video)),
}
