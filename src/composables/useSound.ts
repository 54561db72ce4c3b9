import { reactive } from 'vue'

/** What sounds on a page. */
export interface PageSound {
  /** Whose sound it is; empty in silence. */
  key: string
  /** Its address is still on its way. */
  isAwaited: boolean
  isPlaying: boolean
  seconds: number
  /** 0 while it is not known. */
  length: number
}

export interface SoundOptions {
  /** What the user reads when it cannot be played or had. */
  failed?: string
}

/**
 * The one sound of a page: another one, a hidden page and a component that goes silence it. Call `play` and `toggle` in
 * the tap, also when the address must be asked for first: phones play nothing that begins later.
 */
export function useSound() {
  const state = reactive<PageSound>({ key: '', isAwaited: false, isPlaying: false, seconds: 0, length: 0 })
  type Address = string | (() => Promise<string>)
  return {
    state,
    play(_key: string, _address: Address, _options: SoundOptions = {}) {},
    /** Plays it, or ends it when it is the one that sounds. */
    toggle(_key: string, _address: Address, _options: SoundOptions = {}) {},
    stop() {},
  }
}
