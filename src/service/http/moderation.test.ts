/*
 * Runs the content check against a faked service and looks at which check requests go out, which
 * answers stop a submit and how long a verdict is reused. Some tests call the check directly,
 * others go through `apiClient.post` to see whether the submit follows it. The verdict cache
 * outlives a single test, so the clock is part of the setup.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ShellFailure } from '@/shell/failure'
import { apiClient } from '.'
import { http, sentMethods, sentRequests, serve, success } from './testing'

/**
 * The verdict's code lies inside the `data` of a reply that itself succeeded.
 */
const verdict = (code: number, msg = '') => success({ code, msg })
const sentBodies = () => sentRequests().map((request) => request.data)
const root = location.origin

// Verdicts are remembered for half a minute: each test has its own.
let now = Date.now()
// Each test starts an hour after the one before, so verdicts left in the cache are too old to
// answer. Only `Date` is faked; promises and timers run as usual.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: (now += 3_600_000) })
  serve(verdict(200))
})
afterEach(() => void vi.useRealTimers())

describe('before a submit the service checks', () => {
  // The order of `checks` follows the field lists in the code, not the order in `data`. That is
  // why `images` wins over `image_url` when both hold `/a.png` with different queries: `?x=2` is
  // sent. The long text is trimmed before it is cut, so its leading space takes none of the 2000
  // characters.
  it.each([
    {
      what: 'only the texts when there are any, each once and its first 2000 characters',
      data: { prompt: ` ${'猫'.repeat(3000)}`, text: '海', title: '海 ', images: ['/a.png'] },
      checks: [{ text: '猫'.repeat(2000) }, { text: '海' }],
    },
    {
      what: 'every picture of a list written as text',
      data: { prompt: ' ', images: '["/a.png","https://cdn.cn/b.png"]' },
      checks: [{ image_url: `${root}/a.png` }, { image_url: 'https://cdn.cn/b.png' }],
    },
    {
      what: 'a picture once, whatever follows its address',
      data: { image_url: '/a.png?x=1', images: ['a.png?x=2', ''] },
      checks: [{ image_url: `${root}/a.png?x=2` }],
    },
    {
      what: 'sounds and clips as what they are',
      data: {
        audio_url: '/a.mp3?sign=1',
        video_url: '/b.MP4',
        ref_videos: ['/c?x-oss-process=video/snapshot'],
      },
      checks: [
        { audio_url: `${root}/a.mp3?sign=1` },
        { video_url: `${root}/b.MP4` },
        { video_url: `${root}/c?x-oss-process=video/snapshot` },
      ],
    },
    {
      what: 'no share link, but the file of the same site',
      data: { video_urls: ['https://v.douyin.com/abc/', 'https://v.douyin.com/a.mp4'] },
      checks: [{ video_url: 'https://v.douyin.com/a.mp4' }],
    },
    {
      what: 'a picture whose address only pretends to be a share link',
      data: { image_url: 'https://douyin.com:x@evil.cn/a' },
      checks: [{ image_url: 'https://douyin.com:x@evil.cn/a' }],
    },
    {
      what: 'no media that were checked before',
      data: { images: ['/a.png'], _skip_media_precheck: true },
      checks: [],
    },
  ])('$what', async ({ data, checks }) => {
    await apiClient.preModerationCheck(data, 'Video.Create')
    expect(sentBodies()).toEqual(checks.map((check) => ({ ...check, scene: 'Video.Create' })))
  })

  // An undefined scene stands for a method that is not checked, which leaves the submit as the
  // only request. Otherwise the check goes out first and the submit second.
  it.each([
    { method: 'App.Music.create', scene: 'Music.create' },
    { method: 'CertificatePhoto.changeBackground', scene: 'CertificatePhoto.ChangeBackground' },
    { method: 'Generate/generateVideoPrompt', scene: 'Generate.GenerateVideoPrompt' },
    { method: 'AiDrama.updateInfo', scene: undefined },
  ])('the body of $method as $scene', async ({ method, scene }) => {
    await apiClient.post(method, { prompt: '猫' })
    expect(sentMethods()).toHaveLength(scene ? 2 : 1)
    if (scene) expect(sentBodies()[0]).toEqual({ text: '猫', scene })
  })
})

describe('a submit', () => {
  // Three ways to be refused: by a listed code, by a code given as text at the top of the body,
  // and by wording alone, as code 500 is no refusal in itself.
  it.each([
    {
      when: 'the text is refused',
      answer: verdict(2002, '换一句'),
      refusal: { message: '换一句', code: 2002 },
    },
    {
      when: 'it is refused without a word',
      answer: http(200, { code: '2001' }),
      refusal: { message: '该内容不符合平台规则，请修改提示词后重试', code: 2001 },
    },
    {
      when: 'the check asks for patience',
      answer: verdict(500, '请稍后重试'),
      refusal: { message: '请稍后重试' },
    },
  ])('is stopped when $when, also when it is tried again', async ({ answer, refusal }) => {
    serve(answer)
    for (const _attempt of [1, 2]) {
      const submit = apiClient.post('Video.Create', { prompt: '猫' })
      await expect(submit).rejects.toMatchObject({ ...refusal, __moderationBlocked: true })
    }
    // One check for two attempts: the second is refused from the remembered verdict, and the
    // submit is never sent.
    expect(sentMethods()).toEqual(['Content.CheckText'])
  })

  it.each([
    { when: 'breaks', answer: verdict(500, '服务器错误') },
    { when: 'is answered by a gateway', answer: http(502, '<html>') },
    { when: 'takes too long', answer: new ShellFailure('request', 'timeout') },
  ])('goes on when the check $when', async ({ answer }) => {
    serve((method) => (method === 'Content.CheckText' ? answer : success()))
    // The second round matters for the code 500: its verdict is remembered, and must let the
    // submit through from the cache too. A timeout leaves no verdict, so that check is asked
    // again.
    for (const _attempt of [1, 2]) await apiClient.post('Video.Create', { prompt: '猫' })
    expect(sentMethods().filter((method) => method === 'Video.Create')).toHaveLength(2)
  })

  it('is told about the first refused field', async () => {
    // The service echoes the text as its message, which shows whose refusal was thrown. `prompt`
    // wins because it precedes `title` in the field list.
    serve((_, body) => verdict(2002, (body as { text: string }).text))
    await expect(apiClient.preModerationCheck({ title: '二', prompt: '一' })).rejects.toThrow('一')
  })
})

it('a passed check counts for half a minute', async () => {
  const check = () => apiClient.preModerationCheck({ prompt: '猫', _scene: 'home' })
  await check()
  vi.setSystemTime(Date.now() + 29_000)
  await check()
  expect(sentBodies()).toEqual([{ text: '猫', scene: 'home' }])
  // 29 + 1 seconds make exactly 30, and at that age the verdict no longer counts.
  vi.setSystemTime(Date.now() + 1000)
  await check()
  expect(sentBodies()).toHaveLength(2)
})
