import { askService } from '@/service/askService'
import type { Choice } from '@/ui/form/choices'
import { asRecord, asText, isYes, rowsOf } from '@/utils/values'

/** What can be ordered of the maker of the songs. Tenants have different ones. */
export interface SongOffer {
  models: Choice<string>[]
  /** For whoever has chosen a model that is not offered. */
  defaultModel: string
  /** What the first mode is called. */
  inspiration: string
  /** The user chooses who sings. */
  hasVoices: boolean
  /** Lyrics are written from a description; no song is ordered without. */
  hasLyrics: boolean
  /** The user may bring lyrics. */
  hasOwnLyrics: boolean
}

const models = {
  'chirp-v3-5': 'V3.5',
  'chirp-v4': 'V4',
  'chirp-fenix': 'V4.5',
  'chirp-auk': 'Auk',
  'chirp-bluejay': 'BlueJay',
}

/** As long as the service has not told another one. */
export const usualOffer: SongOffer = {
  models: Object.entries(models).map(([value, label]) => ({ value, label })),
  defaultModel: '',
  inspiration: '灵感模式',
  hasVoices: false,
  hasLyrics: true,
  hasOwnLyrics: true,
}

/** The service's answer, or nothing when it names no maker. */
export function readOffer(answer: unknown): SongOffer | undefined {
  const data = asRecord(answer)
  const config = [data, asRecord(data.data)].find(({ provider }) => provider)
  if (!config) return undefined
  const offered = rowsOf(config.models).map((model) => {
    const value = asText(model.value)
    const [name] = (asText(model.label) || value).split(/\s/, 1)
    return { value, label: name || value }
  })
  const { gender, lyrics, custom_mode } = asRecord(config.supports)
  return {
    models: offered.length ? offered : usualOffer.models,
    defaultModel: asText(config.default_model),
    inspiration: asText(asRecord(config.mode_labels).inspiration) || usualOffer.inspiration,
    hasVoices: isYes(gender),
    hasLyrics: isYes(lyrics ?? true),
    hasOwnLyrics: isYes(custom_mode ?? true),
  }
}

let newest: Promise<SongOffer | undefined> | undefined

/** Asks what is offered now; nothing when nobody can tell. */
export function askOffer() {
  newest = askService('Music.getProviderConfig')
    .then(readOffer)
    .catch((error) => {
      console.warn('[音乐] 可选项未更新', error)
      newest = undefined
      return undefined
    })
  return newest
}

/** The newest answer, which may still be on its way. One that was lost is asked for again. */
export const newestOffer = () => newest ?? askOffer()
