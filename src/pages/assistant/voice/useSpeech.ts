import { ref } from 'vue'
import { takeTurn } from '@/media/sound/useSound'
import { app } from '@/shell/app'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import { audio, type Sound } from '@/shell/sound/audio'
import { speaker, type Speaker } from '@/shell/sound/speaker'
import { mayPayAgain } from '@/studio/orderBook'
import { chatCost } from '../chat/useChatCost'
import { isSpoken, setSpoken } from './isSpoken'
import { hasSound, isLost, orderSpeech, recallSpeech, type Speech, type SpeechPart } from './speech'
import { speechCache } from './speechCache'
import { type SentenceQueue, startQueue } from './sentenceQueue'

/** Names a text. */
export function textKey(text: string): string {
  let hash = 5381
  for (let place = 0; place < text.length; place++) hash = (hash * 33 + text.charCodeAt(place)) | 0
  return text && `${text.length}_${(hash >>> 0).toString(36)}`
}

/** What sounds now, and what is asked for and not heard yet. */
const playingKey = ref('')
const synthesizingKey = ref('')
/** So many readings that the user has asked for were refused for want of points. */
const shortages = ref(0)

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
  if (!isSpoken.value) return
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

/** Plays what there is of a speech, and what arrives meanwhile. */
function listen(key: string, speech: Speech, { silent, onLapse }: { silent: boolean; onLapse?: () => void }) {
  let place = 0
  let voice: Speaker | undefined
  /** The service may change from raw sound to files in the middle. What it has said by then is heard first. */
  let rawSound = Promise.resolve()
  let endRawSound: (() => void) | undefined
  const files = readSentences(
    () => session.sounds(),
    () => {
      session.isOver()
      if (!voice && !files.queue.wasHeard()) onLapse?.()
    },
    () => rawSound,
  )
  const session = begin(key, () => {
    speech.onNews = undefined
    voice?.close()
    files.end()
  })
  synthesizingKey.value = key

  function play(part: SpeechPart) {
    if ('samples' in part) {
      voice ??= speaker.open(part.rate, () => (endRawSound ? endRawSound() : session.isOver()))
      voice.play(part.samples)
      return session.sounds()
    }
    if (part.url && voice && !endRawSound) {
      rawSound = new Promise((ended) => (endRawSound = ended))
      voice.finish()
    }
    files.queue.add(part.index, part.url)
  }
  speech.onNews = () => {
    while (place < speech.parts.length) play(speech.parts[place++]!)
    if (speech.failure && !silent) tellFailure(speech.failure)
    if (speech.failure && !hasSound(speech)) return session.isOver()
    if (speech.isArriving) return
    if (voice && !endRawSound) voice.finish()
    else files.queue.finish()
  }
  speech.onNews()
}

function tellFailure(failure: string) {
  dialogs.toast({ title: failure, duration: 3000 })
  if (failure.includes('积分不足')) shortages.value++
}

interface SpeakOptions {
  /** Nobody has asked for it: failures are only noted. */
  silent?: boolean
}

/** Reads a text aloud, or ends it when it is the one that sounds. Answers whether it is read now. */
async function speakText(text: string, { silent = false }: SpeakOptions = {}): Promise<boolean> {
  const spoken = text.trim()
  const key = textKey(spoken)
  if (!key) return false
  if (playingKey.value === key) {
    stopSpeech()
    return false
  }
  // It is on its way.
  if (synthesizingKey.value === key) return true
  if (!silent) speaker.unlock()
  if (!silent && !filePlayer) openFilePlayer()
  stopSpeech()
  synthesizingKey.value = key
  const known = await recallSpeech(key)
  if (synthesizingKey.value !== key) return false
  synthesizingKey.value = ''

  const order = () => listen(key, orderSpeech(key, spoken), { silent })
  const wasLost = isLost(key)
  if (wasLost ? !silent && (await mayReadAgain(known)) : !known) order()
  else if (!known) return false
  // The addresses of files lapse.
  else listen(key, known, { silent, onLapse: wasLost || known.isArriving ? undefined : order })
  return true
}

const mayReadAgain = (known?: Speech) =>
  mayPayAgain('上次朗读没有全部收到，积分可能已扣除。要重新朗读吗？', '重新朗读', known && '听已有部分')

/** Whether a reply that has just ended is before the user's eyes. */
const isInView = () => !app.isHidden && pageStack.top?.route === 'pages/assistant/index'

/** A reply has ended: it is read if the user wants that, can hear it, and has the points. */
async function autoSpeak(text: string) {
  const spoken = text.trim()
  const isHeard = [playingKey.value, synthesizingKey.value].includes(textKey(spoken))
  if (!isSpoken.value || isHeard || spoken.length < 4 || !isInView() || !speaker.isOpen()) return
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
  if (!text.trim() || !url.trim() || !isSpoken.value || !isInView()) return false
  if ([playingKey.value, synthesizingKey.value].includes(textKey(text.trim()))) return true
  rememberSpeechAudio(text, url)
  speakText(text, { silent: true }).catch(() => undefined)
  return true
}

function toggleSpeech(): boolean {
  setSpoken(!isSpoken.value)
  if (!isSpoken.value) stopSpeech()
  return isSpoken.value
}

/** Reads replies aloud, one at a time for the whole app. */
export const useSpeech = () => ({
  enabled: isSpoken,
  playingKey,
  synthesizingKey,
  shortages,
  toggleSpeech,
  prepareSpeech,
  speakText,
  autoSpeak,
  playPresetSpeech,
  rememberSpeechAudio,
  stopSpeech,
})
