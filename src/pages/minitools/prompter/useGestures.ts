/*
 * Turns the pointer events of one finger into taps, double taps and swipes. A press is remembered
 * until it is lifted or cancelled, and its distance and duration then decide what it was.
 */
import { onUnmounted } from 'vue'

interface Gestures {
  tap: () => void
  doubleTap: () => void
  swipe: (direction: 'left' | 'right') => void
}

/** Tells taps and swipes from the scrolling of a text, which the browser does by itself. */
export function useGestures({ tap, doubleTap, swipe }: Gestures) {
  let start: PointerEvent | undefined
  let lastTap = -Infinity
  let waiting: ReturnType<typeof setTimeout> | undefined
  onUnmounted(() => clearTimeout(waiting))

  function countTap(time: number) {
    clearTimeout(waiting)
    const isSecond = time - lastTap < 280
    // A pair is forgotten once told: taps at 0, 200 and 400 ms give one double tap and one single.
    lastTap = isSecond ? -Infinity : time
    if (isSecond) doubleTap()
    else waiting = setTimeout(tap, 290)
  }

  return {
    pointerdown(event: PointerEvent) {
      // A second finger drops the press, so a pinch counts as nothing.
      start = event.isPrimary ? event : undefined
    },
    /** The browser is scrolling. */
    pointercancel() {
      start = undefined
    },
    pointerup({ clientX, clientY, timeStamp }: PointerEvent) {
      if (!start) return
      const [x, y, time] = [clientX - start.clientX, clientY - start.clientY, timeStamp - start.timeStamp]
      const [width, height] = [Math.abs(x), Math.abs(y)]
      start = undefined
      // 60 pixels across and 30 down is a swipe, as 60 > 45; with 50 down it is nothing.
      if (width > 50 && width > 1.5 * height && time < 500) swipe(x < 0 ? 'left' : 'right')
      else if (width < 12 && height < 12 && time < 300) countTap(timeStamp)
    },
  }
}
