import { shallowRef } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { onPageShow } from '@/shell/pages/hooks'
import { copyOf } from '@/utils/values'

interface Taken<Board> {
  board: Board
  /** The work that it comes from. */
  title?: string
}

/**
 * A storyboard that was not filmed, or in vain, waits on the phone for the next film of its kind. It can change places
 * with that one's. `unfilmed` frees a board of what belongs to its own film.
 */
export function useTakenBoard<Board extends { shots: unknown[] }>(
  kind: 'allround' | 'copy',
  board: Board,
  { title, unfilmed }: { title: () => string; unfilmed: (board: Board) => Board },
) {
  const note = ownNote<Taken<Board>>(`TAKEN_BOARD_${kind}`, { seconds: 7 * 86_400, isOfPage: true })
  const waiting = shallowRef<Taken<Board>>()
  onPageShow(() => {
    const { board, title } = note.read()
    waiting.value = board && { board, title }
  })

  function leave() {
    waiting.value = { board: copyOf(unfilmed(board)), title: title() }
    note.write(waiting.value)
  }
  function forget() {
    waiting.value = undefined
    note.remove()
  }
  return {
    waiting,
    leave,
    swap() {
      const { board: next } = waiting.value!
      if (board.shots.length) leave()
      else forget()
      Object.assign(board, next)
    },
    /** Leaves the board for the film that the page begins next, if the user agrees to its price. */
    async takeAlong(content: string, confirmText: string) {
      const { confirm } = await dialogs.modal({ title: '带到新作品', content, confirmText })
      if (confirm) leave()
      return confirm
    },
    async drop() {
      const { confirm } = await dialogs.modal({
        title: '删除这份分镜',
        content: '删除后不可恢复，确定删除？',
      })
      if (confirm) forget()
    },
  }
}
