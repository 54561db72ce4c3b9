import { ref } from 'vue'
import { takeTurn } from '@/media/sound/useSound'
import { openStream, type StreamEvent, type StreamHandle } from '@/service/sse'
import { app } from '@/shell/app'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'
import { audio, type Sound } from '@/shell/sound/audio'
import { speaker, type Speaker } from '@/shell/sound/speaker'
import { localStore } from '@/utils/localStore'
import { asNumber, asText } from '@/utils/values'
import { errorOf } from '../chat/failures'
import { chatCost } from '../chat/useChatCost'
import { speechCache } from './speechCache'
import { type SentenceQueue, startQueue } from './sentenceQueue'

/** Names a text. */
export function textKey(text: string): string {
  let hash = 5381
  for (let place = 0; place < text.length; place++) hash = (hash * 33 + text.charCodeAt(place)) | 0
  return text && `${text.length}_${(hash >>> 0).toString(36)}`
}

const preference = 'assistant_tts_enabled'
const enabled = ref(readPreference())
/** What sounds now, and what is asked for and not heard yet. */
const playingKey = ref('')
const synthesizingKey = ref('')

function readPreference() {
  const stored = localStore.get(preference)
  if (stored === null) localStore.set(preference, 1)
  return stored === null || Number(stored) === 1
}

/** One reply that is read aloud. There is never a second one. */
interface Reading {
  key: string
  end(): void
}
let reading: Reading | undefined

interface FilePlayer {
  sound: Sound
  queue?: SentenceQueue
}
/** The player of the last tap, silent until it gets a file. */
let filePlayer: FilePlayer | undefined

function openFilePlayer(): FilePlayer {
  filePlayer?.sound.close()
  const opened: FilePlayer = {
    sound: audio.open('', {
      change: () => undefined,
      end: () => opened.queue?.next(),
      fail: () => opened.queue?.next(true),
    }),
  }
  return (filePlayer = opened)
}
/** In the tap that sends: a browser lets a sound begin only after one. */
function prepareSpeech() {
  if (!enabled.value) return
  speaker.unlock()
  if (!reading) openFilePlayer()
}

function stopSpeech() {
  const ended = reading
  reading = undefined
  playingKey.value = synthesizingKey.value = ''
  ended?.end()
}

/** Begins a reading in place of the last one. `end` silences it. */
function begin(key: string, end: () => void) {
  stopSpeech()
  const { top } = pageStack
  if (top) takeTurn(top, stopSpeech)
  const begun: Reading = { key, end }
  reading = begun
  return {
    isCurrent: () => reading === begun,
    sounds() {
      if (reading !== begun) return
      playingKey.value = key
      synthesizingKey.value = ''
    },
    isOver: () => reading === begun && stopSpeech(),
  }
}

/** Plays sound files one after another, once `before` has ended. */
function readSentences(onPlay: () => void, onEnd: () => void, before = () => Promise.resolve()) {
  const player = filePlayer ?? openFilePlayer()
  const queue = startQueue({
    async play(url) {
      await before()
      if (player.queue !== queue) return
      player.sound.next(url)
      onPlay()
    },
    onEnd,
  })
  player.queue = queue
  return {
    queue,
    end() {
      queue.stop()
      if (player.queue !== queue) return
      player.queue = undefined
      player.sound.pause()
    },
  }
}

const samplesOf = (base64: string) => {
  const text = atob(base64)
  const bytes = Uint8Array.from(text, (letter) => letter.charCodeAt(0))
  return new Int16Array(bytes.buffer, 0, bytes.length >> 1)
}

interface SpeakOptions {
  /** Nobody has asked for it: failures are only noted. */
  silent?: boolean
}

/** Reads a text aloud; a second call for the one that sounds ends it. Resolves once the service has told how it went. */
async function speakText(text: string, { silent = false }: SpeakOptions = {}) {
  const spoken = text.trim()
  const key = textKey(spoken)
  if (!key) return { ok: false, url: '' }
  if (playingKey.value === key) {
    stopSpeech()
    return { ok: true, url: '' }
  }
  // It is on its way.
  if (synthesizingKey.value === key) return { ok: true, url: '' }
  if (!silent) speaker.unlock()
  if (!silent && !filePlayer) openFilePlayer()
  const askAnew = () => synthesize(key, spoken, silent)
  return (await replay(key, askAnew)) ?? askAnew()
}

/** What was heard a while ago is heard again without a charge. */
async function replay(key: string, askAnew: () => unknown) {
  const urls = speechCache.sentences(key)
  if (urls.some(Boolean)) {
    const { queue, end } = readSentences(
      () => session.sounds(),
      () => {
        session.isOver()
        if (queue.wasHeard()) return
        // Its addresses have lapsed.
        speechCache.dropSentences(key)
        void askAnew()
      },
    )
    const session = begin(key, end)
    session.sounds()
    urls.forEach((url, index) => (url ? queue.add(index, url) : queue.skip(index)))
    queue.finish()
    return { ok: true, url: urls.find(Boolean)! }
  }
  let voice: Speaker | undefined
  synthesizingKey.value = key
  const sound = await speechCache.sound(key)
  if (synthesizingKey.value !== key) return { ok: false, url: '' }
  synthesizingKey.value = ''
  if (!sound || !speaker.isOpen()) return undefined
  const session = begin(key, () => voice?.close())
  voice = speaker.open(sound.rate, session.isOver)
  voice.play(sound.samples as Int16Array<ArrayBuffer>)
  voice.finish()
  session.sounds()
  return { ok: true, url: '' }
}

function synthesize(key: string, text: string, silent: boolean) {
  return new Promise<{ ok: boolean; url: string }>((resolve) => {
    let stream: StreamHandle | undefined
    let voice: Speaker | undefined
    let rate = 24_000
    let total = 0
    let url = ''
    const pieces: Int16Array<ArrayBuffer>[] = []
    /** The service may change from raw speech to files in the middle. What it has said by then is heard first. */
    let rawSpeech = Promise.resolve()
    let endRawSpeech: (() => void) | undefined
    const files = readSentences(
      () => session.sounds(),
      () => session.isOver(),
      () => rawSpeech,
    )
    const session = begin(key, () => {
      stream?.abort()
      voice?.close()
      files.end()
      resolve({ ok: false, url })
    })
    synthesizingKey.value = key

    const hasSound = () => pieces.length > 0 || files.queue.hasSound()
    function fail(message: string, reason: unknown) {
      console.warn('[speech]', reason)
      if (!silent && !hasSound()) dialogs.toast({ title: message, duration: 3000 })
    }

    function take(event: StreamEvent) {
      if (event.type === 'points') return asNumber(event.cost) > 0 && events.emit('points:changed')
      if (!session.isCurrent()) return
      const index = asNumber(event.index)
      if (event.type === 'tts_start') {
        rate = asNumber(event.sample_rate) || rate
        total = asNumber(event.total)
      } else if (event.type === 'tts_pcm' && event.data) speak(asText(event.data))
      else if (event.type === 'tts_audio' && event.url) {
        url ||= asText(event.url)
        files.queue.add(index, asText(event.url))
      } else if (event.type === 'tts_switch' && voice) {
        rawSpeech = new Promise((ended) => (endRawSpeech = ended))
        voice.finish()
      } else if (event.type === 'tts_skip') files.queue.skip(index)
      else if (event.type === 'tts_error') {
        if (hasSound()) return files.queue.add(index, '')
        fail(asText(event.message) || '朗读失败，请稍后重试', event)
        session.isOver()
      } else if (event.type === 'error') {
        stream?.abort()
        fail(errorOf(event).message, event)
        finish(false)
      }
      return undefined
    }
    function speak(data: string) {
      const samples = samplesOf(data)
      voice ??= speaker.open(rate, () => (endRawSpeech ? endRawSpeech() : session.isOver()))
      voice.play(samples)
      pieces.push(samples)
      session.sounds()
    }

    function finish(isWhole: boolean) {
      if (!session.isCurrent()) return
      resolve({ ok: hasSound(), url })
      const hasFiles = files.queue.hasSound()
      const urls = isWhole && !pieces.length ? files.queue.whole(total) : []
      if (urls.length) speechCache.keepSentences(key, urls)
      if (isWhole && pieces.length && !hasFiles) void speechCache.keepSound(key, pieces, rate)
      if (voice && !hasFiles) return voice.finish()
      files.queue.finish()
    }

    stream = openStream({
      service: 'AIAssistant.SpeakStream',
      data: { text, pcm: Number(speaker.isOpen()), round_id: '' },
      timeout: 600_000,
      onEvent: take,
      onDone: () => finish(true),
      onError(error) {
        if (error.message === 'SSE_ABORTED') return
        const isLate = /timeout/i.test(error.message)
        fail(isLate ? '语音生成超时，请稍后重试' : '语音生成失败，请稍后重试', error)
        finish(false)
      },
    })
  })
}

/** Whether a reply that has just ended is before the user's eyes. */
const isInView = () => !app.isHidden && pageStack.top?.route === 'pages/assistant/index'

/** A reply has ended: it is read if the user wants that, can hear it, and has the points. */
async function autoSpeak(text: string) {
  const spoken = text.trim()
  const isHeard = [playingKey.value, synthesizingKey.value].includes(textKey(spoken))
  if (!enabled.value || isHeard || spoken.length < 4 || !isInView() || !speaker.isOpen()) return
  const isKnown = speechCache.sentences(textKey(spoken)).length > 0
  const { loaded, ttsFree, ttsCost, balance } = chatCost
  if (!isKnown && loaded && !ttsFree && ttsCost > balance) return console.log('[speech] 积分不足，不自动朗读')
  await speakText(spoken, { silent: true }).catch(() => undefined)
}

/** Speech that came ready with its text. */
function rememberSpeechAudio(text: string, url: string) {
  if (text.trim() && url.trim()) speechCache.keepSentences(textKey(text.trim()), [url.trim()])
}
/** Answers whether this is the speech of the text now. */
function playPresetSpeech(text: string, url: string): boolean {
  if (!text.trim() || !url.trim() || !enabled.value || !isInView()) return false
  if ([playingKey.value, synthesizingKey.value].includes(textKey(text.trim()))) return true
  rememberSpeechAudio(text, url)
  speakText(text, { silent: true }).catch(() => undefined)
  return true
}

function toggleSpeech(): boolean {
  enabled.value = !enabled.value
  localStore.set(preference, Number(enabled.value))
  if (!enabled.value) stopSpeech()
  return enabled.value
}

/** Reads replies aloud, one at a time for the whole app. */
export const useSpeech = () => ({
  enabled,
  playingKey,
  synthesizingKey,
  toggleSpeech,
  prepareSpeech,
  speakText,
  autoSpeak,
  playPresetSpeech,
  rememberSpeechAudio,
  stopSpeech,
})
