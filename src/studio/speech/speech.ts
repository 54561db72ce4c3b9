import { media } from '@/shell/media'
import { siteConfig } from '@/utils/site'
import { isSavedAudio, type VoiceItem, voiceKey } from '../voices/voices'

/** What will be heard. Price, hints and request read this alone, so the video says what the page has played. */
export interface Speech {
  url: string
  /** Started seconds; undefined while unknown. */
  seconds?: number
  /** Key of the voice that speaks, or of the saved audio. */
  voice: string
  /** What it speaks, marks included, and how. A saved audio has none of it. */
  script?: string
  speed?: number
  volume?: number
}

/** The part of a studio's form from which a speech is made. */
export interface SpeechForm {
  /** With its marks for pauses and readings. */
  script: string
  voice: VoiceItem | null
  /** Per cent. */
  speed: number
  volume: number
  speech: Speech | null
}

export const emptySpeechForm: SpeechForm = { script: '', voice: null, speed: 100, volume: 50, speech: null }

/** The speech ends with its voice and, unless it `outlivesScript`, with its words. A saved audio speaks for itself. */
export function settleSpeech(form: SpeechForm, outlivesScript = false) {
  const { voice, speech, script } = form
  const key = voice ? voiceKey(voice) : ''
  if (voice && isSavedAudio(voice)) {
    if (speech?.voice !== key)
      form.speech = voice.audio_url ? { url: siteConfig.fullUrl(voice.audio_url), voice: key } : null
    return
  }
  const isSpoken = speech?.voice === key && (speech.script === script || outlivesScript)
  if (speech && !isSpoken) form.speech = null
}

/** Whether "试听" can play it again: another speed or volume must be heard first. */
export const isUpToDate = ({ speech, script, speed, volume }: SpeechForm) =>
  speech?.script === undefined ||
  (speech.script === script && speech.speed === speed && speech.volume === volume)

/** What has changed since the speech was made, which is still the one that is ordered. */
export function outdatedHint(form: SpeechForm): string {
  if (isUpToDate(form)) return ''
  const changed = form.speech?.script === form.script ? '语速或音量' : '文案'
  return `${changed}已修改，点「试听」重新生成`
}

/** Fills in the length. Awaited before a submit, since the price hangs on it. */
export async function measureSpeech(speech: Speech | null) {
  if (!speech || speech.seconds) return
  const seconds = await media
    .clipSeconds(speech.url)
    .catch((error) => console.warn('[试听] 时长未识别', error))
  // Players add a rest that no clock shows.
  if (seconds) speech.seconds = Math.ceil(Number(seconds.toFixed(3)))
  // An audio of the user's own counts for ten seconds when nobody can tell.
  else if (speech.script === undefined) speech.seconds = 10
}
