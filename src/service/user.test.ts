import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { ShellReply } from '@/shell/net'
import { events } from '@/shell/events'
import { storage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { http, modal, refuse, sentMethods, serve, success } from './http/testing'
import { useUserStore } from './user'

const account = success({
  user: { id: 1, nickname: '小海', avatar: '/me.png', points: '12.5' },
  tenant: null,
})
const timesSent = (method: string) => sentMethods().filter((sent) => sent === method).length

beforeEach(() => useUserStore().setToken('token'))

describe('the record of the user', () => {
  it('is completed by what the service knows and kept for the next start', async () => {
    const user = useUserStore()
    user.setUserInfo({ id: 1, openid: 'wx', nickname: '旧名' })
    serve(account)
    await user.getUserInfo()
    const record = {
      id: 1,
      openid: 'wx',
      nickname: '小海',
      avatar: `${location.origin}/me.png`,
      points: 12.5,
      productions: 0,
      level: 0,
      tenant_code: '',
      tenant_name: '',
    }
    expect(user.USERINFO).toEqual(record)
    // Makes the next read come from what was stored rather than from memory, as after a new start.
    localStore.clearMemoryCache()
    expect(localStore.get('USERINFO')).toEqual(record)
  })

  it('is read at most once in 3 seconds, but at once for a new login', async () => {
    // Only the clock is faked, so promises and timers of the request still run by themselves.
    vi.useFakeTimers({ toFake: ['Date'] })
    const user = useUserStore()
    // The waits add up to 0, 2999 and 3000 ms after the first request. The store skips a read
    // while less than 3000 ms have passed, so the third call is the first to ask again.
    for (const [wait, count] of [
      [0, 1],
      [2999, 1],
      [1, 2],
    ] as const) {
      vi.setSystemTime(Date.now() + wait)
      await user.getUserInfo()
      expect(timesSent('Tenant.Info')).toBe(count)
    }
    // No time passes here. The token differs from the one of the last refresh, and that alone lets
    // the request through.
    user.setToken('other')
    await user.getUserInfo()
    expect(timesSent('Tenant.Info')).toBe(3)
    vi.useRealTimers()
  })

  it('covers no page when it cannot be read, but leads to the login when that has ended', async () => {
    const showLogin = vi.fn()
    const stopListening = events.on('showLogin', showLogin)
    serve(http(502, '<html>'))
    await expect(useUserStore().getUserInfo()).rejects.toThrow()
    expect(modal).not.toHaveBeenCalled()
    expect(showLogin).not.toHaveBeenCalled()
    serve(refuse(401, '登录已过期，请重新登录'))
    // hasChanged gets past the 3 seconds that the failed read before has started, and it also
    // keeps an ended login from opening the popup.
    await expect(useUserStore().getUserInfo({ hasChanged: true })).rejects.toThrow()
    expect(showLogin).not.toHaveBeenCalled()
    // A failed read counts for the 3 seconds, too. With the same token the next call would return
    // without asking, and so would not reject.
    useUserStore().setToken('other')
    await expect(useUserStore().getUserInfo()).rejects.toThrow()
    expect(showLogin).toHaveBeenCalledTimes(1)
    stopListening()
  })

  it('shows a change at once, whatever an older answer still says', async () => {
    const user = useUserStore()
    const answers: ((reply: ShellReply) => void)[] = []
    // Storing a record also refreshes the email login status, so other methods get a plain success
    // and only Tenant.Info is held back.
    serve((method) =>
      method === 'Tenant.Info' ? new Promise<ShellReply>((resolve) => answers.push(resolve)) : success(),
    )
    const older = user.getUserInfo()
    // Without hasChanged this call would fall within the 3 seconds and send nothing, leaving no
    // answers[1].
    const newer = user.getUserInfo({ hasChanged: true })
    answers[1]!(success({ user: { id: 1, phone: '13800138000' } }))
    await newer
    answers[0]!(success({ user: { id: 1, phone: '' } }))
    await older
    expect(user.USERINFO?.phone).toBe('13800138000')
  })
})

it('a change is read at once, and no older answer undoes it', async () => {
  const user = useUserStore()
  user.setUserInfo({ id: 1 })
  const answers: ((reply: ShellReply) => void)[] = []
  serve((method) =>
    method === 'Tenant.Info' ? new Promise<ShellReply>((resolve) => answers.push(resolve)) : success(),
  )
  const done = [user.getUserInfo(), user.getUserInfo({ hasChanged: true })]
  // Both requests must have arrived before they can be answered by their index.
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!(success({ user: { id: 1, phone: '13800138000' } }))
  answers[0]!(success({ user: { id: 1, phone: '' } }))
  await Promise.all(done)
  expect(user.USERINFO?.phone).toBe('13800138000')
})

// A text that is no number counts as 0, but an empty one as not told, so the record keeps its 100
// points. Productions that are missing stay at 5.
it.each([
  { payload: { balance: '8.25', productions: '3' }, told: 8.25, points: 8.25, productions: 3 },
  { payload: { balance: 'much' }, told: 0, points: 0, productions: 5 },
  { payload: { balance: '', productions: 3 }, told: undefined, points: 100, productions: 3 },
  { payload: { ret: 500, balance: 7 }, told: undefined, points: 100, productions: 5 },
])('the balance $payload leaves $points points', async ({ payload, told, points, productions }) => {
  const user = useUserStore()
  user.setUserInfo({ id: 1, points: 100, productions: 5 })
  serve(success(payload))
  // The items are evaluated in order, so user.points is read after the balance has arrived.
  expect([await user.getUserBalance(), user.points]).toEqual([told, told])
  expect(user.USERINFO).toMatchObject({ points, productions })
})

it('points are those of this login, and of its newest answer', async () => {
  const user = useUserStore()
  const answers: ((reply: ShellReply) => void)[] = []
  serve(() => new Promise<ShellReply>((resolve) => answers.push(resolve)))
  const asked = [user.getUserBalance(), user.getUserBalance()]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!(success({ balance: 20 }))
  answers[0]!(success({ balance: 30 }))
  // Each caller gets the number of its own reply, but the store keeps 20: question 1 is older than
  // question 2, which has already told the points.
  expect(await Promise.all(asked)).toEqual([30, 20])
  expect(user.points).toBe(20)
  // Points are tied to the token they were told to, so they vanish without a new request.
  user.setToken('other')
  expect(user.points).toBeUndefined()
})

describe.each(['getUserInfo', 'getUserBalance'] as const)('a late answer of %s', (action) => {
  it.each([
    { when: 'the user signed out', leave: () => useUserStore().clearUserInfo(), left: null },
    {
      when: 'someone else signed in',
      leave() {
        useUserStore().setToken('other')
        useUserStore().setUserInfo({ id: 2, points: 7 })
      },
      left: { id: 2, points: 7, productions: 0, level: 0 },
    },
    {
      when: 'someone else signed in in another browser tab',
      leave() {
        // Writes past the store and its session, as another tab would. The store can notice it
        // only by following the storage before it takes the answer. The record is adopted as it
        // stands, hence no points or level in what is left.
        storage.set('KEY_BOT_TOKEN', { data: 'other', expiresAt: null })
        storage.set('KEY_BOT_USERINFO', { data: { id: 2 }, expiresAt: null })
      },
      left: { id: 2 },
    },
  ])('is dropped when $when', async ({ leave, left }) => {
    const user = useUserStore()
    user.setUserInfo({ id: 1 })
    let answer!: (reply: ShellReply) => void
    serve(new Promise<ShellReply>((resolve) => (answer = resolve)))
    // The request starts under the first login and remembers its token. Leaving before the answer
    // makes the two differ.
    const done = user[action]()
    leave()
    // One reply carries both a user and a balance, so it suits either action.
    answer(success({ user: { id: 1, points: 100 }, balance: 100 }))
    await done
    expect(user.USERINFO).toEqual(left)
    expect(localStore.get('USERINFO')).toEqual(left)
  })
})

it.each([
  { level: '4', name: '终身会员', isLifetime: true },
  { level: 1, name: '月卡会员', isLifetime: false },
  { level: 7, name: '普通用户', isLifetime: false },
])('level $level is $name', ({ level, name, isLifetime }) => {
  const user = useUserStore()
  // The level may come as text. It is stored as a number, which the strict comparison with 4 in
  // isLifetimeMember needs. Level 7 has no entry and falls back to the first one.
  user.setUserInfo({ level: level as number })
  expect(user.getMemberInfo().name).toBe(name)
  expect(user.isLifetimeMember()).toBe(isLifetime)
})
