/*
 * Mounts the cloning composable in a small page and drives whole attempts through upload, saving
 * and the polling that follows, on fake timers. A test sets `listed`, which `find` searches, to
 * decide when the new item turns up, and calls `serve` to decide how the upload ends. The outcome
 * is read from `choose`, `toast` and the boolean that `clone` resolves to.
 */
import { type App, createApp, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/service/http'
import { refuse, serve, success, toast } from '@/service/http/testing'
import { handleOf } from '@/shell/files'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { useCloning } from './useCloning'

let app: App
let cloning: ReturnType<typeof useCloning<string>>
/** What the user's list holds. */
let listed: string[]
const find = vi.fn(async (id: string) => listed.find((item) => item === id))
const choose = vi.fn()
const stored = success({ file_url: 'https://a.com/me.mp3' })

beforeEach(() => {
  vi.useFakeTimers()
  listed = []
  serve(stored)
  const Page = {
    setup() {
      cloning = useCloning<string>({
        find,
        choose,
        late: '稍后查看',
      })
      return () => null
    },
  }
  const page = pageStack.top!
  app = createApp({
    setup() {
      providePage(page)
      return () => h(Page)
    },
  })
  app.mount(document.createElement('div'))
  pageStack.setReady(page)
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/**
 * There is no `loading`, so `clone` sends with the attempt's own signal, the one that `cancel`
 * aborts. Each call makes a new handle, because `clone` forgets the file once it is saved.
 */
const sample = (id: string | Promise<string>) => ({
  path: handleOf(new File(['voice'], 'me.mp3')),
  kind: 'audio' as const,
  save: async () => id,
})

it('the new one is chosen once the list holds it', async () => {
  expect(await cloning.clone(sample('anna'))).toBe(true)
  await pass(3000)
  expect(choose).not.toHaveBeenCalled()
  listed = ['old', 'anna']
  await pass(3000)
  expect(choose.mock.calls).toEqual([['anna']])
})

it('after ten looks the user is told to come back, and nothing is chosen any more', async () => {
  await cloning.clone(sample('anna'))
  // Ten looks, 3 seconds apart, fit into these 30 seconds. The tenth miss clears what is awaited,
  // so listing 'anna' afterwards changes nothing.
  await pass(30_000)
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '稍后查看' }))
  listed = ['anna']
  await pass(30_000)
  expect(choose).not.toHaveBeenCalled()
})

it('one that was left to itself ends without touching the next', async () => {
  let answer = (_id: string) => {}
  const first = cloning.clone(sample(new Promise((resolve) => (answer = resolve))))
  await pass()
  expect(cloning.stage).toBe('saving')
  cloning.leave()
  expect(await first).toBe(false)

  const second = cloning.clone(sample(new Promise(() => {})))
  await pass()
  listed = ['anna']
  // The first attempt saves while the second is current: its item is still chosen, but its end
  // must not reset the stage that now belongs to the second.
  answer('anna')
  await pass()
  expect(choose.mock.calls).toEqual([['anna']])
  expect(cloning.stage).toBe('saving')
  // The second save never answers, so only leaving lets `second` resolve.
  cloning.leave()
  await second
})

it('a cancelled one saves nothing, and a refused one can be tried again', async () => {
  const save = vi.fn(async () => 'anna')
  // An upload without an answer holds the stage at 'uploading', where `cancel` still works.
  serve(new Promise(() => {}))
  const cancelled = cloning.clone({ ...sample(''), save })
  await pass()
  cloning.cancel()
  expect(await cancelled).toBe(false)
  expect(save).not.toHaveBeenCalled()

  serve(refuse(400, '文件已损坏'))
  expect(await cloning.clone({ ...sample(''), save })).toBe(false)
  expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '文件已损坏' }))
  serve(stored)
  expect(await cloning.clone({ ...sample(''), save })).toBe(true)
})

it('after a lost answer the list is loaded anew, and the user sent there before they try again', async () => {
  // `clone` must not report this as a plain failure: it asks for the list once with an empty id,
  // then replaces the message.
  const lost = () => Promise.reject(new ApiError('网络异常，请检查网络后重试', { isAnswerLost: true }))
  expect(await cloning.clone({ ...sample(''), save: lost })).toBe(false)
  expect(find).toHaveBeenCalled()
  expect(toast).toHaveBeenLastCalledWith(
    expect.objectContaining({ title: expect.stringContaining('请先查看列表') }),
  )
})
