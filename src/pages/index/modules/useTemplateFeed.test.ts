/*
 * Drives the feed with answers set through `serve`, then compares the ids it shows and the pages
 * it asks for. Category 0 is the hot one that a feed starts with, and 7 is some other one. The
 * last test needs no service, as it only checks how videos are moved to the front.
 */
import { describe, expect, it, vi } from 'vitest'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { composeHotPage, useTemplateFeed } from './useTemplateFeed'

const page = (start: number, length: number, total: number) =>
  success({ list: Array.from({ length }, (_, index) => ({ id: start + index })), total })
const ids = ({ templates }: ReturnType<typeof useTemplateFeed>) => templates.value.map(({ id }) => id)
const askedPages = () => sentRequests().map(({ url }) => Number(new URL(url).searchParams.get('page')))
/**
 * Waits 5 ms of real time, for the tests that call `show`, which returns no promise to await.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5))

describe('the template feed', () => {
  it('asks again for the page that failed, and does not begin a page twice', async () => {
    const feed = useTemplateFeed(2)
    // One answer for each request, in order: a request too many would find the array empty and
    // show up in `askedPages`.
    const answers = [page(1, 2, 5), refuse(500, '忙'), page(3, 2, 5), page(5, 1, 5)]
    serve(() => answers.shift()!)
    await feed.reload()
    await feed.loadMore()
    expect(feed.hasFailed.value).toBe(true)
    await feed.retry()
    await feed.loadMore()
    await feed.loadMore()
    // Page 2 stands twice because `retry` repeats the page that was refused instead of going on to
    // page 3.
    expect(askedPages()).toEqual([1, 2, 2, 3])
    expect(ids(feed)).toEqual([1, 2, 3, 4, 5])
  })

  it('keeps a late answer out of the category that is shown', async () => {
    const feed = useTemplateFeed()
    let answerHot!: (reply: ReturnType<typeof page>) => void
    // Holds the hot answer back until `answerHot` is called, so that it arrives after the one for
    // category 7.
    serve(() => new Promise((resolve) => (answerHot = resolve)))
    void feed.reload()
    serve(page(70, 1, 1))
    feed.show(7)
    await settled()
    answerHot(page(1, 3, 3))
    await settled()
    expect(ids(feed)).toEqual([70])
    // No wait is needed here: the late answer went into the hot list, which is still fresh and
    // shown at once.
    feed.show(0)
    expect(ids(feed)).toEqual([1, 2, 3])
  })

  it('shows nothing of the old category when the new one fails, and loads it at the next tap', async () => {
    const feed = useTemplateFeed()
    serve(page(1, 3, 3))
    await feed.reload()
    serve(refuse(500, '忙'))
    feed.show(7)
    await settled()
    expect([ids(feed), feed.state.value]).toEqual([[], 'failed'])
    // Leaving 7 first matters, since `show` ignores the category that is already shown.
    feed.show(0)
    serve(page(70, 1, 1))
    feed.show(7)
    await settled()
    expect(ids(feed)).toEqual([70])
  })

  it('asks for a category again after three minutes', async () => {
    serve(page(1, 1, 1))
    const feed = useTemplateFeed()
    feed.show(7)
    await settled()
    feed.show(0)
    const before = sentRequests().length
    feed.show(7)
    expect(sentRequests()).toHaveLength(before)
    feed.show(0)
    // One second past the 180 that a list stays fresh.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 181_000)
    feed.show(7)
    expect(sentRequests()).toHaveLength(before + 1)
    vi.mocked(Date.now).mockRestore()
  })

  it('opens with what the last visit has seen, without what the user has hidden', async () => {
    serve(page(1, 3, 3))
    const before = useTemplateFeed()
    await before.reload()
    // A text id on purpose: it has to hide the template whose id is the number 2.
    before.hide({ id: '2' })
    const feed = useTemplateFeed()
    expect(ids(feed)).toEqual([1, 3])
    feed.startAfresh()
    expect(ids(feed)).toEqual([])
  })
})

it('six videos lead the hot templates', () => {
  const video = (id: number) => ({ id, video_url: '/uploads/a.mp4' })
  const mixed = [{ id: 1 }, ...[2, 3, 4, 5, 6, 7, 8].map(video), { id: 9 }]
  // 2 to 7 are the first six videos; video 8 comes after the templates without one.
  expect(composeHotPage(mixed).map(({ id }) => id)).toEqual([2, 3, 4, 5, 6, 7, 1, 9, 8])
})
