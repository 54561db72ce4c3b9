/*
 * Checks when `offersLogin` opens the login and when the visitor stays. Each row fills the
 * storage, and one also sets a token; then both the returned value and the open pages must agree.
 */
import { expect, it } from 'vitest'
import { openPages } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { storage } from '@/shell/storage'
import { offersLogin } from './offersLogin'

/**
 * A time in milliseconds, in the past for a negative count. A login 31 seconds ago is just outside
 * the 30 that count as recent, one 20 seconds ago is inside.
 */
const seconds = (count: number) => Date.now() + count * 1000

it.each([
  { when: 'nobody is signed in', stored: {}, opens: true },
  { when: 'the last offer is over', stored: { loginRedirectUntil: seconds(-1) }, opens: true },
  { when: 'the login was long ago', stored: { _lastLoginTime: seconds(-31) }, opens: true },
  { when: 'they have just declined it', stored: { justReturnedFromLogin: '1' }, opens: false },
  { when: 'it was offered minutes ago', stored: { loginRedirectUntil: seconds(60) }, opens: false },
  { when: 'they have just signed in', stored: { _lastLoginTime: seconds(-20) }, opens: false },
  { when: 'they are signed in', stored: {}, token: 'anna', opens: false },
])('opens the login: $opens, when $when', ({ stored, token, opens }) => {
  for (const [key, value] of Object.entries(stored)) storage.set(key, value)
  if (token) useUserStore().setToken(token)
  expect(offersLogin()).toBe(opens)
  expect(openPages().includes('pages/user/login')).toBe(opens)
})

it('leaves a visitor alone for 5 minutes, whatever they do meanwhile', () => {
  expect(offersLogin()).toBe(true)
  // The first visit of the loop uses this flag up. The later ones are held back by the stored
  // pause alone.
  storage.set('justReturnedFromLogin', '1')
  for (let visit = 0; visit < 3; visit++) expect(offersLogin()).toBe(false)
})
