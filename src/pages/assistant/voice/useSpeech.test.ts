/*
 * Plays both the service and the sound player against useSpeech. openStream, the audio player and
 * the raw-sound speaker are mocked, and their callbacks are caught in variables: a test sends
 * events with arrive, ends or fails a file through player, and ends raw sound through endVoice.
 * The speech modules and their storage do run, which lets the tests count requests after a stop, a
 * failure or a reload.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ApiError } from '@/service/http'
import { openStream, type StreamOptions } from '@/service/sse'
import { dialogs } from '@/shell/dialogs'
import { audio, type SoundEvents } from '@/shell/sound/audio'
import { speaker } from '@/shell/sound/speaker'
import { localStore } from '@/utils/localStore'
import { textKey, useSpeech } from './useSpeech'

vi.mock('@/service/sse', () => ({ openStream: vi.fn() }))

/**
 * One instance serves all tests here, so its state carries over from one to the next unless it is
 * stopped.
 */
const { speakText, stopSpeech, playingKey, synthesizingKey } = useSpeech()
let count = 0
let reply: string
let key: string

let stream: StreamOptions
let player: SoundEvents
const sound = { play() {}, pause: vi.fn(), seek() {}, next: vi.fn(), close() {} }
const voice = { play: vi.fn(), finish: vi.fn(), close: vi.fn() }
let endVoice: () => void
const files = new Map<string, Blob>()
const shelf = {
  put: async (name: string, content: Response) => void files.set(name, await content.blob()),
  match: async (name: string) => files.has(name) && new Response(files.get(name)),
  delete: async (name: string) => files.delete(name),
}
vi.stubGlobal('caches', { open: async () => shelf })
/**
 * Two 16-bit samples, low byte first: 1 and 2. The next constant holds a single 3.
 */
const raw = btoa('\u0001\u0000\u0002\u0000')
const more = btoa('\u0003\u0000')

beforeEach(() => {
  setActivePinia(createPinia())
  // A new text for each test gives a new key, as speech.ts remembers speeches in a module map that
  // outlives a test.
  reply = `海边的猫在看日出${++count}`
  key = textKey(reply)
  localStore.clearMemoryCache()
  localStorage.clear()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(dialogs, 'toast').mockReturnValue()
  vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: false, text: '' })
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
  vi.mocked(openStream).mockImplementation((options) => {
    stream = options
    return { abort: vi.fn() }
  })
})
afterEach(() => {
  // Comes before the mocks are cleared, so that calls made by stopping are not counted in the next
  // test.
  stopSpeech()
  vi.clearAllMocks()
})
const arrive = (...events: object[]) => events.forEach((event) => stream.onEvent!(event as never))
const asked = () => vi.mocked(openStream).mock.calls.length
/**
 * Lets promise chains that are under way run on. It needs real timers.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))
const told = () => vi.mocked(dialogs.toast).mock.calls.map(([{ title }]) => title)
const heard = () => voice.play.mock.calls.map(([samples]) => [...samples])
const done = { type: 'tts_done' }

it.each([
  ['abc', '3_3772q3'],
  ['', ''],
])('the key of "%s" is "%s"', (text, name) => expect(textKey(text)).toBe(name))

describe('sentence files', () => {
  const read = async () => {
    await speakText(reply)
    arrive(
      { type: 'tts_start', mode: 'mp3', total: 2 },
      { type: 'tts_audio', index: 0, url: 'https://a/0.mp3' },
      { type: 'tts_audio', index: 1, url: 'https://a/1.mp3' },
    )
    await settled()
  }
  const end = () => {
    arrive(done)
    stream.onDone!()
  }

  it('are heard again without a second charge', async () => {
    await read()
    expect(playingKey.value).toBe(key)
    end()
    player.end!()
    await settled()
    player.end!()
    expect(playingKey.value).toBe('')
    // The finished speech is replayed from what was kept: address 0 comes a second time and no
    // request is added.
    await speakText(reply)
    await settled()
    expect(sound.next.mock.calls.flat()).toEqual([0, 1, 0].map((index) => `https://a/${index}.mp3`))
    expect(asked()).toBe(1)
  })

  it('fall silent at a tap, also in their last words when the stream has ended', async () => {
    await read()
    end()
    await speakText(reply)
    expect(playingKey.value).toBe('')
    expect(sound.pause).toHaveBeenCalled()
    expect(asked()).toBe(1)
  })

  it('are asked for again when their addresses have lapsed', async () => {
    await read()
    end()
    stopSpeech()
    await speakText(reply)
    await settled()
    // Two files with one retry each make four failures, after which nothing was heard and the
    // speech is ordered anew.
    for (let count = 0; count < 4; count++) {
      player.fail!()
      await settled()
    }
    expect([playingKey.value, synthesizingKey.value]).toEqual(['', key])
    expect(asked()).toBe(2)
  })
})

// The cases follow isGapless with a total of 3. Raw sound without files counts for every place,
// and a silent sentence changes nothing. With a file at 2, places 0 and 1 are taken as raw sound.
// Files at 0 and 2 leave place 1 open, and a sentence that failed rules out a whole speech by
// itself.
it.each([
  { of: 'raw sound', events: [{ type: 'tts_pcm', data: raw }], isWhole: true },
  {
    of: 'raw sound with a silent sentence',
    events: [
      { type: 'tts_pcm', data: raw },
      { type: 'tts_skip', index: 1 },
    ],
    isWhole: true,
  },
  {
    of: 'raw sound, and files from then on',
    events: [
      { type: 'tts_pcm', data: raw },
      { type: 'tts_audio', index: 2, url: 'https://a/2.mp3' },
    ],
    isWhole: true,
  },
  {
    of: 'files without the second',
    events: [0, 2].map((index) => ({ type: 'tts_audio', index, url: `https://a/${index}.mp3` })),
    isWhole: false,
  },
  {
    of: 'raw sound with a sentence that failed',
    events: [
      { type: 'tts_pcm', data: raw },
      { type: 'tts_error', index: 1 },
    ],
    isWhole: false,
  },
])('a speech of $of is whole: $isWhole', async ({ events, isWhole }) => {
  await speakText(reply)
  arrive({ type: 'tts_start', total: 3 }, ...events, { type: 'tts_done', total: 3 })
  stream.onDone!()
  stopSpeech()
  await speakText(reply)
  // A speech that is not whole stays marked as lost, so the tap asks first; the modal is answered
  // with no, and the count of requests stays at 1.
  expect(dialogs.modal).toHaveBeenCalledTimes(isWhole ? 0 : 1)
  expect(asked()).toBe(1)
})

it('raw speech sounds as it comes, with its rate', async () => {
  await speakText(reply)
  arrive({ type: 'tts_start', mode: 'pcm', sample_rate: 16_000 }, { type: 'tts_pcm', data: raw })
  expect(playingKey.value).toBe(key)
  arrive(done)
  stream.onDone!()
  expect(voice.finish).toHaveBeenCalled()
  endVoice()
  expect(playingKey.value).toBe('')
  // The rate from tts_start replaces the default of 24000.
  expect(speaker.open).toHaveBeenCalledWith(16_000, expect.anything())
  expect(heard()).toEqual([[1, 2]])
})

describe('speech that was paid for', () => {
  it('arrives to its end after a stop, and is heard at the next tap with what is still to come', async () => {
    await speakText(reply)
    arrive({ type: 'tts_pcm', data: raw })
    // This second tap only stops the listening; the stream goes on, and the part that comes next
    // is kept unheard.
    await speakText(reply)
    expect(playingKey.value).toBe('')
    arrive({ type: 'tts_pcm', data: more })
    expect(heard()).toEqual([[1, 2]])
    await speakText(reply)
    arrive({ type: 'tts_pcm', data: raw }, done)
    // After the part heard at first come the two kept ones, played by the third tap, then the one
    // that has just arrived.
    expect(heard()).toEqual([[1, 2], [1, 2], [3], [1, 2]])
    expect(asked()).toBe(1)
  })

  it.each([
    { answer: false, times: 1 },
    { answer: true, times: 2 },
  ])('is kept as far as it has come, and made again only on purpose ($answer)', async ({ answer, times }) => {
    await speakText(reply)
    arrive({ type: 'tts_pcm', data: raw })
    stream.onError!(new TypeError('Failed to fetch'))
    expect(told()).toEqual(['语音没有全部收到，积分可能已扣除'])
    expect(playingKey.value).toBe(key)
    endVoice()

    vi.mocked(dialogs.modal).mockResolvedValue({ confirm: answer, text: '' })
    await speakText(reply)
    expect(dialogs.modal).toHaveBeenCalledWith(expect.objectContaining({ title: '可能重复扣费' }))
    expect(asked()).toBe(times)
    // With no, the kept part is played again; with yes, a new order begins, of which nothing has
    // come yet.
    expect(heard()).toHaveLength(answer ? 1 : 2)
  })

  it('outlives a reload as far as it has come', async () => {
    await speakText(reply)
    // Fake timers must be in place before the part arrives, since its arrival sets the one-second
    // timer that saves it.
    vi.useFakeTimers()
    arrive({ type: 'tts_pcm', data: raw })
    vi.advanceTimersByTime(1000)
    vi.useRealTimers()
    await settled()
    // New modules start with an empty map of speeches, so what is recalled must come from storage.
    vi.resetModules()
    const again = await import('./speech')
    setActivePinia(createPinia())
    expect((await again.recallSpeech(key))?.parts).toMatchObject([{ samples: new Int16Array([1, 2]) }])
    expect(again.isLost(key)).toBe(true)
  })
})

it('files that take over from raw speech wait for its end', async () => {
  await speakText(reply)
  arrive(
    { type: 'tts_pcm', data: raw },
    { type: 'tts_switch' },
    { type: 'tts_audio', index: 0, url: 'https://a/0.mp3' },
    { type: 'tts_skip', index: 1 },
  )
  await settled()
  // The raw sound has not ended yet, and files started now would sound over it.
  expect(sound.next).not.toHaveBeenCalled()
  endVoice()
  await settled()
  expect(sound.next).toHaveBeenCalledWith('https://a/0.mp3')
})

it.each([
  {
    how: 'in the stream',
    refuse: () => arrive({ type: 'error', code: 402, message: '积分不足' }),
  },
  { how: 'in its place', refuse: () => stream.onError!(new ApiError('积分不足', { ret: 402 })) },
])('a reading that the service refuses $how says why, and can be tried again', async ({ refuse }) => {
  await speakText(reply)
  refuse()
  expect(told()).toEqual(['积分不足'])
  expect(synthesizingKey.value).toBe('')
  await speakText(reply)
  // A refusal with no sound takes the lost mark away, so the next tap orders again without asking.
  expect(dialogs.modal).not.toHaveBeenCalled()
  expect(asked()).toBe(2)
})

it.each([
  { by: 'a tap', options: {}, texts: ['语音服务繁忙'] },
  { by: 'itself', options: { silent: true }, texts: [] },
])('a reading that began by $by tells of its failure: $texts', async ({ options, texts }) => {
  await speakText(reply, options)
  arrive({ type: 'tts_error', index: 0, message: '语音服务繁忙' })
  expect(told()).toEqual(texts)
  // The waiting state ends with the error event, although the stream has not closed.
  expect(synthesizingKey.value).toBe('')
})
