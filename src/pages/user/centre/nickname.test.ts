/*
 * Checks that `cleanNickname` drops emoji and outer spaces but keeps plain digits.
 */
import { expect, it } from 'vitest'
import { cleanNickname } from './nickname'

it.each([
  ['林小满😀🎉 ', '林小满'],
  [' Anna 林 ', 'Anna 林'],
  ['👨‍👩‍👧1️⃣2', '12'],
  ['☀️', ''],
])('of "%s" the service gets "%s"', (typed, sent) => {
  expect(cleanNickname(typed)).toBe(sent)
})
