import { beforeEach, describe, expect, it, vi } from 'vitest'
import '@/service/http/testing'

/** The names that all tabs of the browser hold. */
let held: string[] = []
const locks = {
  async request(name: string, work: () => Promise<void>) {
    held.push(name)
    await work()
    held = held.filter((other) => other !== name)
  },
  query: async () => ({ held: held.map((name) => ({ name })) }),
}
beforeEach(() => {
  held = []
  sessionStorage.clear()
  vi.stubGlobal('navigator', { ...navigator, locks })
})

/** The app as it begins, with what its user reads and is asked. They agree to no second payment. */
async function start(page = 'page-1') {
  vi.resetModules()
  const { orderBook } = await import('./orderBook')
  const { ApiError } = await import('@/service/http')
  const { dialogs } = await import('@/shell/dialogs')
  const toast = vi.spyOn(dialogs, 'toast').mockReturnValue()
  const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: false, text: '' })
  const tell = vi.fn()
  return {
    book: orderBook('pages/demo/studio', page),
    tell,
    ApiError,
    async answerTo(order: object) {
      if (await this.book.mayGo(order)) return 'goes'
      if (toast.mock.lastCall) return 'waits'
      return modal.mock.lastCall![0].content!.includes('已经提交过') ? 'asks: taken' : 'asks: lost'
    },
  }
}
type App = Awaited<ReturnType<typeof start>>

const order = { prompt: '海边的猫', usage: 1 }
const paidInAnotherWay = { ...order, usage: 0 }
const stages = {
  sent: ({ book }: App) => void book.leave(order),
  async lost({ book }: App) {
    book.leave(order)('sent')
    await book.tellLost(() => undefined)
  },
  taken: ({ book }: App) => book.leave(order)('taken'),
}
const events = {
  nothing: async (app: App) => app,
  'a reload': () => ((held = []), start()),
  'the end of the app': () => ((held = []), sessionStorage.clear(), start('page-2')),
  'a visit in a second tab': () => (sessionStorage.clear(), start('page-3')),
}

it.each([
  { stage: 'sent', event: 'nothing', again: 'waits' },
  { stage: 'sent', event: 'a reload', again: 'asks: lost', tells: true },
  { stage: 'sent', event: 'the end of the app', again: 'asks: lost' },
  { stage: 'sent', event: 'a visit in a second tab', again: 'waits' },
  { stage: 'lost', event: 'nothing', again: 'asks: lost' },
  { stage: 'lost', event: 'a reload', again: 'asks: lost' },
  { stage: 'lost', event: 'the end of the app', again: 'asks: lost' },
  { stage: 'lost', event: 'a visit in a second tab', again: 'asks: lost' },
  { stage: 'taken', event: 'nothing', again: 'asks: taken', isShown: true },
  { stage: 'taken', event: 'a reload', again: 'asks: taken', isShown: true },
  { stage: 'taken', event: 'the end of the app', again: 'asks: taken' },
  { stage: 'taken', event: 'a visit in a second tab', again: 'asks: taken' },
] as const)('an order that was $stage, then $event: the same again $again', async (row) => {
  const { stage, event, again, tells = false, isShown = false } = { tells: false, isShown: false, ...row }
  const first = await start()
  await stages[stage](first)
  const app = await events[event](first)
  expect(app.book.isTaken()).toBe(isShown)
  await app.book.tellLost(app.tell)
  await app.book.tellLost(app.tell)
  expect(app.tell).toHaveBeenCalledTimes(tells ? 1 : 0)
  expect(await app.answerTo(paidInAnotherWay)).toBe(again)
  expect(await app.book.mayGo({ prompt: '另一只猫' })).toBe(true)
})

it('telling of one lost order leaves alone what is still on its way', async () => {
  const { book, tell } = await start()
  const close = book.leave({ prompt: '慢' })
  book.leave(order)('sent')
  await book.tellLost(tell)
  close('sent')
  await book.tellLost(tell)
  expect(tell).toHaveBeenCalledTimes(2)
})

describe('what costs nothing', () => {
  it.each([
    { outcome: 'is lost', failure: { isAnswerLost: true }, tells: 1 },
    { outcome: 'is refused', failure: { ret: 400 }, tells: 0 },
    { outcome: 'arrives', tells: 0 },
  ])('never stops the same, and is told of $tells times when it $outcome', async ({ failure, tells }) => {
    const { book, tell, ApiError } = await start()
    const answer = failure ? Promise.reject(new ApiError('', failure)) : Promise.resolve()
    await book.follow(answer).catch(() => undefined)
    expect(await book.mayGo({})).toBe(true)
    await book.tellLost(tell)
    await book.tellLost(tell)
    expect(tell).toHaveBeenCalledTimes(tells)
  })
})
