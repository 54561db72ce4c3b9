/*
 * Runs the Apple login through a real login flow, with only the phone and the service faked, and
 * checks what the service receives and what the user reads. A success must reach `finish`; a
 * failure must pass through `tellAppleFailure` to a dialog, a toast or silence.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { modal, refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { ShellFailure } from '@/shell/failure'
import { type AppleIdentity, phone } from '@/shell/phone'
import { signInWithApple, tellAppleFailure } from './appleLogin'
import { useLoginFlow } from './useLoginFlow'

const finish = vi.fn()
const identity = vi.spyOn(phone, 'signInWithApple')
const signIn = () => useLoginFlow(finish).run(signInWithApple, tellAppleFailure)

beforeEach(() => {
  // An optional member of `phone`, so it is assigned here and deleted afterwards.
  phone.signInServices = async () => ['weixin', 'apple']
  serve(success({ token: 'signed in' }))
})
afterEach(() => delete phone.signInServices)

// A record goes out as JSON, plain text as it is, and a missing user as an empty text.
it.each([
  { user: { name: '安娜' }, sent: '{"name":"安娜"}' },
  { user: 'anna', sent: 'anna' },
  { user: undefined, sent: '' },
])('the service hears of the user $user', async ({ user, sent }) => {
  identity.mockResolvedValue({ identityToken: 'apple', user })
  await signIn()
  expect(finish).toHaveBeenCalledOnce()
  expect(sentRequests()[0]!.data).toMatchObject({ identity_token: 'apple', user: sent, code: '' })
})

/**
 * Returns a function, so that the rejection arises only when the code under test calls it and can
 * catch it.
 */
const rejected = (reason: string, code?: number) => () =>
  Promise.reject(new ShellFailure('signInWithApple', reason, code))

// A row without `dialog` or `text` expects that none was shown; after a cancellation, that is
// both.
it.each([
  { when: 'the user changes their mind', answer: rejected('cancel', 1001) },
  { when: 'Apple refuses', answer: rejected('unknown', 1000), dialog: '苹果登录失败', says: '错误码：1000' },
  {
    when: 'Apple gives no token',
    answer: async () => ({ identityToken: '', openid: 'me' }),
    dialog: '登录凭证为空',
  },
  {
    when: 'the phone has no Apple',
    services: async () => ['weixin'],
    dialog: '苹果登录错误',
    says: '["weixin"]',
  },
  {
    when: 'the phone cannot tell',
    services: rejected('broken'),
    dialog: '登录服务初始化失败',
    says: 'broken',
  },
  { when: 'the service refuses', reply: refuse(400, '账号已停用'), text: '账号已停用' },
])(
  'when $when, the user reads "$dialog$text"',
  async ({ answer, services, reply, dialog, says = '', text }) => {
    // Rows that don't fail at Apple itself get a token, so that the login can go on to the
    // service.
    identity.mockImplementation(
      (answer as () => Promise<AppleIdentity>) ?? (async () => ({ identityToken: 'x' })),
    )
    if (services) phone.signInServices = services as () => Promise<string[]>
    if (reply) serve(reply)
    await signIn()
    expect(finish).not.toHaveBeenCalled()
    expect(modal.mock.lastCall?.[0].title).toBe(dialog)
    if (dialog) expect(modal.mock.lastCall![0].content).toContain(says)
    expect(toast.mock.lastCall?.[0].title).toBe(text)
  },
)
