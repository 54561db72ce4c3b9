import { onUnmounted } from 'vue'

/** Tells a long press from a tap. Bind the returned listeners; the tap that ends a long press is swallowed. */
export function useLongPress(onLongPress: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let wasLong = false

  const stop = () => clearTimeout(timer)
  onUnmounted(stop)
  return {
    pointerdown() {
      wasLong = false
      stop()
      timer = setTimeout(() => {
        wasLong = true
        onLongPress()
      }, 500)
    },
    pointerup: stop,
    pointerleave: stop,
    /** The finger scrolls. */
    pointercancel: stop,
    contextmenu: (event: Event) => event.preventDefault(),
    clickCapture(event: Event) {
      if (wasLong) event.stopPropagation()
    },
  }
}
