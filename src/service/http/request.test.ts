/*
 * Drives the API client against the scripted service of ./testing and checks both sides of a call:
 * what the caller gets, as a result or a rejection, and what the user notices, as a toast, a
 * dialog, a login prompt or an opened page. A test tells serve what to answer, calls the real
 * client, then reads the spies and the page stack. The hook that comes with importing ./testing
 * resets this shared state before each test, and the hook here then signs a user in.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { events } from '@/shell/events'
import { ShellFailure } from '@/shell/failure'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { appFlags } from '@/utils/appFlags'
import { apiClient } from '.'
import { useUserStore } from '../user'
import { http, modal, openPages, refuse, sentRequests, serve, success, toast } from './testing'

/**
 * Has to equal the text in saysBanned to the letter: with 2403, other wording is an ordinary
 * refusal unless the payload carries a ban of 1.
 */
const banText = '账号已被封禁，如有疑问请联系客服申诉'
const showLogin = vi.fn()
events.on('showLogin', showLogin)

// Runs after the hook of ./testing, which installs an empty Pinia. Set before that, the token
// would land in a store that is no longer active.
beforeEach(() => {
  showLogin.mockClear()
  useUserStore().setToken('old-token')
})

describe('a reply that succeeds', () => {
  // A payload with its own ret decides status and message. So 402 inside a 200 still resolves,
  // with code 402, while 0 is below 400 and gives code 200 and an empty msg instead of the
  // envelope's. Without such a ret the envelope's msg counts, stripped of its 非法请求 prefix.
  it.each([
    { when: 'plain', data: { id: 7 }, msg: '非法请求： 好', result: { ret: 200, code: 200, msg: '好' } },
    {
      when: 'refused inside',
      data: { ret: 402, msg: '积分不足' },
      result: { ret: 402, code: 402, msg: '积分不足' },
    },
    { when: 'with a status of its own', data: { ret: 0 }, msg: '好', result: { ret: 0, code: 200, msg: '' } },
  ])('resolves when $when', async ({ data, msg, result }) => {
    serve(http(200, { ret: 200, data, msg }))
    expect(await apiClient.get('Video.Query')).toEqual({ ...result, data })
    expect(toast).not.toHaveBeenCalled()
  })
})

describe('a call that fails', () => {
  const html = '<html>\nBad gateway</html>'
  // A feedback field left out of a row means that this feedback must not appear. Both tests below
  // run through the same rows, once aloud and once silent.
  const rows: {
    when: string
    reply: ShellReply | ShellFailure
    toast?: string
    modal?: string
    opens?: string
    asksLogin?: boolean
    error: object
  }[] = [
    {
      when: 'no reply comes',
      reply: new ShellFailure('request', 'timeout'),
      toast: '请求超时，请检查网络后重试',
      error: { message: '请求超时，请检查网络后重试', originalError: { errMsg: 'request:fail timeout' } },
    },
    {
      when: 'the login expired, said with an HTTP error',
      reply: http(401, { ret: 401, msg: 'Invalid TOKEN' }),
      asksLogin: true,
      error: { message: 'LOGIN_EXPIRED', isLoginExpired: true },
    },
    {
      when: 'the service explains its HTTP error',
      reply: http(500, { ret: 500, msg: '数据库忙' }),
      modal: '数据库忙',
      error: {
        message: '请求失败(HTTP 500)',
        statusCode: 500,
        ret: 500,
        data: { ret: 500, msg: '数据库忙' },
      },
    },
    {
      when: 'the service has an HTTP error without words',
      reply: http(500, { ret: 500 }),
      modal: '服务器错误',
      error: { message: '请求失败(HTTP 500)' },
    },
    {
      when: 'a gateway answers with a web page',
      reply: http(502, html),
      modal: '服务器繁忙，请稍后重试',
      error: { message: '请求失败(HTTP 502)', statusCode: 502, data: html },
    },
    {
      when: 'the address is unknown',
      reply: http(404, ''),
      modal: '网络请求失败(HTTP 404)',
      error: { message: '请求失败(HTTP 404)', statusCode: 404 },
    },
    {
      when: 'the login expired',
      reply: refuse(801, '请先登录'),
      asksLogin: true,
      error: { message: 'LOGIN_EXPIRED', isLoginExpired: true },
    },
    {
      when: 'the account is banned',
      reply: refuse(2403, `非法请求: ${banText}`),
      opens: 'pages/user/ban-appeal',
      error: { message: banText, isBanned: true },
    },
    {
      when: 'only the payload tells the ban',
      reply: refuse(400, '无法使用', { ban: '1' }),
      opens: 'pages/user/ban-appeal',
      error: { message: '无法使用', isBanned: true },
    },
    {
      when: 'a phone number is missing',
      reply: refuse(2410, '请先绑定手机号'),
      toast: '请先绑定手机号',
      error: { ret: 2410, needBindPhone: true },
    },
    {
      when: 'the content is refused',
      reply: refuse(400, '这个话题不方便处理'),
      toast: '这个话题不方便处理',
      error: { ret: 400, __moderationBlocked: true },
    },
    {
      when: '401 is not about the login',
      reply: refuse(401, '非法请求：没有权限'),
      toast: '没有权限',
      error: { message: '没有权限', ret: 401, isLoginExpired: undefined },
    },
    {
      when: 'another refusal speaks of the login',
      reply: refuse(403, '登录设备过多'),
      toast: '登录设备过多',
      error: { message: '登录设备过多', ret: 403, isLoginExpired: undefined },
    },
    {
      when: 'the reply is empty',
      reply: http(200, ''),
      toast: '请求失败',
      error: { message: '请求失败', ret: 0 },
    },
  ]

  it.each(rows)('tells the user and the caller when $when', async (row) => {
    // One success has to come first: until networkAvailable is true, an unreachable network shows
    // no toast, and the timeout row would fail when run alone.
    await apiClient.get('Tenant.Info')
    serve(row.reply)
    await expect(apiClient.get('Tenant.Info')).rejects.toMatchObject(row.error)
    // Comparing the whole list of calls also catches a second toast for the same failure.
    expect(toast.mock.calls).toEqual(row.toast ? [[{ title: row.toast, duration: 2500 }]] : [])
    expect(modal.mock.calls).toEqual(
      row.modal ? [[{ title: '失败', content: row.modal, showCancel: false }]] : [],
    )
    expect(openPages()).toEqual(['pages/index/index', ...(row.opens ? [row.opens] : [])])
    expect(showLogin).toHaveBeenCalledTimes(row.asksLogin ? 1 : 0)
    // Expiry signs the user out; in the other rows, the ban included, the token stays.
    expect(useUserStore().hasLogin()).toBe(!row.asksLogin)
  })

  // For a ban, refusal opens the appeal page before it looks at `silent`, so two pages are open
  // even here.
  it.each(rows)(
    'says nothing to the user of a silent call when $when, but still leads to the appeal',
    async (row) => {
      serve(row.reply)
      await expect(apiClient.post('Tenant.Info', {}, { silent: true })).rejects.toMatchObject(row.error)
      for (const feedback of [toast, modal, showLogin]) expect(feedback).not.toHaveBeenCalled()
      expect(openPages()).toHaveLength(row.opens ? 2 : 1)
    },
  )

  // The errMsg of a ShellFailure contains "fail" besides the reason, so /fail/ would match each of
  // these. The narrower patterns must stay ahead of it in unreachableTexts: -1009 meets /1009/
  // first, and "Load failed" falls through to the general text.
  it.each([
    ['abort', '网络已断开，请检查网络连接'],
    ['发生错误 -1009', '似乎已断开与互联网的连接，请检查网络'],
    ['offline', '设备未连接网络，请检查网络设置'],
    ['connection refused', '服务器拒绝连接，请稍后重试'],
    ['Load failed', '网络异常，请检查网络后重试'],
  ])('puts "%s" into words', async (reason, message) => {
    serve(new ShellFailure('request', reason))
    await expect(apiClient.get('Tenant.Info')).rejects.toThrow(message)
  })

  it('leaves a missing network to the home page until something has succeeded', async () => {
    // networkAvailable lives in the module, and earlier tests have set it, so only a fresh copy
    // starts at false. net and dialogs are imported after the reset too, or the spies would sit on
    // objects that the fresh client does not use.
    vi.resetModules()
    const fresh = await import('.')
    const { net } = await import('@/shell/net')
    const { dialogs } = await import('@/shell/dialogs')
    // A plain Error is no ShellFailure, so its reason is empty and only the last pattern, /^$/,
    // matches.
    const request = vi.spyOn(net, 'request').mockRejectedValue(new Error())
    const say = vi.spyOn(dialogs, 'toast')
    await expect(fresh.apiClient.get('Tenant.Info')).rejects.toThrow('网络请求失败，请检查网络连接')
    expect([say.mock.calls.length, fresh.apiClient.isNetworkAvailable()]).toEqual([0, false])

    // Answers a single call; then the rejection above applies again. That later failure shows the
    // one toast and leaves the flag true, since nothing sets it back.
    request.mockResolvedValueOnce(success())
    await fresh.apiClient.get('Tenant.Info')
    await expect(fresh.apiClient.get('Tenant.Info')).rejects.toThrow()
    expect([say.mock.calls.length, fresh.apiClient.isNetworkAvailable()]).toEqual([1, true])
  })

  it('writes no token into the log', async () => {
    serve(http(502, html))
    await expect(apiClient.get('Tenant.Info')).rejects.toThrow()
    const lines = JSON.stringify(vi.mocked(console.error).mock.calls)
    // Shows that a line was logged at all; on an empty log the next check would prove nothing. The
    // address carries the token, which is why logFailure is given the method name alone.
    expect(lines).toContain('Tenant.Info')
    expect(lines).not.toContain('old-token')
  })
})

describe('an expired login', () => {
  const expired = refuse(401, '登录已过期')

  // A late answer may only end the login it was sent with. The client therefore hands expireLogin
  // the token from before sending, and a newer one has to survive.
  it.each([
    { when: 'nothing changed', meanwhile: () => {}, token: null },
    {
      when: 'the user signed in anew',
      meanwhile: () => useUserStore().setToken('new-token'),
      token: 'new-token',
    },
    {
      when: 'another browser tab signed in',
      // Writes to storage and not through the store, as another tab would; the store still has to
      // end up with the new token.
      meanwhile: () => storage.set('KEY_BOT_TOKEN', { data: 'new-token', expiresAt: null }),
      token: 'new-token',
    },
    { when: 'the token lapsed', meanwhile: () => vi.setSystemTime(Date.now() + 61_000), token: null },
  ])('leaves the token $token when $when before the answer came', async ({ meanwhile, token }) => {
    // Only Date is faked: a jump of 61 seconds outlives the token's 60, while promises settle as
    // usual.
    vi.useFakeTimers({ toFake: ['Date'] })
    const user = useUserStore()
    // Requests and uploads each note the sent token in their own code, so both paths are tried.
    for (const call of [() => apiClient.get('Tenant.Info'), () => apiClient.upload('Asset.Upload', {})]) {
      user.setToken('old-token', 60)
      let answer!: (reply: ShellReply) => void
      // Holds the reply back until `answer` is called, which puts meanwhile() between sending and
      // receiving.
      serve(new Promise<ShellReply>((resolve) => (answer = resolve)))
      const reply = call()
      meanwhile()
      answer(expired)
      await expect(reply).rejects.toMatchObject({ isLoginExpired: true })
      expect([user.TOKEN, user.getToken()]).toEqual([token, token])
    }
    vi.useRealTimers()
  })

  it('asks for a login once for ten requests, and again after a login', async () => {
    serve(expired)
    const fail = () => expect(apiClient.get('Tenant.Info')).rejects.toThrow('LOGIN_EXPIRED')
    // All ten calls reject, though they share one prompt.
    await Promise.all(Array.from({ length: 10 }, fail))
    expect(showLogin).toHaveBeenCalledTimes(1)
    apiClient.resetLoginLock()
    await fail()
    expect(showLogin).toHaveBeenCalledTimes(2)
  })

  it('waits with the login while a page is being opened', async () => {
    // Faked before the call, so that the timer behind the postponed prompt is a fake one too. The
    // rejection itself does not wait for the prompt.
    vi.useFakeTimers()
    appFlags.$loginPopupDisabled = true
    serve(expired)
    await expect(apiClient.get('Tenant.Info')).rejects.toThrow()
    vi.advanceTimersByTime(1500)
    expect(showLogin).not.toHaveBeenCalled()
    appFlags.$loginPopupDisabled = false
    vi.advanceTimersByTime(1500)
    expect(showLogin).toHaveBeenCalledTimes(1)
    vi.useRealTimers()
  })
})

it('opens the appeal page of a banned user once, however long something polls', async () => {
  serve(refuse(2403, banText))
  const poll = () => expect(apiClient.get('Video.Query', {}, { silent: true })).rejects.toThrow(banText)
  // The second poll arrives while the page may still be opening; closedUntil is Infinity by then
  // and turns it away.
  await Promise.all([poll(), poll()])
  // A minute ahead, the one-second pause after opening is over, so only the check of the page
  // stack prevents a second copy.
  vi.useFakeTimers({ now: Date.now() + 60_000 })
  await poll()
  expect(openPages()).toEqual(['pages/index/index', 'pages/user/ban-appeal'])

  // With the page closed and the pause over, the next refusal may open it again.
  await pageStack.back()
  await poll()
  expect(openPages()).toHaveLength(2)
  vi.useRealTimers()
})

describe('a request', () => {
  it('names the method, the user and the tenant in its address', () => {
    // 0 and false are real values and stay in the address; an empty string and null are dropped.
    const params = { page: 0, all: false, word: '海 & 猫', type: '', id: null }
    const root = `${location.origin}/?s=App.`
    const session = '&token=old-token&tenant_code=demo'
    expect(apiClient.buildUrl('Works/getVideoList', params)).toBe(
      `${root}Video.History${session}&page=0&all=false&word=%E6%B5%B7%20%26%20%E7%8C%AB`,
    )
    expect(apiClient.buildUrl('App.Video.Query')).toBe(`${root}Video.Query${session}`)
  })

  it('does not let a token of a link change what is asked for', () => {
    // Unencoded, the & would add a second `s` to the query, and getAll would return two methods.
    useUserStore().setToken('x&s=App.Tenant.Delete#')
    expect(new URL(apiClient.buildUrl('Video.Query')).searchParams.getAll('s')).toEqual(['App.Video.Query'])
  })

  // Only methods with login or register in their name get a platform, in any letter case. The
  // caller's own platform wins, and an array is passed on untouched.
  it.each([
    { method: 'Tenant.Login', body: { phone: '1' }, sent: { phone: '1', platform: 'app' } },
    { method: 'User/register', body: { platform: 'h5' }, sent: { platform: 'h5' } },
    { method: 'Tenant.LoginBatch', body: [1], sent: [1] },
    { method: 'Tenant.SendCode', body: { phone: '1' }, sent: { phone: '1' } },
  ])('$method with $body carries $sent', async ({ method, body, sent }) => {
    await apiClient.post(method, body, { header: { 'X-App-Platform': 'other', 'X-Extra': '1' } })
    expect(sentRequests()[0]).toMatchObject({
      method: 'POST',
      data: sent,
      timeout: 300_000,
      header: { 'X-App-Platform': 'creation-client', 'X-Extra': '1' },
    })
    // toMatchObject tolerates extra keys, so this exact comparison is what shows that SendCode
    // gets no platform.
    expect(sentRequests()[0]!.data).toEqual(sent)
  })
})
