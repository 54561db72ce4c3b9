/*
 * Checks the arithmetic of the cooling period against a fixed `now`, and the wording of what a
 * user would lose.
 */
import { expect, it } from 'vitest'
import { timeOf } from '@/utils/time'
import { coolingPeriod, moneyIn } from './deletion'

const now = timeOf('2026-12-10 12:00:00')

// Started days count as left: after two days and an hour, 4 days 23 hours remain, rounded up to 5.
// That makes 2 of 7 over, or 29 percent.
it.each([
  { applied: '2026-12-10 12:00:00', when: 'just now', daysOver: 0, daysLeft: 7, percent: 0 },
  { applied: '2026-12-08 11:00:00', when: 'two days and an hour ago', daysOver: 2, daysLeft: 5, percent: 29 },
  { applied: 1796698800, when: 'as long ago, told as a number', daysOver: 2, daysLeft: 5, percent: 29 },
  { applied: '2026-12-01 10:24:00', when: 'more than a week ago', daysOver: 7, daysLeft: 0, percent: 100 },
])('a deletion applied for $when has $daysLeft days left', ({ applied, daysOver, daysLeft, percent }) => {
  expect(coolingPeriod(applied, now)).toEqual({ daysOver, daysLeft, percent })
})

// An amount of zero, or none at all, drops out together with its separator.
it.each([
  { balance: '558', points: 1316.5, money: '¥558.00 未提现佣金、1316.5 积分' },
  { balance: '0.00', points: 3, money: '3 积分' },
  { balance: 0.5, points: 0, money: '¥0.50 未提现佣金' },
  { points: 0, money: '' },
])('with "$money" the user gives up just that', ({ money, ...user }) => {
  expect(moneyIn({ level: 0, productions: 0, ...user })).toBe(money)
})
