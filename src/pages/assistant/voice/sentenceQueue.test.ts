/*
 * Drives the queue on fake timers; heard collects each address played, then 'end'. The tests call
 * next in place of a player that has finished a file.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type SentenceQueue, startQueue } from './sentenceQueue'

let queue: SentenceQueue
let heard: string[]

beforeEach(() => {
  vi.useFakeTimers()
  heard = []
  queue = startQueue({ play: (url) => heard.push(url), onEnd: () => heard.push('end') })
})
afterEach(() => vi.useRealTimers())

it('plays what comes in disorder in its order, and passes over what has no sound', () => {
  queue.add(1, 'b')
  queue.add(0, 'a')
  queue.add(2, '')
  queue.add(3, 'd')
  queue.finish()
  for (let count = 0; count < 3; count++) queue.next()
  expect(heard).toEqual(['a', 'b', 'd', 'end'])
})

it('waits three seconds with the first sentence for the second', () => {
  queue.add(0, 'a')
  vi.advanceTimersByTime(2900)
  expect(heard).toEqual([])
  // The wait is 3000 ms: 2900 was too early, 3100 is past it.
  vi.advanceTimersByTime(200)
  expect(heard).toEqual(['a'])
})

it('goes on without a sentence that never comes', () => {
  queue.add(0, 'a')
  queue.add(2, 'c')
  vi.advanceTimersByTime(3000)
  queue.next()
  // Sentence 1 is given up after 2500 ms of silence, well within these 8000.
  vi.advanceTimersByTime(8000)
  expect(heard).toEqual(['a', 'c'])
  queue.next()
  queue.finish()
  expect(heard.at(-1)).toBe('end')
})

it('tries a file that fails once more', () => {
  queue.add(0, 'a')
  queue.add(1, 'b')
  queue.next(true)
  // A sentence gets one retry, so the second failure moves on to b.
  queue.next(true)
  expect(heard).toEqual(['a', 'a', 'b'])
})
