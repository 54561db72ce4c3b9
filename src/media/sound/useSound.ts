import { onUnmounted, reactive } from 'vue'
import { showFailure } from '@/service/showFailure'
import type { Page } from '@/shell/pages'
import { onPageHide, usePage } from '@/shell/pages/hooks'
import { audio, type Sound } from '@/shell/sound/audio'
import { uiKit } from '@/utils/uiKit'

/** What ends the sound that a page plays now. */
const playing = new WeakMap<Page, () => void>()

/** Call it before a sound begins: one page plays one at a time. `stop` ends it when the next one begins. */
export function takeTurn(page: Page, stop: () => void) {
  const last = playing.get(page)
  if (last !== stop) last?.()
  playing.set(page, stop)
}

const silence = {
  /** Whose sound it is. */
  key: '',
  /** Its address is still on its way. */
  isAwaited: false,
  isPlaying: false,
  seconds: 0,
  /** 0 while it is not known. */
  length: 0,
}

interface SoundOptions {
  /** What the user reads when it cannot be had. */
  failed?: string
  /** Tells in another way why there is no address. */
  tellRefusal?(error: unknown): unknown
}

/**
 * Plays sounds that are known by their keys, one at a time: another one, a hidden page and the end of the component
 * silence it. Call `play` and `toggle` in the tap, also when the address must be asked for first.
 */
export function useSound() {
  const page = usePage()
  const state = reactive({ ...silence })
  let sound: Sound | undefined

  function stop() {
    sound?.close()
    sound = undefined
    Object.assign(state, silence)
  }

  function play(
    key: string,
    address: string | (() => Promise<string>),
    {
      failed = '播放失败，请稍后重试',
      tellRefusal = (error) => showFailure(error, failed),
    }: SoundOptions = {},
  ) {
    takeTurn(page, stop)
    stop()
    const url = typeof address === 'string' ? address : address()
    Object.assign(state, { key, isAwaited: typeof url !== 'string' })
    const opened = audio.open(url, {
      change: (now) => Object.assign(state, now),
      end: stop,
      fail() {
        stop()
        // What was made in this tap is there, and only the player has failed.
        uiKit.toast(typeof url === 'string' ? failed : '播放失败，请稍后重试')
      },
    })
    sound = opened
    opened.play()
    if (typeof url === 'string') return
    url.then(
      () => sound === opened && (state.isAwaited = false),
      (error) => {
        if (sound !== opened) return
        stop()
        tellRefusal(error)
      },
    )
  }

  /** Plays it, or ends it when it is the one that sounds. */
  function toggle(...[key, address, options]: Parameters<typeof play>) {
    if (state.key === key) stop()
    else play(key, address, options)
  }

  onPageHide(stop)
  onUnmounted(stop)
  return { state, play, toggle, stop }
}
