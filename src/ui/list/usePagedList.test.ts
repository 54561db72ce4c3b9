/*
 * Checks how pages are joined, counted and asked for again. `heldList` holds back each answer, so
 * that a test can choose the order in which loads end; the other lists answer by themselves.
 */
import { describe, expect, it, vi } from 'vitest'
import { type ListPage, readPage, usePagedList } from './usePagedList'

/** A list whose pages arrive when the test says so. */
function heldList() {
  // Indexed by request, not by page number: after a failure, entry 2 answers the second request
  // for page 2.
  const pages: ((answer: ListPage<number> | Error) => Promise<void>)[] = []
  const asked: number[] = []
  const list = usePagedList((page) => {
    asked.push(page)
    return new Promise<ListPage<number>>((resolve, reject) =>
      pages.push(async (answer) => {
        if (answer instanceof Error) reject(answer)
        else resolve(answer)
        // One turn lets `Promise.all` settle and the next lets `loadPages` go on, so the list is
        // up to date afterwards.
        await Promise.resolve()
        await Promise.resolve()
      }),
    )
  }, 2)
  return {
    ...list,
    asked,
    answer: (index: number, answer: ListPage<number> | Error) => pages[index]!(answer),
  }
}

describe('a list in pages', () => {
  it('asks again for the page that failed, and ends with a short one', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined)
    const list = heldList()
    void list.reload()
    await list.answer(0, { list: [1, 2] })
    void list.loadMore()
    // Does nothing, because page 2 is still loading.
    void list.loadMore()
    await list.answer(1, new Error('offline'))
    expect(list.hasFailed.value).toBe(true)
    void list.loadMore()
    await list.answer(2, { list: [3] })
    await list.loadMore()
    expect(list.asked).toEqual([1, 2, 2])
    expect(list.items.value).toEqual([1, 2, 3])
  })

  it('goes on behind a page with a row that is none', async () => {
    const pages = [[{ id: 1 }, null], [{ id: 2 }]]
    // The first page yields one item but counts as two sent rows; by its items alone it would look
    // short and end the list.
    const list = usePagedList(async (page) => readPage(pages[page - 1], ({ id }) => id), 2)
    await list.reload()
    await list.loadMore()
    expect(list.items.value).toEqual([1, 2])
  })

  it('shows an item once that newer ones have moved to the next page', async () => {
    // Page 2 repeats item 2, which is dropped, and the third item then reaches the total.
    const list = usePagedList(async (page) => ({ list: [{ id: page }, { id: page + 1 }], total: 3 }), 2)
    await list.reload()
    await list.loadMore()
    expect(list.items.value).toEqual([{ id: 1 }, { id: 2 }, { id: 3 }])
  })

  it('keeps the place of a user who comes back, with what has changed since on each page', async () => {
    let newest = 9
    const states: Record<number, string> = {}
    const list = usePagedList(async (page) => {
      // With 9 as the newest, the pages are 9, 8 and 7, 6. With 10 they are 10, 9 and 8, 7, so 6
      // moves on to page 3.
      const first = newest - 2 * (page - 1)
      return { list: [first, first - 1].map((id) => ({ id, state: states[id] ?? 'failed' })) }
    }, 2)
    const shown = () => list.items.value.map(({ id, state }) => `${id} ${state}`)
    await list.reload()
    await list.loadMore()
    newest = 10
    states[7] = 'done'
    await list.refresh()
    expect(shown()).toEqual(['10 failed', '9 failed', '8 failed', '7 done'])
    await list.loadMore()
    expect(shown().slice(4)).toEqual(['6 failed', '5 failed'])
  })

  it('drops the answer of a load that a reload has replaced', async () => {
    const list = heldList()
    void list.reload()
    void list.reload()
    await list.answer(1, { list: [5, 6], total: 2 })
    await list.answer(0, { list: [1, 2] })
    expect(list.items.value).toEqual([5, 6])
    expect(list.isComplete.value).toBe(true)
  })

  it.each([
    ['empty', { list: [] }],
    ['failed', new Error('offline')],
    ['ready', { list: [1] }],
  ])('is %s after %j', async (state, answer) => {
    const list = heldList()
    // Nothing has been asked for yet, but an incomplete list without items already counts as
    // loading.
    expect(list.state.value).toBe('loading')
    void list.reload()
    await list.answer(0, answer)
    expect(list.state.value).toBe(state)
  })
})
