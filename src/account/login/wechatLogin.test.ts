/*
 * Plays the WeChat login through useLoginFlow and the real completeLogin, with a WeChat that
 * answers when the test tells it to. That makes it possible to let the wait run out, or to let
 * another login overtake it, before the answer arrives. The served tokens "wechat" and "phone"
 * show afterwards which login has won.
 */
import { reactive } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { http, modal, refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'
import { phone, type WechatIdentity } from '@/shell/phone'
import { completeLogin, requestLogin } from './login'
import { useLoginFlow } from './useLoginFlow'
import { signInWithWechat, tellWechatFailure } from './wechatLogin'

/** A page with both ways to sign in; WeChat answers when the test says so. */
function loginPage() {
  // Keeps the resolver of the promise, so the test chooses the moment of WeChat's answer.
  let answer!: (identity: WechatIdentity) => void
  vi.spyOn(phone, 'signInWithWechat').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const login = reactive(useLoginFlow(completeLogin))
  return {
    login,
    tapWechat: () => login.run((attempt) => signInWithWechat(attempt, ''), tellWechatFailure),
    tapLogin: () => login.run(() => requestLogin('Tenant.Register', {}), tellWechatFailure),
    answer: () => answer({ code: 'wechat' }),
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  serve((method) =>
    method === 'Tenant.WxLogin'
      ? success({ token: 'wechat', user: { id: 1, openid: 'of-wechat' } })
      : success({ token: 'phone', user: { id: 2 } }),
  )
})
afterEach(() => void vi.useRealTimers())

describe('a WeChat that does not answer', () => {
  it('gives the page back after 15 seconds, and may still sign in', async () => {
    const { login, tapWechat, answer } = loginPage()
    const done = tapWechat()
    vi.advanceTimersByTime(14_999)
    expect(login.isBusy).toBe(true)
    // At exactly 15,000 ms the page is released, though the attempt is still the newest and its
    // answer counts.
    vi.advanceTimersByTime(1)
    expect(login.isBusy).toBe(false)
    answer()
    await done
    expect(useUserStore().getToken()).toBe('wechat')
  })

  it('cannot replace the account that has signed in meanwhile, also on another page', async () => {
    const { tapWechat, answer } = loginPage()
    const done = tapWechat()
    vi.advanceTimersByTime(15_000)
    // A second page has its own running state but shares the count of logins, so this login makes
    // the first attempt outdated.
    await loginPage().tapLogin()
    answer()
    await done
    expect(useUserStore().getToken()).toBe('phone')
    expect(useUserStore().USERINFO).not.toHaveProperty('openid')
    // The attempt ends before its request: the late identity is not even sent to the service.
    expect(sentMethods()).not.toContain('Tenant.WxLogin')
  })
})

it('a second tap sends nothing until the first login has ended', async () => {
  const { login, tapLogin } = loginPage()
  serve(refuse(400, '验证码错误'))
  // The first tap marks the flow as running before it awaits, so the second returns at once. The
  // refusal then frees it for the third.
  await Promise.all([tapLogin(), tapLogin()])
  expect(sentMethods()).toEqual(['Tenant.Register'])
  expect(login.isBusy).toBe(false)
  await tapLogin()
  expect(sentMethods()).toHaveLength(2)
})

// Covers refusals, unreadable answers and answers without a token. The service's text follows the
// prefix, except for a login that is not enabled, which has a sentence of its own.
it.each([
  { answer: refuse(400, '账号已停用'), text: '微信登录失败: 账号已停用' },
  { answer: refuse(400, '微信登录未启用'), text: '微信登录未启用，请在后台开启' },
  { answer: success({ ret: 400, msg: '账号已停用' }), text: '微信登录失败: 账号已停用' },
  { answer: success({}), text: '微信登录失败: 登录失败，请重试' },
  { answer: http(502, '<html>'), text: '微信登录失败: 请重试' },
  // This page has nowhere to bind a phone.
  { answer: success({ need_bind: 1, bind_token: 'x' }), text: '微信登录失败: 登录失败，请重试' },
])('$text', async ({ answer, text }) => {
  const page = loginPage()
  serve(answer)
  const done = page.tapWechat()
  page.answer()
  await done
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: text }))
  expect(modal).not.toHaveBeenCalled()
  expect(useUserStore().hasLogin()).toBe(false)
})

// A cancelled login shows no toast, hence undefined. "not configured" matches no listed reason and
// ends at the general text.
it.each([
  { reason: 'cancel', text: undefined },
  { reason: 'not installed', text: '请先安装微信客户端' },
  { reason: 'not configured', text: '微信登录失败，请重试' },
])('a WeChat that says "$reason" is told as $text', ({ reason, text }) => {
  tellWechatFailure(new ShellFailure('signInWithWechat', reason))
  expect(vi.mocked(dialogs.toast).mock.lastCall?.[0].title).toBe(text)
  expect(modal).not.toHaveBeenCalled()
})
