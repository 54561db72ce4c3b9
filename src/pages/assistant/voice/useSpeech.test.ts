import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openStream, type StreamOptions } from '@/service/sse'
import { dialogs } from '@/shell/dialogs'
import { keptFiles } from '@/shell/keptFiles'
import { audio, type SoundEvents } from '@/shell/sound/audio'
import { speaker } from '@/shell/sound/speaker'
import { localStore } from '@/utils/localStore'
import { textKey, useSpeech } from './useSpeech'

vi.mock('@/service/sse', () => ({ openStream: vi.fn() }))

const { speakText, stopSpeech, playingKey, synthesizingKey } = useSpeech()
const reply = '海边的猫在看日出'
const key = textKey(reply)

let stream: StreamOptions
let player: SoundEvents
const aborted = vi.fn()
const sound = { play() {}, pause: vi.fn(), seek() {}, next: vi.fn(), close() {} }
const voice = { play: vi.fn(), finish: vi.fn(), close: vi.fn() }
let endVoice: () => void
const files = new Map<string, Blob>()
const raw = btoa('\u0001\u0000\u0002\u0000')

beforeEach(() => {
  setActivePinia(createPinia())
  localStore.clearMemoryCache()
  localStorage.clear()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(dialogs, 'toast').mockReturnValue()
  vi.spyOn(audio, 'open').mockImplementation((_, events) => {
    player = events
    return sound
  })
  vi.spyOn(speaker, 'unlock').mockReturnValue()
  vi.spyOn(speaker, 'isOpen').mockReturnValue(true)
  vi.spyOn(speaker, 'open').mockImplementation((_, onEnd) => {
    endVoice = onEnd
    return voice
  })
  vi.spyOn(keptFiles, 'write').mockImplementation(async (content) => {
    const name = `file-${files.size}`
    files.set(name, content)
    return name
  })
  vi.spyOn(keptFiles, 'read').mockImplementation(async (name) => files.get(name))
  vi.mocked(openStream).mockImplementation((options) => {
    stream = options
    return { abort: aborted }
  })
})
afterEach(() => {
  stopSpeech()
  vi.clearAllMocks()
})
const arrive = (...events: object[]) => events.forEach((event) => stream.onEvent!(event as never))
const asked = () => vi.mocked(openStream).mock.calls.length
const settled = () => new Promise((resolve) => setTimeout(resolve))

it.each([
  ['abc', '3_3772q3'],
  ['', ''],
])('the key of "%s" is "%s"', (text, name) => expect(textKey(text)).toBe(name))

describe('sentence files', () => {
  const read = async () => {
    void speakText(reply)
    await settled()
    arrive(
      { type: 'tts_start', mode: 'mp3', total: 2 },
      { type: 'tts_audio', index: 0, url: 'https://a/0.mp3' },
      { type: 'tts_audio', index: 1, url: 'https://a/1.mp3' },
    )
    await settled()
  }

  it('are heard again without a second charge', async () => {
    await read()
    expect(playingKey.value).toBe(key)
    stream.onDone!()
    player.end!()
    await settled()
    player.end!()
    expect(playingKey.value).toBe('')
    await speakText(reply)
    await settled()
    expect(sound.next.mock.calls.flat()).toEqual([0, 1, 0].map((index) => `https://a/${index}.mp3`))
    expect(asked()).toBe(1)
  })

  it('fall silent at a tap, also in their last words when the stream has ended', async () => {
    await read()
    stream.onDone!()
    await speakText(reply)
    expect(playingKey.value).toBe('')
    expect(sound.pause).toHaveBeenCalled()
    expect(asked()).toBe(1)
  })

  it('are asked for again when their addresses have lapsed', async () => {
    await read()
    stream.onDone!()
    stopSpeech()
    await speakText(reply)
    await settled()
    for (let count = 0; count < 4; count++) {
      player.fail!()
      await settled()
    }
    expect([playingKey.value, synthesizingKey.value]).toEqual(['', key])
    expect(asked()).toBe(2)
  })
})

it('raw speech sounds as it comes, and is kept for the next time with its rate', async () => {
  void speakText(reply)
  await settled()
  arrive({ type: 'tts_start', mode: 'pcm', sample_rate: 16_000 }, { type: 'tts_pcm', data: raw })
  expect(playingKey.value).toBe(key)
  stream.onDone!()
  endVoice()
  await settled()
  await speakText(reply)
  expect(vi.mocked(speaker.open).mock.calls.map(([rate]) => rate)).toEqual([16_000, 16_000])
  expect([...voice.play.mock.lastCall![0]]).toEqual([1, 2])
  expect(asked()).toBe(1)
})

it('files that take over from raw speech wait for its end', async () => {
  void speakText(reply)
  await settled()
  arrive(
    { type: 'tts_pcm', data: raw },
    { type: 'tts_switch' },
    { type: 'tts_audio', index: 0, url: 'https://a/0.mp3' },
    { type: 'tts_skip', index: 1 },
  )
  await settled()
  expect(sound.next).not.toHaveBeenCalled()
  endVoice()
  await settled()
  expect(sound.next).toHaveBeenCalledWith('https://a/0.mp3')
})

it('a reading that the service refuses says why', async () => {
  const end = speakText(reply)
  await settled()
  arrive({ type: 'error', code: 402, message: '积分不足' })
  expect(await end).toEqual({ ok: false, url: '' })
  expect(dialogs.toast).toHaveBeenCalledWith(expect.objectContaining({ title: '积分不足' }))
  expect(synthesizingKey.value).toBe('')
})

it.each([
  { by: 'a tap', options: {}, told: 1 },
  { by: 'itself', options: { silent: true }, told: 0 },
])('a reading that began by $by tells of its failure $told times', async ({ options, told }) => {
  const end = speakText(reply, options)
  await settled()
  arrive({ type: 'tts_error', index: 0, message: '语音服务繁忙' })
  expect(await end).toEqual({ ok: false, url: '' })
  expect(dialogs.toast).toHaveBeenCalledTimes(told)
  expect(synthesizingKey.value).toBe('')
})
