import { shallowRef } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { confirmDeletion, dialogs } from '@/shell/dialogs'
import { onPageShow } from '@/shell/pages/hooks'
import { tellFullPhone } from '@/studio/workbench/tellFullPhone'
import { copyOf } from '@/utils/values'

export interface Taken<Board> {
  board: Board
  /** The work that it comes from. */
  title?: string
}

interface TakenOptions<Board> {
  /** The name of the work. */
  title: () => string
  /** Frees a board of what belongs to its own film. */
  unfilmed: (board: Board) => Board
  /** What somebody has written into a board. */
  wordsOf: (board: Board) => string
}

/**
 * Storyboards that were not filmed, or in vain, wait on the phone for the next film of their kind. They can change places
 * with that one's.
 */
export function useTakenBoard<Board extends { shots: unknown[] }>(
  kind: 'allround' | 'copy',
  board: Board,
  { title, unfilmed, wordsOf }: TakenOptions<Board>,
) {
  const note = ownNote<{ boards: Taken<Board>[] }>(`TAKEN_BOARD_${kind}`, {
    seconds: 7 * 86_400,
    isOfPage: true,
  })
  /** The newest first. */
  const waiting = shallowRef<Taken<Board>[]>([])
  const read = () => void (waiting.value = note.read().boards ?? [])
  onPageShow(read)

  function write(boards: Taken<Board>[]) {
    waiting.value = boards
    if (boards.length) tellFullPhone(note.write({ boards }))
    else note.remove()
  }
  const own = () => ({ board: copyOf(unfilmed(board)), title: title() })
  function leave() {
    // Another page may have left one since, or this very one.
    read()
    const words = wordsOf(board)
    write([own(), ...waiting.value.filter((one) => wordsOf(one.board) !== words)])
  }
  return {
    waiting,
    /** The film was ordered on another phone, and has other words than somebody has written here. */
    giveWayTo(filmed: Board) {
      if (wordsOf(filmed) === wordsOf(board)) return
      leave()
      Object.assign(board, filmed)
      void dialogs.modal({
        title: '作品已在别处开始生成',
        content: '这里新写的分镜没有用上，已为你保留，可以用在下一部作品里',
        confirmText: '知道了',
        showCancel: false,
      })
    },
    /** The board that was here waits in its place. */
    swap(taken: Taken<Board>) {
      const mine = board.shots.length ? [own()] : []
      write(waiting.value.flatMap((one) => (one === taken ? mine : [one])))
      Object.assign(board, taken.board)
    },
    /** Leaves the board for the film that the page begins next, if the user agrees to its price. */
    async takeAlong(content: string, confirmText: string) {
      const { confirm } = await dialogs.modal({ title: '带到新作品', content, confirmText })
      if (confirm) leave()
      return confirm
    },
    async drop(taken: Taken<Board>) {
      if (await confirmDeletion('删除后不可恢复，确定删除？', { title: '删除这份分镜' }))
        write(waiting.value.filter((one) => one !== taken))
    },
  }
}
export type TakenBoards<Board extends { shots: unknown[] }> = ReturnType<typeof useTakenBoard<Board>>
