/*
 * Checks on a faked clock that separate callers of `debounce` share one timer.
 */
import { expect, it, vi } from 'vitest'
import { uiKit } from './uiKit'

it('debounces over the whole app: the last caller runs, or the first when at once', () => {
  vi.useFakeTimers()
  const [first, second] = [vi.fn(), vi.fn()]
  uiKit.debounce(first)
  uiKit.debounce(second)
  vi.advanceTimersByTime(500)
  expect([first, second].map((run) => run.mock.calls.length)).toEqual([0, 1])

  uiKit.debounce(first, 500, true)
  vi.advanceTimersByTime(400)
  uiKit.debounce(second, 500, true)
  vi.advanceTimersByTime(400)
  // At 800 ms the timer is still pending, as the call at 400 ms restarted it, so `second` is not
  // the first here either.
  uiKit.debounce(second, 500, true)
  vi.runAllTimers()
  expect([first, second].map((run) => run.mock.calls.length)).toEqual([1, 1])
  vi.useRealTimers()
})
