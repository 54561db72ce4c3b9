import { ownNote } from '@/service/session/ownNote'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import type { CopyOrder } from './prompts'

/** The last text that was paid for, as its user has changed it since. */
export interface WrittenCopy {
  order: CopyOrder
  text: string
  /** What an open editor holds. */
  edit?: string
}

const note = ownNote<WrittenCopy>('WRITTEN_COPY')

/** A visitor sees none. */
export function readWritten(): WrittenCopy | undefined {
  const { order, text, edit } = useUserStore().isOwner ? note.read() : {}
  return order && text ? { order, text, edit } : undefined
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
export function takeWritten(written: WrittenCopy) {
  note.write(written)
  events.emit('copy:written')
}
