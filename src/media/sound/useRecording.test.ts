/*
 * Checks that a song and a recording on the same page displace each other through `takeTurn`. The
 * player and the recorder are faked, and both composables run in one component under a provided
 * page.
 */
import { type App, createApp, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { audio } from '@/shell/sound/audio'
import { recorder } from '@/shell/sound/recorder'
import '@/service/http/testing'
import { useRecording } from './useRecording'
import { useSound } from './useSound'

let app: App
let sound: ReturnType<typeof useSound>
let recording: ReturnType<typeof useRecording>
const onDone = vi.fn()

beforeEach(() => {
  vi.spyOn(audio, 'open').mockReturnValue({ play() {}, pause() {}, seek() {}, next() {}, close() {} })
  const file = { path: 'blob:me', name: 'me.wav', type: 'audio/wav', size: 1, duration: 3 }
  // The countdown must be 0: while one is still running, `stop` drops the recording and `onDone`
  // would never run.
  vi.spyOn(recorder, 'start').mockResolvedValue({
    seconds: 3,
    countdown: 0,
    peak: 1,
    stop: async () => file,
    drop() {},
  })
  const Page = {
    setup() {
      sound = useSound()
      recording = useRecording({ format: 'wav', rate: 16_000, onDone })
      return () => null
    },
  }
  app = createApp({
    setup() {
      providePage(pageStack.top!)
      return () => h(Page)
    },
  })
  app.mount(document.createElement('div'))
})
afterEach(() => app.unmount())

it('nothing that the page plays is heard in a recording', async () => {
  sound.play('song', 'song.mp3')
  await recording.start()
  // Starting to record ended the song, which leaves no key.
  expect(sound.state.key).toBe('')

  sound.play('song', 'song.mp3')
  // Playing again calls the `stop` that the recording handed over. It awaits the file before
  // `onDone`, hence the waiting here.
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledOnce())
  expect(recording.state.isOn).toBe(false)
})
