/*
 * Checks by a table of cases that a wanted part of a clip is brought within the clip and to three
 * seconds at most.
 */
import { expect, it } from 'vitest'
import { clipWindow } from './clipWindow'

// In ten seconds the last start is 10 - 3 = 7, so a wanted 8 moves back to 7. Where only the end
// does not fit, as in 4 to 12, the start stays and the end becomes 4 + 3 = 7.
it.each([
  { when: 'nothing is chosen', length: 20, wanted: {}, window: [0, 3] },
  { when: 'only the start is chosen', length: 20, wanted: { start: 4, end: '' }, window: [4, 7] },
  { when: 'a part of a second is chosen', length: 20, wanted: { start: 4.5, end: 5 }, window: [4.5, 5] },
  { when: 'it would be longer', length: 20, wanted: { start: 4, end: 12 }, window: [4, 7] },
  { when: 'the start is near the end', length: 10, wanted: { start: 8, end: 9 }, window: [7, 10] },
  { when: 'the end is before the start', length: 20, wanted: { start: 5, end: 1 }, window: [5, 8] },
  { when: 'the start is negative', length: 20, wanted: { start: -1, end: 2 }, window: [0, 2] },
  { when: 'the clip has two seconds', length: 2, wanted: {}, window: [0, 2] },
  { when: 'the start lies behind a short clip', length: 2, wanted: { start: 5, end: 6 }, window: [0, 2] },
] as const)('goes from $window.0 to $window.1 when $when', ({ length, wanted, window: [start, end] }) => {
  expect(clipWindow(length, wanted)).toEqual({ start, end })
})
