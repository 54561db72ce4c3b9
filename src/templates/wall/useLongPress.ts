import { onUnmounted } from 'vue'

/** Tells a long press from a tap. Bind the returned listeners. */
export function useLongPress(onLongPress: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined

  const stop = () => clearTimeout(timer)
  onUnmounted(stop)
  return {
    pointerdown() {
      stop()
      timer = setTimeout(() => {
        swallowTap()
        onLongPress()
      }, 500)
    },
    pointerup: stop,
    pointerleave: stop,
    /** The finger scrolls. */
    pointercancel: stop,
    contextmenu: (event: Event) => event.preventDefault(),
  }
}

/** The tap that ends a long press means nothing, also where it lands on what the press has opened. */
function swallowTap() {
  const swallow = (event: Event) => {
    event.stopPropagation()
    event.preventDefault()
  }
  const options = { capture: true, once: true }
  addEventListener('click', swallow, options)
  addEventListener('pointerdown', () => removeEventListener('click', swallow, options), options)
}
