/*
 * Drives useSingleWork with fake timers, so that seconds of work and the pause after it pass at
 * once. Several visits to one tool share its note, and the tests check that they agree on what
 * runs and when the tool is free again.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import '@/service/http/testing'
import { useSingleWork } from './singleWork'

/**
 * The scope gives the composable's watchers an owner without a component. It is not stopped
 * between tests, so earlier visits go on watching.
 */
const visits = effectScope()
const visit = () => visits.run(() => useSingleWork('tool'))!
const work = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 5000)))

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

it('goes on for all visits, and ends a moment after its result has come', async () => {
  const first = visit()
  void first.run('雪山', work)
  const second = visit()
  expect(second.about.value).toBe('雪山')
  for (const { run } of [first, second]) void run('海边', work)
  // The work ends at 5000 ms; 100 ms later its note is gone, but `isBusy` still holds, so the taps
  // below start nothing.
  await vi.advanceTimersByTimeAsync(5100)
  // The second half of a double tap.
  for (const { run } of [first, second]) void run('海边', work)
  expect([first.about.value, second.about.value]).toEqual([undefined, undefined])
  expect(work).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(500)
  void second.run('海边', work)
  expect(first.about.value).toBe('海边')
  await vi.advanceTimersByTimeAsync(6000)
  expect(work).toHaveBeenCalledTimes(2)
})

it('is free again when it has failed', async () => {
  const { run, isBusy } = visit()
  await expect(run('雪山', () => Promise.reject(new Error('超时')))).rejects.toThrow('超时')
  await vi.advanceTimersByTimeAsync(500)
  expect(isBusy.value).toBe(false)
})

it('does not wait for a run of the app that has ended', async () => {
  void visit().run('雪山', () => new Promise(() => undefined))
  // The import below evaluates the modules anew, as a fresh start does. The work above never
  // settles, so its own end cannot free the tool.
  vi.resetModules()
  const { useSingleWork } = await import('./singleWork')
  const { isBusy } = visits.run(() => useSingleWork('tool'))!
  await vi.advanceTimersByTimeAsync(500)
  expect(isBusy.value).toBe(false)
})
