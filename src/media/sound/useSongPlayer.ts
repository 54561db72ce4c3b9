/*
 * Keeps one song's player and its visible state together. The sound is opened on demand and closed
 * when the page hides, the address changes or playing fails, while `state.seconds` outlives it.
 * That lets a reopened sound go on from the same place.
 */
import { onUnmounted, reactive, watch } from 'vue'
import { onPageHide, onPageShow, usePage } from '@/shell/pages/hooks'
import { audio, type Sound } from '@/shell/sound/audio'
import { isExternalSound } from '@/utils/mediaUrl'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'
import { takeTurn } from './useSound'

/** Seconds as 03:12. */
export function formatClock(seconds: unknown): string {
  const whole = Math.max(0, Math.floor(asNumber(seconds)))
  // 192.7 seconds become 192, then 3 and 12, so "03:12". Hours stay in the minutes: 3725 gives
  // "62:05".
  return [whole / 60, whole % 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')
}

/** Plays one song. It is loaded at the first tap and falls silent with its page; `resumes` plays on with it, too. */
export function useSongPlayer(address: () => string, resumes = false) {
  const page = usePage()
  const state = reactive({ isPlaying: false, seconds: 0, length: 0 })
  let sound: Sound | undefined

  function open(url: string): Sound {
    return audio.open(url, {
      change: (now) => Object.assign(state, now),
      end: () => Object.assign(state, { isPlaying: false, seconds: 0 }),
      fail() {
        stop()
        uiKit.toast(isExternalSound(url) ? '外部音频链接，播放受限' : '播放失败，请稍后重试')
      },
    })
  }
  function toggle() {
    const url = address()
    if (!url) return uiKit.toast('音频地址缺失')
    if (!sound) {
      sound = open(url)
      // Also applies a `seek` made before the sound was opened, which had only set the seconds.
      sound.seek(state.seconds)
    }
    if (state.isPlaying) return sound.pause()
    takeTurn(page, pause)
    sound.play()
  }
  const pause = () => sound?.pause()
  function seek(seconds: number) {
    state.seconds = seconds
    sound?.seek(seconds)
  }
  function stop() {
    sound?.close()
    sound = undefined
    state.isPlaying = false
  }

  watch(address, () => {
    stop()
    // A new song must not start at the old one's place, and `stop` alone keeps the seconds.
    Object.assign(state, { seconds: 0, length: 0 })
  })
  let wasPlaying = false
  onPageHide(() => {
    // Must be read before `stop`, which sets `isPlaying` to false.
    wasPlaying = resumes && state.isPlaying
    stop()
  })
  onPageShow(() => wasPlaying && toggle())
  onUnmounted(stop)
  return { state, toggle, seek }
}
