/*
 * Checks when a login page closes by itself and which pages remain. `openLoginPage` stacks a login
 * on a studio and mounts a small form that calls `useLanding`; the tests then move through the
 * real page stack and compare the open pages. Fake timers let them act before the delayed closing
 * is due.
 */
import { createApp, defineComponent, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openPages } from '@/service/http/testing'
import { leaveLogin, openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { storage } from '@/shell/storage'
import { useLanding } from './useLanding'

const [home, studio, login, agreement] = [
  'pages/index/index',
  'pages/user/bind-phone',
  'pages/user/login',
  'pages/user/ban-appeal',
]

/** A login page above a studio. */
async function openLoginPage() {
  await pageStack.open(studio)
  await pageStack.open(login)
  const page = pageStack.top!
  let landing!: ReturnType<typeof useLanding>
  const form = defineComponent(() => {
    landing = useLanding()
    return () => null
  })
  // The page is provided one component above the form, because Vue's inject looks at ancestors and
  // not at what a component provides itself.
  const host = defineComponent(() => {
    providePage(page)
    return () => h(form)
  })
  createApp(host).mount(document.createElement('div'))
  pageStack.setReady(page)
  return landing
}
const signIn = async () => (await openLoginPage()).leaveSoon()

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('closes the login, and the user centre learns of it', async () => {
  await signIn()
  // `leaveSoon` has only started its timer. The flag is written when the login page unloads.
  expect(storage.get('justReturnedFromLogin')).toBeUndefined()
  await vi.runAllTimersAsync()
  expect(openPages()).toEqual([home, studio])
  expect(storage.get('justReturnedFromLogin')).toBe('1')
})

it('closes every login that typed addresses have opened', async () => {
  await openLoginPage()
  await pageStack.open(login)
  leaveLogin()
  expect(openPages()).toEqual([home, studio])
})

it('comes to the front where it lies beneath the page that asks for it', async () => {
  await openLoginPage()
  await pageStack.open(agreement)
  openLogin()
  expect(openPages()).toEqual([home, studio, agreement, login])
})

it('closes no other page when the user was faster', async () => {
  await signIn()
  // Going back beats the 500 ms. When the timer fires, another page is on top, and `leave` does
  // nothing.
  await pageStack.back()
  await vi.runAllTimersAsync()
  expect(openPages()).toEqual([home, studio])
})

it('waits for a user who reads the agreement', async () => {
  await signIn()
  await pageStack.open(agreement)
  // The timer finds the agreement on top and closes nothing, but `isLeaving` stays true. Showing
  // the login again then closes it.
  await vi.runAllTimersAsync()
  expect(openPages()).toEqual([home, studio, login, agreement])
  await pageStack.back()
  expect(openPages()).toEqual([home, studio])
})

it('closes too when the user has signed in another way, on a page above', async () => {
  await openLoginPage()
  await pageStack.open(agreement)
  // Coming back without a new token must leave the login open, so the closing further down is due
  // to the token and not to the return.
  await pageStack.back()
  expect(openPages()).toEqual([home, studio, login])
  await pageStack.open(agreement)
  // This differs from the token that `useLanding` noted when it was set up, which is how it
  // notices a login made elsewhere.
  useUserStore().setToken('token')
  await pageStack.back()
  expect(openPages()).toEqual([home, studio])
})
