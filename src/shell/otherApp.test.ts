/*
 * Plays a trip to another app on fake timers, to see whether the answer, the return or the timeout
 * settles `unlessBack`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { unlessBack } from './otherApp'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  { when: 'another app answers after a minute', away: 60, answers: true, end: 'answer' },
  { when: 'its user comes back without an answer', away: 60, end: 'otherApp:fail cancel' },
  { when: 'no other app opens', away: 0, end: 'otherApp:fail timeout' },
])('ends with "$end" when $when', async ({ away, answers, end }) => {
  const state = vi.spyOn(document, 'visibilityState', 'get')
  const turn = (value: DocumentVisibilityState) => {
    state.mockReturnValue(value)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  let answer!: (text: string) => void
  const asked = new Promise<string>((resolve) => (answer = resolve))
  const heard = unlessBack(asked).catch(({ errMsg }) => errMsg)
  if (away) {
    turn('hidden')
    // A minute outlasts the 15 seconds given for another app to open, so leaving must have stopped
    // that timer.
    await vi.advanceTimersByTimeAsync(away * 1000)
    if (answers) answer('answer')
    turn('visible')
  }
  // After a return the default pause of 3000 ms must pass; without a trip, the whole 15 seconds.
  await vi.advanceTimersByTimeAsync(away ? 3000 : 15_000)
  expect(await heard).toBe(end)
})
