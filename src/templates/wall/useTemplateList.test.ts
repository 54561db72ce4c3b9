/*
 * Runs the template list against scripted replies to see what stays on screen when answers come
 * late, fail or overlap. Each test makes its own list with two templates to a page, sets the
 * reply, and only then calls the list, since the request goes out during that call. The results
 * are read as plain ids next to the flags of the list, and the requests sent are compared too, so
 * a needless or missing one shows up.
 */
import { expect, it } from 'vitest'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { useTemplateList } from './useTemplateList'

/**
 * A reply with fewer than two ids counts as a short page here, because `create` asks for two at a
 * time: `page(80)` ends the list, `page(1, 2)` does not.
 */
const page = (...ids: number[]) => success({ list: ids.map((id) => ({ id })) })
/**
 * `show` gives back no promise to await, so the test waits a few real milliseconds for the request
 * and its reply to pass through.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5))
const create = () => useTemplateList((category_id) => ({ category_id }), 2)
const ids = ({ templates }: ReturnType<typeof create>) => templates.value.map(({ id }) => id)

it('keeps the old templates until the chosen category is there, whatever comes late or fails', async () => {
  const feed = create()
  serve(page(1, 2))
  await feed.reload()

  // Holds the resolver of the request for category 7, so that its answer can be let in after
  // category 8 has already failed.
  let answerLate!: (reply: ReturnType<typeof page>) => void
  serve(() => new Promise((resolve) => (answerLate = resolve)))
  feed.show(7)
  serve(refuse(500, '忙'))
  feed.show(8)
  await settled()
  // Category 7 answers although 8 was chosen after it. Letting 70 and 71 in would show templates
  // of a category that is no longer chosen.
  answerLate(page(70, 71))
  await settled()
  // The list still holds 1 and 2 from category 0 while the chosen one is 8, hence outdated, and
  // the failure is that of 8.
  expect([ids(feed), feed.isOutdated.value, feed.hasFailed.value]).toEqual([[1, 2], true, true])

  serve(page(80))
  await feed.retry()
  expect([ids(feed), feed.isOutdated.value, feed.isComplete.value]).toEqual([[80], false, true])
  const asked = sentRequests().map(({ url }) => new URL(url).searchParams)
  // The retry asks for page 1 of category 8 again, not for page 2: the failed load must not move
  // the page on, nor fall back to category 7.
  expect(asked.map((params) => `${params.get('category_id')}/${params.get('page')}`)).toEqual([
    '0/1',
    '7/1',
    '8/1',
    '8/1',
  ])
})

it('goes on in the order of the service until a page is short, and shows nothing twice', async () => {
  const feed = create()
  // The ids come as 3, 1, 1, 2, then nothing. The second page is full although one of its ids is a
  // repeat, so the end must be judged by what the service sent and not by what is left after
  // repeats are dropped.
  const answers = [page(3, 1), page(1, 2), page()]
  serve(() => answers.shift()!)
  // Five calls for three replies: the empty third page completes the list, and the last two calls
  // must ask for nothing more.
  for (let load = 0; load < 5; load++) await feed.loadMore()
  expect([ids(feed), answers]).toEqual([[3, 1, 2], []])
})
