import { shallowRef } from 'vue'
import { ownNote } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'
import { onPageShow } from '@/shell/pages/hooks'
import { tellFullPhone } from '@/studio/workbench/tellFullPhone'
import { copyOf } from '@/utils/values'

interface Taken<Board> {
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
 * A storyboard that was not filmed, or in vain, waits on the phone for the next film of its kind. It can change places
 * with that one's.
 */
export function useTakenBoard<Board extends { shots: unknown[] }>(
  kind: 'allround' | 'copy',
  board: Board,
  { title, unfilmed, wordsOf }: TakenOptions<Board>,
) {
  const note = ownNote<Taken<Board>>(`TAKEN_BOARD_${kind}`, { seconds: 7 * 86_400, isOfPage: true })
  const waiting = shallowRef<Taken<Board>>()
  onPageShow(() => {
    const { board, title } = note.read()
    waiting.value = board && { board, title }
  })

  function leave() {
    waiting.value = { board: copyOf(unfilmed(board)), title: title() }
    tellFullPhone(note.write(waiting.value))
  }
  function forget() {
    waiting.value = undefined
    note.remove()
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
