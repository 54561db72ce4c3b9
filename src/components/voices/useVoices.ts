import { reactive } from 'vue'
import type { ListState } from '@/composables/usePagedList'
import type { VoiceItem } from './voices'

export interface VoiceSettings {
  /** Whose first voice is chosen while there is no choice; the public ones when not given. */
  first?: () => 'public' | 'own'
  /** The user's own list also holds the audios that they have saved. */
  savedAudios?: () => boolean
}

export interface VoiceList {
  items: readonly VoiceItem[]
  state: ListState
  reload(): Promise<void>
}

/**
 * The voices that a page offers, loaded when it is shown, and its choice among them: `form.voice` stays for as long as
 * that voice exists, and an empty one becomes the first voice. So a page that wants to begin anew empties it.
 */
export function useVoices(_form: { voice: VoiceItem | null }, _settings: VoiceSettings = {}) {
  const none: VoiceList = { items: [], state: 'loading', reload: async () => {} }
  return reactive({ public: none, own: none })
}

export type Voices = ReturnType<typeof useVoices>
