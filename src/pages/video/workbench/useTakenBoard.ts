import { shallowRef } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { onPageShow } from '@/shell/pages/hooks'

/**
 * A storyboard that was not filmed, or in vain, waits on the phone for the next film of its kind, and can take the place
 * of that one's.
 */
export function useTakenBoard<Board extends object>(kind: 'allround' | 'copy', board: Board) {
  const note = ownNote<{ board: Board }>(`TAKEN_BOARD_${kind}`, { seconds: 7 * 86_400, isOfPage: true })
  const waiting = shallowRef<Board>()
  onPageShow(() => (waiting.value = note.read().board))

  return {
    waiting,
    leave(taken: Board) {
      waiting.value = JSON.parse(JSON.stringify(taken))
      note.write({ board: waiting.value! })
    },
    take() {
      Object.assign(board, waiting.value)
      waiting.value = undefined
      note.remove()
    },
  }
}
