/*
 * Pins the day groups, the age texts and the initials at a fixed noon.
 */
import { expect, it } from 'vitest'
import { timeOf } from '@/utils/time'
import { groupByDay, initialOf, timeAgo } from './conversationTimes'

const now = timeOf('2027-01-08 12:00:00')
const at = (updatedAt: string) => ({ id: updatedAt, title: '', messages: 0, updatedAt })

// A time after now still counts as today and 刚刚. Six days back is the last day of 7 天内, seven days
// back is 更早, and an empty time ends there too.
it.each([
  ['2027-01-08 00:30:00', '今天', '11小时前'],
  ['2027-01-08 11:59:30', '今天', '刚刚'],
  ['2027-01-09 10:00:00', '今天', '刚刚'],
  ['2027-01-07 23:59:00', '昨天', '12小时前'],
  ['2027-01-02 08:00:00', '7 天内', '1/2'],
  ['2027-01-01 23:00:00', '更早', '1/1'],
  ['', '更早', ''],
])('%s lies under %s, %s', (time, group, ago) => {
  expect(groupByDay([at(time)], now)).toEqual([{ name: group, conversations: [at(time)] }])
  expect(timeAgo(at(time), now)).toBe(ago)
})

it.each([
  ['Hello 世界', 'H'],
  ['（草稿）报告', '草'],
  ['新对话', '对'],
  ['q3', 'Q'],
  ['🐱', '🐱'],
  ['', '对'],
])('the letter of "%s" is %s', (title, letter) => expect(initialOf(title)).toBe(letter))
