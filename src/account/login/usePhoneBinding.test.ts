/*
 * Runs usePhoneBinding against served answers and checks what the user reads, what is sent and
 * which token the session keeps. A case sets the reply, fills in a fresh binding and calls bind,
 * which returns before its request has ended; the outcome is therefore awaited with waitFor. The
 * cases share the user store, signed in with the token "old" before each of them.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import { http, modal, refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import { usePhoneBinding } from './usePhoneBinding'

const finish = vi.fn()
const told = () => toast.mock.lastCall?.[0].title
/**
 * Binding also refreshes the user info, so only the requests to BindMobile are counted.
 */
const sent = () => sentRequests().filter(({ url }) => url.includes('BindMobile'))

function bindingOf(phone = '13800138000') {
  const binding = effectScope().run(() => reactive(usePhoneBinding(finish)))!
  // Assigning through the reactive object writes into the refs, as typing into the fields would.
  return Object.assign(binding, { phone, code: '246810' })
}
/** The service knows the user with this phone, and answers the binding like that. */
const answer = (reply: ReturnType<typeof http> | ShellFailure, phone = '') =>
  serve((method) => (method === 'Tenant.BindMobile' ? reply : success({ user: { id: 1, phone } })))

beforeEach(() => {
  useUserStore().setToken('old')
  useUserStore().setUserInfo({ id: 1 })
})

// The last row is an error status whose body still says ret 200: it has to count as bound, and
// without a token in it the old one stays.
it.each([
  { reply: success({ success: true, token: 'new', msg: '已绑定' }), token: 'new', text: '已绑定' },
  { reply: success(), token: 'old', text: '' },
  { reply: http(502, { ret: 200, data: {} }), token: 'old', text: '' },
])('$reply.data binds the number for the login "$token"', async ({ reply, token, text }) => {
  answer(reply, '13800138000')
  bindingOf().bind()
  await vi.waitFor(() => expect(finish).toHaveBeenCalledExactlyOnceWith(text))
  expect(useUserStore().getToken()).toBe(token)
  expect(useUserStore().USERINFO?.phone).toBe('13800138000')
})

it.each([
  { reply: refuse(400, '非法请求：验证码错误'), text: '验证码错误' },
  { reply: success({ ret: 400, msg: '验证码错误' }), text: '验证码错误' },
  { reply: new ShellFailure('request', 'timeout'), text: '请求超时，请检查网络后重试' },
])('a binding that fails says "$text" and can be tried again', async ({ reply, text }) => {
  answer(reply)
  const binding = bindingOf()
  binding.bind()
  // The first call has set isBusy before it waits for anything, so this one sends nothing.
  binding.bind()
  await vi.waitFor(() => expect(told()).toBe(text))
  expect(finish).not.toHaveBeenCalled()
  expect(sent()).toHaveLength(1)
  await vi.waitFor(() => expect(binding.isBusy).toBe(false))
})

it('a number that was bound while the answer got lost counts as bound', async () => {
  // The request times out, yet the refreshed user info already carries the wanted number.
  answer(new ShellFailure('request', 'timeout'), '13800138000')
  bindingOf().bind()
  await vi.waitFor(() => expect(finish).toHaveBeenCalledOnce())
})

describe('a number that another account holds', () => {
  it.each([
    { confirm: true, bodies: [undefined, 1] },
    { confirm: false, bodies: [undefined] },
  ])('is taken over only when the user agrees: $confirm', async ({ confirm, bodies }) => {
    modal.mockResolvedValueOnce({ confirm, text: '' })
    serve((method, body) =>
      method === 'Tenant.BindMobile' && !(body as { force?: 1 }).force
        ? success({ occupied: true, msg: '已被占用' })
        : success({ token: 'of somebody else' }),
    )
    const binding = bindingOf()
    binding.bind()
    await vi.waitFor(() =>
      expect(modal).toHaveBeenCalledWith(
        expect.objectContaining({ content: expect.stringMatching(/^已被占用\n/) }),
      ),
    )
    await vi.waitFor(() => expect(finish).toHaveBeenCalledTimes(confirm ? 1 : 0))
    // The first request goes without force; only a yes adds a second one with force 1.
    expect(sent().map(({ data }) => (data as { force?: 1 }).force)).toEqual(bodies)
    // The forced answer carries a token too, which must not replace the session.
    expect(useUserStore().getToken()).toBe('old')
  })
})
