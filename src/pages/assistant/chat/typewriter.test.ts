/*
 * Drives the typewriter by hand, with a made-up clock and frames that are drawn only when `frame`
 * is called. So the number of characters in view can be told exactly for each moment. `write`
 * starts on an empty round and then lets the whole reply arrive at once.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { newRound } from './round'
import { startTypewriter } from './typewriter'

let draw: FrameRequestCallback | undefined
let now = 1000
const isReduced = vi.fn(() => false)
beforeEach(() => {
  vi.stubGlobal('matchMedia', () => ({ matches: isReduced() }))
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => ((draw = callback), 1))
  vi.stubGlobal('cancelAnimationFrame', () => (draw = undefined))
})
/** Lets the screen draw its next frame so many milliseconds after the last one. */
function frame(after: number) {
  const callback = draw
  // Cleared before the call, because the callback may ask for the next frame, and that request
  // must remain.
  draw = undefined
  callback?.((now += after))
}

function write(reply: string) {
  const round = newRound('')
  const onTyped = vi.fn()
  const typewriter = startTypewriter(round, onTyped)
  round.reply = reply
  typewriter.type()
  return { round, typewriter, onTyped }
}

it('the first character stands in the next frame, the others follow at their pace', () => {
  const { round, typewriter, onTyped } = write('海边的猫')
  // Counted from the first frame, these are 0, 16, 32, 48, 64 and 264 ms: the second character is
  // due by 48.
  const seen = [16, 16, 16, 16, 16, 200].map((after) => (frame(after), round.shown))
  expect(seen).toEqual([1, 1, 1, 2, 2, 4])
  expect(onTyped).toHaveBeenCalledTimes(1)

  // After a pause, what arrives stands there at once, too.
  now += 5000
  round.reply += '和狗'
  typewriter.type()
  frame(16)
  expect(round.shown).toBe(5)
})

it('a long text comes faster, and no character is split', () => {
  // Each emoji takes two places in the string, so an odd number in `shown` would cut one in half.
  const { round } = write('😀'.repeat(150))
  frame(16)
  expect(round.shown).toBe(2)
  frame(30)
  expect(round.shown).toBe(6)
})

it('what is left comes within a second once all has arrived', () => {
  const { round, typewriter } = write('海'.repeat(400))
  frame(16)
  typewriter.hurry()
  // 18 frames of 50 ms, 900 ms in all.
  for (let time = 0; time < 900; time += 50) frame(50)
  expect(round.shown).toBe(400)
})

it.each([
  { when: 'the user wants less movement', prepare: () => isReduced.mockReturnValueOnce(true) },
  {
    when: 'nobody sees the page',
    prepare: () => vi.spyOn(document, 'visibilityState', 'get').mockReturnValueOnce('hidden'),
  },
])('all is there at once when $when', ({ prepare }) => {
  // Prepared first, as the changed value holds for a single query. No frame is drawn afterwards,
  // so the text cannot have waited for one.
  prepare()
  const { round, onTyped } = write('海边的猫')
  expect(round.shown).toBe(4)
  expect(onTyped).toHaveBeenCalled()
})
