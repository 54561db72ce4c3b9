/*
 * Pins down which calls wait for a phone number and what an upload makes of the service's reply.
 * The tests set the user through the store, fake the answers with `serve` where they matter, and
 * then read back the sent methods, the toasts and the open pages. The first group also depends on
 * the stored e-mail login flag and on the clock, because a tenant with e-mail login asks for no
 * phone.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { storage } from '@/shell/storage'
import { apiClient } from '.'
import { useUserStore } from '../user'
import { http, openPages, refuse, sentMethods, serve, success, toast } from './testing'

const bindPage = 'pages/user/bind-phone'

beforeEach(() => useUserStore().setToken('token'))

describe('a user without phone and e-mail', () => {
  const gated = { message: 'NEED_BIND_PHONE' }

  // The user has an id only, so neither contact lets it through. The mocks are cleared after the
  // flag has been stored; cleared earlier, requests recorded meanwhile would count in the tests
  // below.
  beforeEach(async () => {
    useUserStore().setUserInfo({ id: 1 })
    await vi.waitFor(() => expect(storage.get('EMAIL_LOGIN_ENABLED')).toBeDefined())
    vi.clearAllMocks()
  })

  it.each(['Video.Create', 'App.Video.Create', 'VideoEdit/createTask', 'aiassistant.SPEAK'])(
    'is led to the binding page by %s, and nothing is sent',
    async (method) => {
      // Both calls start before either is awaited, and one is silent. Both must fail, yet the
      // binding page may be opened only once.
      const calls = [apiClient.post(method), apiClient.get(method, {}, { silent: true })]
      for (const call of calls) await expect(call).rejects.toMatchObject(gated)
      expect(openPages()).toEqual(['pages/index/index', bindPage])
      expect(sentMethods()).toEqual([])
    },
  )

  // `video.create` passes although `Video.Create` is held up: for this name the letter case
  // counts.
  it.each(['Video.History', 'Generate/parseShortVideo', 'video.create'])('may call %s', async (method) => {
    await apiClient.get(method)
    expect(sentMethods()).toHaveLength(1)
  })

  it('needs no phone for 10 minutes after the tenant said that it offers e-mail login', async () => {
    vi.useFakeTimers({ toFake: ['Date'] })
    serve(success({ enabled: true }))
    await apiClient.refreshEmailLoginStatus()
    expect(apiClient.needBindPhone()).toBe(false)

    // The faked clock stands still between the calls, so this is exactly 600,000 ms after the
    // answer: the limit itself is already too late.
    vi.setSystemTime(Date.now() + 600_000)
    expect(apiClient.needBindPhone()).toBe(true)
    vi.useRealTimers()
  })
})

it.each([
  { who: 'a user with a phone', signIn: () => useUserStore().setUserInfo({ phone: '13800000000' }) },
  { who: 'a user with an e-mail address', signIn: () => useUserStore().setUserInfo({ email: 'a@b.cn' }) },
  { who: 'a visitor', signIn: () => useUserStore().clearUserInfo() },
])('$who is not held up', async ({ signIn }) => {
  signIn()
  await apiClient.post('Video.Create')
  expect(sentMethods()).toContain('Video.Create')
})

describe('an upload', () => {
  // The body decides, not the HTTP status: a 500 whose JSON says `ret` 200 succeeds, even with a
  // byte order mark in front. The old name `Upload/upload` must end up at the address of
  // `Asset.Upload`.
  it('sends the file with its fields and tells the progress', async () => {
    const { net } = await import('@/shell/net')
    const file = new File(['x'], 'cat.png')
    const onProgress = vi.fn()
    serve(http(500, '\uFEFF{"ret":200,"data":{"file_url":"/cat.png"}}'))
    const result = await apiClient.upload('Upload/upload', { file, formData: { is_hide: 1 }, onProgress })
    expect(result).toEqual({ ret: 200, code: 200, data: { file_url: '/cat.png' }, msg: '' })
    expect(vi.mocked(net.upload).mock.calls[0]![0]).toMatchObject({
      url: apiClient.buildUrl('Asset.Upload'),
      files: [{ name: 'file', file }],
      formData: { is_hide: 1 },
      timeout: 300_000,
      onProgress,
    })
  })

  // `says` and `opens` list what a call without the silent options shows. A message that ends at
  // its colon counts as no reason and gives way to the default text, without a toast.
  it.each([
    {
      when: 'the content is refused',
      reply: refuse(400, '图片违规'),
      error: { message: '图片违规', ret: 400, __moderationBlocked: true },
      says: ['图片违规'],
    },
    {
      when: 'a phone number is missing',
      reply: refuse(400, '请先绑定', { need_bind_phone: true }),
      error: { message: '请先绑定', ret: 2410, needBindPhone: true },
      opens: [bindPage],
    },
    {
      when: 'the service gives no reason',
      reply: refuse(500, '非法请求：'),
      error: { message: '上传失败', ret: 500 },
    },
    {
      when: 'a gateway answers',
      reply: http(413, '<html>\ntoo large'),
      error: { message: expect.stringMatching(/^JSON解析失败[^]*HTTP 413 <html>\\ntoo large/) },
    },
  ])('rejects when $when', async ({ reply, error, says = [], opens = [] }) => {
    serve(reply)
    const quiet = { silentBindPhoneError: true, silentModerationError: true }
    await expect(apiClient.upload('Asset.Upload', quiet)).rejects.toMatchObject(error)
    // The first open page is the start page, so `slice(1)` leaves what the call itself opened.
    expect([toast.mock.calls, openPages().slice(1)]).toEqual([[], []])

    await expect(apiClient.upload('Asset.Upload', {})).rejects.toMatchObject(error)
    expect(toast.mock.calls).toEqual(says.map((title) => [{ title, duration: 3000 }]))
    expect(openPages().slice(1)).toEqual(opens)
  })
})
