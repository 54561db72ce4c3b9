import { describe, expect, it, vi } from 'vitest'
import { formatDateTime, uiKit } from './uiKit'

const moment = new Date(2023, 10, 15, 6, 13, 20).getTime()

describe('a time', () => {
  it.each([
    [moment, '2023-11-15 06:13'],
    [String(moment), '2023-11-15 06:13'],
    ['2023-11-15 06:13:20', '2023-11-15 06:13:20'],
    [0, ''],
    [null, ''],
    [9e15, ''],
  ])('%s reads "%s"', (value, text) => {
    expect(formatDateTime(value)).toBe(text)
  })
  it('as seconds reads as a day', () => {
    expect(uiKit.formatTimestamp(moment / 1000)).toBe('2023/11/15')
  })
})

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
  uiKit.debounce(second, 500, true)
  vi.runAllTimers()
  expect([first, second].map((run) => run.mock.calls.length)).toEqual([1, 1])
  vi.useRealTimers()
})
