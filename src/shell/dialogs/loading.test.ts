/*
 * Checks what the back button does to running work, by calling the page's own hooks, newest first.
 * Until the work lets go, a hook takes the press, aborts it and the page stays. Afterwards no hook
 * does, and the work finishes behind another page.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { dialogs } from '.'
import { wasCancelled } from '../failure'
import { pageStack } from '../pages'
import { coverOf, withLoading } from './loading'

const toast = vi.spyOn(dialogs, 'toast')
pageStack.start({ 'pages/index/index': { tab: 0 }, 'pages/image/banana': {} })

/** What the phone's back button does before it leaves the page. */
const goBack = () => [...pageStack.top!.hooks.systemBack].reverse().some((hook) => hook() === true)

beforeEach(async () => {
  toast.mockClear()
  await pageStack.relaunch('/pages/index/index')
  await pageStack.open('/pages/image/banana')
})

it('going back cancels the work and keeps the page', async () => {
  let signal!: AbortSignal
  const work = withLoading('AI优化中...', (hold) => {
    signal = hold.signal
    // Never settles, so only the cancellation can end the wait.
    return new Promise(() => {})
  })
  expect(coverOf(pageStack.top)?.title).toBe('AI优化中...')
  expect(goBack()).toBe(true)
  expect(signal.aborted).toBe(true)
  expect(wasCancelled(await work.catch((error: unknown) => error))).toBe(true)
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '已取消' }))
  expect(coverOf(pageStack.top)).toBeUndefined()
})

it('work that has let go is left behind, and its cover stays with its page', async () => {
  let finish!: (result: string) => void
  const work = withLoading('提交中...', (hold) => {
    hold.letGo()
    return new Promise<string>((resolve) => (finish = resolve))
  })
  expect(goBack()).toBe(false)
  await pageStack.back()
  // The work still runs and its cover is still listed, but under the id of the page that was left.
  expect(coverOf(pageStack.top)).toBeUndefined()
  finish('task')
  expect(await work).toBe('task')
})
