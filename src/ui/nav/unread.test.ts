/*
 * Checks when the store of unread counts asks the service, and what becomes of an answer that is
 * late, partial or refused. The cached counts, the signed-in user and the faked replies are set up
 * first, because the store reads its cache once, when it is created.
 */
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { refuse, sentMethods, serve, success } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import type { ShellReply } from '@/shell/net'
import { storage } from '@/shell/storage'
import { useUnreadStore } from './unread'

it.each([
  { total: 5, age: 19_000, asks: 0 },
  { total: 5, age: 21_000, asks: 1 },
  { total: 0, age: 7000, asks: 0 },
  { total: 0, age: 9000, asks: 1 },
])('a count of $total that is $age ms old is asked for $asks times', async ({ total, age, asks }) => {
  useUserStore().setToken('token')
  // The ages lie one second on either side of the lifetime: 20 s for a count above zero, 8 s for
  // zero.
  storage.set('UNREAD_BADGE_CACHE', { total, at: Date.now() - age, ttl: total ? 20_000 : 8000 })
  serve(success({ total: 150 }))
  const unread = useUnreadStore()
  expect(unread.total).toBe(total)
  // The first call marks the store as loading before it waits, so the second one sends nothing.
  await Promise.all([unread.refresh(), unread.refresh()])
  expect(sentMethods().filter((method) => method === 'Tenant.messageUnreadTotal')).toHaveLength(asks)
  expect(unread.total).toBe(asks ? 150 : total)
})

it('another user does not see the count of the one before, however late it comes', async () => {
  const user = useUserStore()
  user.setToken('token')
  let reply!: (answer: ShellReply) => void
  serve(new Promise<ShellReply>((resolve) => (reply = resolve)))
  const unread = useUnreadStore()
  const loading = unread.load()
  user.clearUserInfo()
  // The watcher on the token runs only now. It raises the run number, so the reply below belongs
  // to an outdated run and is dropped.
  await nextTick()
  reply(success({ total: 9 }))
  await loading
  expect(unread.total).toBe(0)
  expect(storage.get('UNREAD_BADGE_CACHE')).toBeUndefined()
})

it('a complaint that was read lowers the counts on every page; without an answer they stay', async () => {
  useUserStore().setToken('token')
  const unread = useUnreadStore()
  serve(success({ data: { feedback: '3', ban: 1, total: 4 } }))
  await unread.load()
  expect(unread).toMatchObject({ feedback: 3, ban: 1, total: 4 })

  serve(success({ feedback: 0, ban: 1, total: 1 }))
  events.emit('complaint:read', { id: 7 })
  // The event hands back no promise, so the test waits for the counts themselves.
  await vi.waitFor(() => expect(unread).toMatchObject({ feedback: 0, ban: 1, total: 1 }))

  serve(refuse(500, '服务器错误'))
  await unread.load()
  expect(unread.total).toBe(1)
})
