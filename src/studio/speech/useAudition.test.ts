/*
 * Mounts useAudition in a small app and checks which speech the form holds after each step. The
 * answers to speech requests are held back in a list, so a test decides when and in which order
 * they arrive. The player and the measuring of clips are replaced, so no real sound is needed.
 */
import { type App, createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { refuse, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { media } from '@/shell/media'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { audio } from '@/shell/sound/audio'
import type { VoiceItem } from '../voices/voices'
import { emptySpeechForm, outdatedHint, type SpeechForm } from './speech'
import { type Audition, useAudition } from './useAudition'

const anna: VoiceItem = { voice_id: 'anna', voice_name: '安娜' }
const ben: VoiceItem = { voice_id: 'ben', voice_name: '本' }
const recording: VoiceItem = { id: 7, source: 'upload', audio_url: 'https://a.com/intro.mp3' }

let app: App
let form: SpeechForm & { isPhoto: boolean }
let audition: Audition
/** The service's answers, which come when the test says so. */
let answers: ((reply: ShellReply) => void)[]
const speech = (name: string) => success({ data: { audio_url: `https://a.com/${name}.mp3` } })

beforeEach(() => {
  useUserStore().setToken('token')
  answers = []
  // Only the making of a speech waits for the test; other requests are answered at once, so they
  // cannot hold up a step.
  serve((method) =>
    method === 'DigitalHuman.synthesizeCosyVoice'
      ? new Promise((resolve) => answers.push(resolve))
      : success({ code: 200 }),
  )
  // 7.3 seconds are rounded up to 8 started seconds, which is the length the first test expects.
  vi.spyOn(media, 'clipSeconds').mockResolvedValue(7.3)
  const sound = { play: vi.fn(), pause: vi.fn(), seek: vi.fn(), next: vi.fn(), close: vi.fn() }
  vi.spyOn(audio, 'open').mockReturnValue(sound)

  // The form must be reactive, since useAudition settles and measures the speech in watchers on
  // it.
  form = reactive({ ...emptySpeechForm, script: '你好', voice: anna, isPhoto: false })
  const Page = {
    setup() {
      audition = useAudition(form, { outlivesScript: () => form.isPhoto })
      return () => null
    },
  }
  // What a setup provides reaches only the components below it, so the page is provided here and
  // useAudition runs in the child.
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () => h(Page)
    },
  })
  app.mount(document.createElement('div'))
})
// Unmounting ends the watchers, so that a form from one test is no longer followed in the next.
afterEach(() => app.unmount())

const asked = (count: number) => vi.waitFor(() => expect(answers).toHaveLength(count))
const heard = (name: string) => vi.waitFor(() => expect(form.speech?.url).toBe(`https://a.com/${name}.mp3`))
/**
 * Goes through one whole audition. It fits only where a new speech has to be made: with one that
 * is up to date, no request would leave and the wait for it would fail. Closing comes after the
 * speech is in the form, because closing drops one still being made.
 */
async function listen(name: string) {
  const before = answers.length
  audition.open()
  await asked(before + 1)
  answers[before]!(speech(name))
  await heard(name)
  audition.close()
}

it('has its length from the first moment', async () => {
  await listen('hello')
  expect(form.speech).toMatchObject({ seconds: 8, script: '你好', voice: 'anna' })
})

// Opening takes request number 1, closing raises it to 2, and the second opening takes 3. The
// answer to number 1 then no longer matches and is dropped.
it('a late answer to an older request changes nothing', async () => {
  audition.open()
  await asked(1)
  audition.close()
  form.script = '再见'
  audition.open()
  await asked(2)
  answers[1]!(speech('bye'))
  await heard('bye')
  answers[0]!(speech('hello'))
  // Nothing visible marks a dropped answer, so the test gives it 20 ms in which it could have done
  // harm.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(form.speech?.url).toBe('https://a.com/bye.mp3')
})

// Script and voice decide whether a speech may stay; speed does not, so the old one remains until
// a new one is heard. A saved audio brings its own address without any request.
it.each([
  { change: 'another script', by: () => (form.script = '再见'), left: undefined },
  { change: 'another voice', by: () => (form.voice = ben), left: undefined },
  { change: 'a saved audio', by: () => (form.voice = recording), left: 'https://a.com/intro.mp3' },
  { change: 'another speed', by: () => (form.speed = 160), left: 'https://a.com/hello.mp3' },
])('after $change the video speaks $left', async ({ by, left }) => {
  await listen('hello')
  by()
  // The effect that settles the speech runs in Vue's next flush, not at the moment of the change.
  await nextTick()
  expect(form.speech?.url).toBe(left)
})

// The flag is set before listening, so the speech outlives its words and only the hint tells of
// the difference.
it('a photo keeps its speech when the script changes, and the page is told', async () => {
  form.isPhoto = true
  await listen('hello')
  form.script = '再见'
  await nextTick()
  expect(form.speech?.url).toBe('https://a.com/hello.mp3')
  expect(outdatedHint(form)).toBe('文案已修改，点「试听」重新生成')
})

it('the same speech is not made twice, but another speed is heard first', async () => {
  await listen('hello')
  audition.open()
  expect(answers).toHaveLength(1)
  audition.close()
  expect(outdatedHint(form)).toBe('')
  form.speed = 160
  expect(outdatedHint(form)).toBe('语速或音量已修改，点「试听」重新生成')
  await listen('fast')
  // The form holds per cent and the request a factor: 100 is sent as 1 and 160 as 1.6. Requests
  // without a speed drop out of the list.
  const bodies = sentRequests().flatMap(({ data }) => (data as { speed?: number })?.speed ?? [])
  expect(bodies).toEqual([1, 1.6])
})

it('a speech that could not be made anew leaves the one that was heard', async () => {
  await listen('hello')
  form.volume = 100
  audition.open()
  await asked(2)
  // The refusal ends the making before the form is touched, so the earlier speech stays even
  // though its volume is outdated.
  answers[1]!(refuse(500, '服务繁忙'))
  await vi.waitFor(() => expect(toast).toHaveBeenCalled())
  expect(form.speech?.url).toBe('https://a.com/hello.mp3')
})

it('a speech that was made but cannot be played is not said to be missing', async () => {
  audition.open()
  await asked(1)
  answers[0]!(speech('hello'))
  await heard('hello')
  // Calls the failure handler that was handed to the player, as if playback had broken after the
  // speech was already in the form.
  vi.mocked(audio.open).mock.lastCall![1].fail!()
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: '播放失败，请稍后重试' }))
  expect(audition.speech).not.toBeNull()
})

it('a saved audio speaks until a voice is chosen', async () => {
  form.voice = recording
  await nextTick()
  expect(form.speech).toMatchObject({ url: 'https://a.com/intro.mp3' })
  // The speech still carries the key of the recording, which differs from that of the new voice,
  // so it is cleared until somebody listens again.
  form.voice = anna
  await nextTick()
  expect(form.speech).toBeNull()
})
