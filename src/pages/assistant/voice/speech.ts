import { ownNote } from '@/service/session/ownNote'
import { ApiError } from '@/service/http'
import { openStream, type StreamEvent } from '@/service/sse'
import { events } from '@/shell/events'
import { speaker } from '@/shell/sound/speaker'
import { asNumber, asText } from '@/utils/values'
import { errorOf, isAnswerLost } from '../chat/failures'
import { speechCache } from './speechCache'

/** Raw sound, or the sound file of a sentence: "" for one that has none. */
export type SpeechPart = { samples: Int16Array<ArrayBuffer>; rate: number } | { index: number; url: string }

/** What there is of the speech of a text. */
export interface Speech {
  /** In the order in which they are heard. */
  parts: SpeechPart[]
  isArriving: boolean
  /** Why there is no sound, or no more of it, for the user. */
  failure: string
  /** Runs after each change. */
  onNews?: () => void
}
export const hasSound = ({ parts }: Speech) => parts.some((part) => 'samples' in part || part.url)

/** Speech that was asked for, and paid, but has not come whole. */
const note = ownNote<{ keys: string[] }>('ASSISTANT_LOST_SPEECH', { seconds: 7200 })
const markLost = (key: string, isNowLost: boolean) =>
  note.change(({ keys = [] }) => {
    const others = keys.filter((other) => other !== key)
    return { keys: isNowLost ? [...others, key].slice(-60) : others }
  })
/** Whoever has it made again may pay for it again. */
export const isLost = (key: string) =>
  !speeches.get(key)?.isArriving && note.read().keys?.includes(key) === true

/** All that are on their way, and the last ones that have come. */
const speeches = new Map<string, Speech>()

/** What was heard, or has arrived unheard, costs nothing the next time. */
export async function recallSpeech(key: string): Promise<Speech | undefined> {
  const known = speeches.get(key)
  if (known?.isArriving) return known
  if (known && hasSound(known)) return { ...known, failure: '' }
  const sound = await speechCache.sound(key)
  const files = speechCache.sentences(key).map((url, index) => ({ index, url }))
  const parts = [...(sound ? [sound as SpeechPart] : []), ...files]
  return parts.length ? { parts, isArriving: false, failure: '' } : undefined
}

const samplesOf = (base64: string) => {
  const text = atob(base64)
  const bytes = Uint8Array.from(text, (letter) => letter.charCodeAt(0))
  return new Int16Array(bytes.buffer, 0, bytes.length >> 1)
}

const lostText = '语音没有全部收到，积分可能已扣除'

/** Has the service read a text. That is paid for: it arrives to its end and is kept, whether or not anybody listens. */
export function orderSpeech(key: string, text: string): Speech {
  for (const [other, { isArriving }] of speeches) if (!isArriving) speeches.delete(other)
  const speech: Speech = { parts: [], isArriving: true, failure: '' }
  speeches.set(key, speech)
  speechCache.drop(key)
  markLost(key, true)

  let rate = 24_000
  let total = 0
  let hasGap = false
  let isWhole = false
  let keeping = Promise.resolve()
  let waiting: ReturnType<typeof setTimeout> | undefined

  function add(part: SpeechPart) {
    speech.parts.push(part)
    if (hasSound(speech)) speech.failure = ''
    // Soon enough for a reload.
    waiting ??= setTimeout(keep, 1000)
    speech.onNews?.()
  }
  function keep() {
    clearTimeout(waiting)
    waiting = undefined
    const sounds = speech.parts.flatMap((part) => ('url' in part ? [] : [part.samples]))
    const urls: string[] = []
    for (const part of speech.parts) if ('url' in part) urls[part.index] = part.url
    if (urls.some(Boolean))
      speechCache.keepSentences(
        key,
        Array.from(urls, (url) => url ?? ''),
      )
    if (sounds.length) keeping = keeping.then(() => speechCache.keepSound(key, sounds, rate))
  }

  function take(event: StreamEvent) {
    const index = asNumber(event.index)
    if (event.type === 'points' && asNumber(event.cost) > 0) events.emit('points:changed')
    if (event.type === 'tts_start') {
      rate = asNumber(event.sample_rate) || rate
      total = asNumber(event.total)
    }
    if (event.type === 'tts_pcm' && event.data) add({ samples: samplesOf(asText(event.data)), rate })
    if (event.type === 'tts_audio' && event.url) add({ index, url: asText(event.url) })
    if (event.type === 'tts_skip') add({ index, url: '' })
    if (event.type === 'tts_error') {
      hasGap = true
      speech.failure = asText(event.message) || '朗读失败，请稍后重试'
      add({ index, url: '' })
    }
    if (event.type === 'tts_done') {
      total = asNumber(event.total) || total
      isWhole = !hasGap && isGapless()
    }
    if (event.type === 'error') {
      end(errorOf(event).message)
      stream.abort()
    }
  }
  function isGapless() {
    const files = speech.parts.flatMap((part) => ('url' in part ? [part] : []))
    const isRaw = files.length < speech.parts.length
    // The sentences before it have come as raw sound.
    const first = isRaw ? Math.min(...files.filter(({ url }) => url).map(({ index }) => index)) : 0
    const length = Math.max(total, ...files.map(({ index }) => index + 1))
    const isThere = (place: number) => place < first || files.some(({ index }) => index === place)
    return hasSound(speech) && Array.from({ length }, (_, place) => place).every(isThere)
  }

  function end(failure = '', mayBePaid = false) {
    if (!speech.isArriving) return
    speech.isArriving = false
    speech.failure ||= failure
    keep()
    if (isWhole || (!hasSound(speech) && !mayBePaid)) markLost(key, false)
    speech.onNews?.()
  }

  const stream = openStream({
    service: 'AIAssistant.SpeakStream',
    data: { text, pcm: Number(speaker.isOpen()), round_id: '' },
    timeout: 600_000,
    onEvent: take,
    onDone: () => end(hasSound(speech) ? '' : lostText, true),
    onError(error) {
      console.warn('[speech]', error)
      if (isAnswerLost(error)) end(lostText, true)
      else end(error instanceof ApiError ? error.message : '语音生成失败，请稍后重试')
    },
  })
  return speech
}
