/*
 * Counts how often `showAccountChange` asks for the user's record, and which points show
 * afterwards, when answers are lost or the login has ended.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ShellFailure } from '@/shell/failure'
import { refuse, sentMethods, serve, success } from './http/testing'
import { showAccountChange } from './showAccountChange'
import { useUserStore } from './user'

const lost = new ShellFailure('request', 'timeout')
const account = success({ user: { id: 1, points: 1400 }, tenant: null })

beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().setToken('me')
  useUserStore().setUserInfo({ id: 1, points: 0 })
})
afterEach(() => vi.useRealTimers())

it.each([
  { when: 'two answers are lost', answers: [lost, lost, account], points: 1400, asked: 3 },
  { when: 'the service cannot be reached', answers: [lost], points: 0, asked: 4 },
  { when: 'the login has ended', answers: [refuse(401, '登录已过期')], points: 0, asked: 1 },
])('new points are asked for until they are there: $when', async ({ answers, points, asked }) => {
  let count = 0
  // The last answer repeats when the list runs out, so one lost answer stands for all four tries.
  serve((method) => (method === 'Tenant.Info' ? answers[Math.min(count++, answers.length - 1)]! : success()))
  // Not awaited yet: its pauses of 1, 4 and 15 seconds end only when the fake timers run.
  const shown = showAccountChange()
  await vi.runAllTimersAsync()
  await shown
  expect(sentMethods().filter((method) => method === 'Tenant.Info')).toHaveLength(asked)
  expect(useUserStore().USERINFO?.points ?? 0).toBe(points)
})
