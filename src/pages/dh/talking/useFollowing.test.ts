/*
 * Checks how long and how often useFollowing asks after a job, with a faked clock so that minutes
 * pass at once. A small app provides the page, whose show and hide events start and pause the
 * asking, and the requests sent in a span of time are counted.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp, defineComponent, h } from 'vue'
import { sentMethods, serve, success } from '@/service/http/testing'
import type { Task } from '@/service/tasks'
import { pageStack, runHooks } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { useFollowing } from './useFollowing'

const minute = 60_000
let follow: (task: Task) => void
let app: App

beforeEach(() => {
  // Must come before the mount, so that the polling and the age of a job both run on the faked
  // clock.
  vi.useFakeTimers()
  const Studio = defineComponent(() => {
    follow = useFollowing('DigitalHuman.queryProNiwaaiStatus')
    return () => null
  })
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () => h(Studio)
    },
  })
  app.mount(document.createElement('div'))
  runHooks(pageStack.top!, 'show')
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

/** How often the service was asked in this time. */
async function asked(ms: number) {
  // Counts the difference, as requests from earlier steps stay in the record.
  const before = sentMethods().length
  await vi.advanceTimersByTimeAsync(ms)
  return sentMethods().length - before
}
const says = (data: object) => serve(success({ data }))

it('a job is followed until its subtitles are done, while the page is in view', async () => {
  says({ status: 'processing' })
  follow({ id: 'a', answer: {} })
  // The same id again and an empty one are ignored; otherwise the count below would be higher.
  follow({ id: 'a', answer: {} })
  follow({ id: '', answer: {} })
  // The first time was at once.
  expect(await asked(25_000)).toBe(2)
  // The video is done but its subtitles are not, so the job still counts as running: one more
  // request falls into these ten seconds.
  says({ status: 'success', subtitle_status: 'asr' })
  expect(await asked(10_000)).toBe(1)

  runHooks(pageStack.top!, 'hide')
  expect(await asked(minute)).toBe(0)
  runHooks(pageStack.top!, 'show')
  says({ status: 'success', subtitle_status: 'success' })
  // After the final answer the job is dropped and the polling stops, well before the minute is
  // over.
  expect(await asked(minute)).toBeLessThanOrEqual(2)
  expect(await asked(minute)).toBe(0)
})

it('nobody asks for ever', async () => {
  says({ status: 'processing' })
  follow({ id: 'a', answer: {} })
  // A job is given up once it is 30 minutes old, even though the service still calls it running.
  await asked(30 * minute)
  expect(await asked(10 * minute)).toBe(0)
})
