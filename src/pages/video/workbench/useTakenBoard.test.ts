/*
 * Follows waiting boards from one workbench page to the next through the storage of the phone.
 * Each opened page starts the page stack anew and reads what the pages before it have left, so the
 * steps build on each other and their order matters.
 */
import { createPinia, setActivePinia } from 'pinia'
import { createApp, defineComponent, reactive } from 'vue'
import { expect, it, vi } from 'vitest'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import { localStore } from '@/utils/localStore'
import { useTakenBoard } from './useTakenBoard'

const boardOf = (...shots: string[]) => ({ shots })

/** A workbench, and the boards that wait there. */
async function openPage(title: string, board: { shots: string[] }) {
  let taken!: ReturnType<typeof useTakenBoard<typeof board>>
  const Page = defineComponent({
    setup() {
      const wordsOf = ({ shots }: typeof board) => shots.join()
      taken = useTakenBoard('copy', board, { title: () => title, unfilmed: (board) => board, wordsOf })
      return () => null
    },
  })
  pageStack.start({ home: { page: async () => ({ default: Page }) } })
  void pageStack.relaunch('/home')
  createApp(PageStack).use(createPinia()).mount(document.createElement('div'))
  // The waiting boards are read when the page shows; before that the list is empty.
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  const waiting = () => taken.waiting.value.map(({ title, board }) => [title, ...board.shots])
  return { ...taken, waiting, first: () => taken.waiting.value[0]! }
}

it('what was not filmed waits beside what waits already, and changes places with a new board', async () => {
  setActivePinia(createPinia())
  vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: true, text: '' })
  localStore.set('TAKEN_BOARD_copy_', { boards: [{ board: boardOf('旧'), title: '一' }], owner: '' })

  const written = reactive(boardOf('海'))
  const page = await openPage('二', written)
  // The words are the same on both sides, so nothing is left behind and the list stays as it was.
  page.giveWayTo(boardOf('海'))
  expect(page.waiting()).toEqual([['一', '旧']])
  page.giveWayTo(boardOf('猫'))
  expect(written.shots).toEqual(['猫'])

  const board = reactive(boardOf('山'))
  const next = await openPage('三', board)
  expect(next.waiting()).toEqual([
    ['二', '海'],
    ['一', '旧'],
  ])
  // It is taken along once, however often its user taps.
  for (const _ of '12') await next.takeAlong('', '')
  // The second round removes the waiting 山 before it puts the same board in front again, so there
  // are three entries and not four.
  expect(next.waiting().map(([title]) => title)).toEqual(['三', '二', '一'])
  await next.drop(next.first())
  // 二 is first again after the drop: its 海 goes onto the board, and 山 waits in its place until the
  // next drop removes it.
  next.swap(next.first())
  expect(board.shots).toEqual(['海'])
  await next.drop(next.first())
  expect((await openPage('四', boardOf())).waiting()).toEqual([['一', '旧']])
})
