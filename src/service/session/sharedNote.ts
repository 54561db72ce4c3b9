import { ref } from 'vue'
import { ownNote } from './ownNote'

/**
 * A note of the account that several pages show, or that changes while none does. Whoever reads it in a template or a
 * `computed` sees each change, also that of another tab.
 */
export function sharedNote<Content extends object>(...given: Parameters<typeof ownNote<Content>>) {
  const note = ownNote<Content>(...given)
  const changes = ref(0)
  const tell = () => void changes.value++
  note.follow(tell)

  /** Undefined removes it. */
  function change(update: (now: Partial<Content>) => Content | undefined) {
    note.change(update)
    tell()
  }
  return {
    read: (): Partial<Content> => (changes.value, note.read()),
    change,
    remove: () => change(() => undefined),
  }
}
