/*
 * Checks what the user reads after trying to bind a WeChat, and whether the service was asked at
 * all. Each row replaces the phone's WeChat sign-in and, where needed, the service's reply.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import { phone, type WechatIdentity } from '@/shell/phone'
import { bindWechat } from './bindWechat'

const fail = (reason: string) => Promise.reject(new ShellFailure('signInWithWechat', reason))
/**
 * Counts this one method, because the user's details are asked for afterwards as well.
 */
const binds = () => sentMethods().filter((method) => method === 'Tenant.BindWechat').length
beforeEach(() => {
  vi.useFakeTimers()
  useUserStore().setToken('anna')
})

it.each([
  { when: 'all goes well', wechat: async () => ({ code: 'x' }), text: '绑定成功', sent: 1 },
  {
    when: 'the WeChat belongs to another account',
    // An identity without a code is enough to be sent.
    wechat: async () => ({ openid: 'x' }),
    reply: refuse(400, '该微信已绑定其他账号'),
    text: '该微信已被其他账号绑定',
    sent: 1,
  },
  {
    when: 'the service refuses within a success',
    // The request itself succeeds here; the refusal is in the body.
    wechat: async () => ({ code: 'x' }),
    reply: success({ ret: 400, msg: '授权已失效' }),
    text: '授权已失效',
    sent: 1,
  },
  { when: 'WeChat tells nothing', wechat: async () => ({}), text: '获取授权失败，请重试', sent: 0 },
  { when: 'there is no WeChat', wechat: () => fail('not installed'), text: '请先安装微信', sent: 0 },
  {
    when: 'WeChat never answers',
    // Never settles, so `bindWechat` can only finish if the wait is given up.
    wechat: () => new Promise<WechatIdentity>(() => undefined),
    text: '微信授权失败，请确保微信已更新到最新版本',
    sent: 0,
  },
])('the user reads "$text" when $when', async ({ wechat, reply = success(), text, sent }) => {
  vi.spyOn(phone, 'signInWithWechat').mockImplementation(wechat)
  serve((method) => (method === 'Tenant.BindWechat' ? reply : success()))
  const done = bindWechat()
  // Long enough for that wait to end; the other rows need none of it.
  await vi.advanceTimersByTimeAsync(15_000)
  await done
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: text }))
  expect(binds()).toBe(sent)
})
