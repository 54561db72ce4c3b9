/*
 * Checks how divider times are worded against a fixed now, and which rounds get one.
 */
import { expect, it } from 'vitest'
import { timeOf } from '@/utils/time'
import { newRound } from '../chat/round'
import { dividers, formatDividerTime } from './times'

const now = timeOf('2027-01-02 14:00:00')

it.each([
  ['2027-01-02T09:05:00', '09:05'],
  ['2027-01-01T09:05:00', '昨天 09:05'],
  ['2026-03-03T09:05:00', '2026年3月3日 09:05'],
])('%s reads %s', (time, shown) => expect(formatDividerTime(timeOf(time), now)).toBe(shown))

it('a time stands after each pause, and above a conversation that is not from now', () => {
  // 10:29 is 29 minutes after 10:00 and gets none, the empty time is skipped, and 11:00 is 31
  // minutes after 10:29.
  const times = ['2027-01-02 10:00:00', '2027-01-02 10:29:00', '', '2027-01-02 11:00:00']
  const rounds = times.map((askedAt) => newRound('问', [], { askedAt }))
  expect([...dividers(rounds, now).values()]).toEqual(['10:00', '11:00'])
  // Ten minutes before now is too recent for a divider.
  expect(dividers([newRound('问', [], { askedAt: '2027-01-02 13:50:00' })], now).size).toBe(0)
})
