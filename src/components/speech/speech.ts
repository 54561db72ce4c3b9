import type { VoiceItem } from '@/components/voices/voices'

/** What will be heard. Price, hints and request read this alone, so the video says what the page has played. */
export interface Speech {
  url: string
  /** Started seconds; undefined while nobody knows them. */
  seconds?: number
  /** Key of the voice that speaks, or of the saved audio; none for a file that the user has picked or recorded. */
  voice?: string
  /** What it speaks, marks included, and how. None of it for an audio that no script was made into. */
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
