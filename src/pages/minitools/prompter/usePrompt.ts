import { computed, type Ref, ref, watch, watchEffect } from 'vue'
import { keepScreenOn } from '@/shell/keepScreenOn'
import { onPageHide, onPageShow } from '@/shell/pages/hooks'
import type { PrompterSettings } from './settings'

/** Pixels. Whoever moves the running text by less has only touched it. */
const slip = 120

/** Moves the text of an open prompt through its view. */
export function usePrompt(
  isOpen: Readonly<Ref<boolean>>,
  view: Readonly<Ref<HTMLElement | null>>,
  settings: PrompterSettings,
) {
  const isPlaying = ref(false)
  /** 0 when none is shown. */
  const countdown = ref(0)
  /** Pixels from the first line, and those from there to the last one. */
  const position = ref(0)
  const length = ref(0)

  function moveTo(place: number) {
    position.value = Math.min(Math.max(0, place), length.value)
    if (view.value) view.value.scrollTop = position.value
  }
  /** A change of the letters or of the screen changes the way, but not the line that is being read. */
  function measure() {
    if (!view.value) return
    const now = view.value.scrollHeight - view.value.clientHeight
    if (now === length.value) return
    const place = length.value ? (position.value / length.value) * now : 0
    length.value = now
    moveTo(place)
  }

  /** Until then the text is the user's, who is moving it. */
  let heldUntil = 0
  function followUser() {
    // The last movement is told after the view has gone.
    if (!view.value) return
    measure()
    const place = view.value.scrollTop
    const distance = Math.abs(place - position.value)
    if (distance < 2) return
    heldUntil = performance.now() + 150
    if (isPlaying.value && distance <= slip) return
    isPlaying.value = false
    position.value = place
  }

  let last = 0
  let frame = 0
  function step(now: number) {
    // A phone that was busy, or in the background, has shown nothing meanwhile.
    const elapsed = Math.min(now - last, 100)
    last = now
    frame = requestAnimationFrame(step)
    measure()
    if (!isPlaying.value || now < heldUntil) return
    moveTo(position.value + (elapsed * settings.speed) / 50)
    if (position.value >= length.value - 20) isPlaying.value = false
  }

  let waiting: ReturnType<typeof setTimeout> | undefined
  function count(number: number) {
    countdown.value = number
    if (number) waiting = setTimeout(count, 700, number - 1)
    else isPlaying.value = true
  }
  function stopCounting() {
    clearTimeout(waiting)
    countdown.value = 0
  }
  watch(isOpen, (isNowOpen, _, onCleanup) => {
    if (!isNowOpen) return
    position.value = length.value = 0
    // The layer has to be there first.
    waiting = setTimeout(() => count(settings.countdownOn ? 3 : 0), 300)
    onCleanup(() => {
      stopCounting()
      isPlaying.value = false
    })
  })

  const isInView = ref(false)
  onPageShow(() => void (isInView.value = true))
  onPageHide(() => void (isInView.value = false))
  watchEffect((onCleanup) => {
    if (!isOpen.value || !isInView.value) return
    const letScreenRest = keepScreenOn()
    frame = requestAnimationFrame(step)
    onCleanup(() => {
      cancelAnimationFrame(frame)
      letScreenRest()
    })
  })

  return {
    isPlaying,
    countdown,
    followUser,
    progress: computed(() => (length.value ? Math.round((position.value / length.value) * 100) : 0)),
    /** Seconds; undefined when all of it is in view. */
    remaining: computed(() =>
      length.value ? Math.round((length.value - position.value) / (20 * settings.speed)) : undefined,
    ),
    toggle() {
      stopCounting()
      isPlaying.value = !isPlaying.value
    },
    restart() {
      stopCounting()
      moveTo(0)
      isPlaying.value = true
    },
    /** The text waits at its new place. */
    jumpTo(place: number) {
      isPlaying.value = false
      moveTo(place)
    },
    seek(percent: number) {
      isPlaying.value = false
      moveTo((percent / 100) * length.value)
    },
  }
}
