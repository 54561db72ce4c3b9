import { reactive } from 'vue'
import type { SpeechForm } from './speech'

export interface AuditionSettings {
  /** What the service gets to speak; by default the script without its marks. */
  textOf?: (script: string) => string
  /** The speech outlives a change of its script; `isOutdated` then tells of it. Otherwise it ends with the old words. */
  outlivesScript?: () => boolean
}

/** "试听": makes the script into a speech, puts it into the form and plays it. `audition-sheet` draws it. */
export function useAudition(_form: SpeechForm, _settings: AuditionSettings = {}) {
  return reactive({
    /** The button "试听". It asks for a login, a script and a voice by itself. */
    open() {},
    close() {},
    /** Plays the speech from its beginning, or ends it. */
    toggle() {},
    isOpen: false,
    /** The service is making the speech. */
    isAwaited: false,
    isPlaying: false,
    /** How far it has been played. */
    seconds: 0,
    /** The speech is kept although its script has changed since. */
    isOutdated: false,
  })
}

export type Audition = ReturnType<typeof useAudition>
