/*
 * Runs useLyrics inside a small mounted app with fake timers and a served reply. Each case of the
 * second group starts with a task already running, changes the reply, moves the clock on by
 * ten-second rounds, and then looks at the form, the toasts and the number of questions sent. The
 * first group checks lyricsIn alone.
 */
import { type App, createApp, h, reactive } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { song, type SongForm } from './song'
import { lyricsIn, useLyrics } from './useLyrics'

// The first place with text wins, in the order lyrics, ret_a, ret_b, prompt. A bracket that closes
// on a later line stays, since the dot in the pattern does not match a line break.
it.each([
  { of: { lyrics: '[Verse 1]\n晚风\n[Chorus]\n再见' }, text: '晚风\n\n再见' },
  { of: { lyrics: '', data: { ret_a: { text: '甲' }, ret_b: { text: '乙' } } }, text: '甲' },
  { of: { data: { ret_a: {}, ret_b: { text: '乙' } }, prompt: '丙' }, text: '乙' },
  { of: { prompt: '没有右括号的 [Verse\n丙]' }, text: '没有右括号的 [Verse\n丙]' },
  { of: {}, text: '' },
])('the lyrics of $of read $text', ({ of, text }) => {
  expect(lyricsIn(of)).toBe(text)
})

describe('lyrics from a description', () => {
  let app: App
  let form: SongForm
  let lyrics: ReturnType<typeof useLyrics>
  let answer: ShellReply | ShellFailure | Promise<ShellReply>
  const running = success({ status: 2 })
  const done = success({ ret: 200, data: { status: '3', lyrics: '[Verse]\n晚风' } })
  const told = () => toast.mock.calls.map(([{ title }]) => title)
  // Counts only the questions about the task, not the moderation or the order for lyrics.
  const questions = () => sentMethods().filter((method) => method === 'Music.query').length
  const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

  // Fake timers must be in place before the app mounts, or the polling would run on the real
  // clock.
  beforeEach(async () => {
    vi.useFakeTimers()
    useUserStore().setToken('me')
    answer = running
    serve((method) =>
      method === 'Music.query'
        ? answer
        : success(method === 'Music.generateLyrics' ? { task_id: 7 } : { code: 200 }),
    )
    // A copy, so that a mode or prompt written by one case does not reach the next through the
    // shared song.form.
    form = reactive({ ...song.form, prompt: '夏天的晚风' })
    const Page = { setup: () => ((lyrics = useLyrics(form)), () => null) }
    pageStack.top!.shown = true
    // The page is provided in the parent's setup, which runs before the child's setup calls
    // useLyrics.
    app = createApp({ setup: () => (providePage(pageStack.top!), () => h(Page)) })
    app.mount(document.createElement('div'))
    lyrics.start()
    // Lets the login gate, moderation and generateLyrics finish, so that task 7 is being polled
    // when the case begins.
    await wait(1)
  })
  afterEach(() => {
    app.unmount()
    vi.useRealTimers()
  })

  // Neither failure ends the login, so look keeps the run and asks again in the next round without
  // a toast.
  it('become a song of the user’s own, although an answer was lost and one refused', async () => {
    answer = new ShellFailure('request', 'timeout')
    await wait(10)
    answer = refuse(500, '系统繁忙')
    await wait(10)
    answer = done
    await wait(10)
    expect(form).toMatchObject({ mode: 'custom', promptReady: true, prompt: '晚风' })
    expect([lyrics.isRunning.value, told()]).toEqual([false, []])
  })

  // Round one asks nothing, rounds two to seven ask, and the eighth finds its count above 6 + 1
  // and gives up. 200 seconds leave time for that and would show any further question.
  it('are given up after six questions', async () => {
    await wait(200)
    expect([questions(), told(), form.prompt]).toEqual([6, ['歌词生成超时'], '夏天的晚风'])
  })

  // In the second case "[Verse]" is only a mark; nothing remains once it is removed, so take
  // refuses it.
  it.each([
    { as: { state: 'failed' }, says: '歌词生成失败' },
    { as: { status: 3, lyrics: '[Verse]' }, says: '歌词内容为空' },
  ])('leave the description alone when they end as $as', async ({ as, says }) => {
    answer = success(as)
    await wait(10)
    expect([told(), form.prompt, form.mode]).toEqual([[says], '夏天的晚风', 'inspiration'])
  })

  // The question is still open when cancel clears the run. Its late answer then belongs to no
  // current run and is dropped.
  it('that come after the user has cancelled them change nothing', async () => {
    let release = (_reply: ShellReply) => {}
    answer = new Promise<ShellReply>((resolve) => (release = resolve))
    await wait(10)
    lyrics.cancel()
    release(done)
    await wait(60)
    expect([questions(), told(), form.prompt]).toEqual([1, ['已取消生成'], '夏天的晚风'])
  })
})
