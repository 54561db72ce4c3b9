import { ownNote } from '@/service/session/ownNote'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { putInFront, turnBack as bringBack } from '@/utils/versions'
import type { CopyOrder } from './prompts'

/** A text that was paid for, as its user has changed it since. */
interface Copy {
  order: CopyOrder
  text: string
}
/** The last one. */
export interface WrittenCopy extends Copy {
  /** What an open editor holds. */
  edit?: string
  /** Those before, the newest first. */
  earlier?: Copy[]
}

const note = ownNote<WrittenCopy>('WRITTEN_COPY')

/** A visitor sees none. */
export function readWritten(): WrittenCopy | undefined {
  const { order, text, edit, earlier } = useUserStore().isOwner ? note.read() : {}
  return order && text ? { order, text, edit, earlier } : undefined
}

/** Runs after another browser tab has written one. */
export const followWritten = note.follow

/** Changes the text on screen and answers the last one, which another tab may have put in its place. */
export function changeWritten(shown: WrittenCopy, part: Partial<WrittenCopy>): WrittenCopy {
  const last = readWritten()
  if (last && last.text !== shown.text) return last
  const changed = { ...shown, ...part }
  note.write(changed)
  return changed
}

/** Puts a new text in place of the last one, also on the page that shows it. */
export function takeWritten(written: Copy) {
  note.change(({ edit, ...last }) => putInFront(written, edit?.trim() ? { ...last, text: edit } : last))
  events.emit('copy:written')
}

/** Brings back the one before the text on screen, which then comes last. */
export function turnBack(shown: WrittenCopy): WrittenCopy {
  const { order, text, earlier } = shown
  return changeWritten(shown, bringBack({ order, text, earlier }))
}
