/*
 * Lets a request fail in a given way, hands the error to `showFailure` and compares the toasts
 * shown and the pages opened.
 */
import { beforeEach, expect, it } from 'vitest'
import { storage } from '@/shell/storage'
import { apiClient } from './http'
import { http, openPages, refuse, serve, toast } from './http/testing'
import { showFailure } from './showFailure'
import { useUserStore } from './user'

beforeEach(() => useUserStore().setToken('old-token'))

it.each([
  { when: 'the service has words', reply: refuse(500, '排队已满'), says: ['排队已满'] },
  { when: 'half of the answer is there', reply: http(200, '{"ret":200,"da'), says: ['加载失败'] },
  { when: 'a phone number is missing', reply: refuse(2410, '请先绑定'), opens: ['pages/user/bind-phone'] },
  { when: 'the login ended', reply: refuse(401, '登录已过期'), opens: ['pages/user/login'] },
  {
    when: 'the login ended, but another browser tab has a new one',
    reply: refuse(401, '登录已过期'),
    signsInElsewhere: true,
    says: ['登录已更新，请重试'],
  },
])('shows what to do next when $when', async ({ reply, signsInElsewhere, says = [], opens = [] }) => {
  serve(reply)
  // Stored past `localStore`, as another tab would do it. `hasNewLogin` then finds a login, so the
  // user is asked to try again and no login page opens.
  if (signsInElsewhere) storage.set('KEY_BOT_TOKEN', { data: 'new-token', expiresAt: null })
  await apiClient.post('Asset.List', {}, { silent: true }).catch((error) => showFailure(error, '加载失败'))
  expect(toast.mock.calls.map(([{ title }]) => title)).toEqual(says)
  // The first page is left out, so only those opened on top of it count.
  expect(openPages().slice(1)).toEqual(opens)
})
