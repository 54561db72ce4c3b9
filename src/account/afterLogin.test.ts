/*
 * Lets two stores fail for want of a login, signs in once, and expects both to succeed on their
 * second try.
 */
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/service/http'
import '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { storeAfterLogin } from './afterLogin'

it('two files that were on their way when the login ended are both stored after the next one', async () => {
  const expired = new ApiError('登录已过期', { isLoginExpired: true })
  const stores = ['photo', 'voice'].map((address) =>
    vi.fn(async () => {
      if (!useUserStore().hasLogin()) throw expired
      return address
    }),
  )
  const stored = Promise.all(stores.map((store) => storeAfterLogin(store)))
  // Both must have failed before the token is set, or a first try would succeed and prove nothing.
  await vi.waitFor(() => expect(stores.every((store) => store.mock.calls.length === 1)).toBe(true))
  useUserStore().setToken('me')
  events.emit('loginSuccess')
  expect(await stored).toEqual(['photo', 'voice'])
})
