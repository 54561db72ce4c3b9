/*
 * Checks when a kept bind token ends: by a new login token, after ten minutes or by a logout, but
 * not when a session without a login is cleared.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useUserStore } from '../user'
import '../http/testing'
import { bindToken } from './bindToken'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  { when: 'anyone has signed in', event: () => useUserStore().setToken('token'), left: '' },
  { when: 'ten minutes have passed', event: () => vi.advanceTimersByTime(600_001), left: '' },
  // The service refuses a request that a page has sent without a login.
  { when: 'a visitor was refused', event: () => useUserStore().clearUserInfo(), left: 'wechat' },
])('"$left" waits for the phone login after $when', ({ event, left }) => {
  bindToken.keep('wechat')
  event()
  expect(bindToken.get()).toBe(left)
})

it('a logout leaves no WeChat for the next user', () => {
  useUserStore().setToken('token')
  // Kept after `setToken`, which itself drops a waiting token, so only the logout can have emptied
  // it.
  bindToken.keep('wechat')
  useUserStore().clearUserInfo()
  expect(bindToken.get()).toBe('')
})
