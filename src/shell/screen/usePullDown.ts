/*
 * Turns a touch on the scroller into the distance `pulled` and, on release, runs the page's
 * `pullDown` hooks once that distance is enough. `start` is set only for a single finger at scroll
 * position 0; a move that clears it ends the pull for the rest of that touch.
 */
import { type Ref, ref } from 'vue'
import { type LivePage, runHooks } from '../pages'

const enough = 64

/** Pulling a page down from its top reloads it, when the page listens for that. */
export function usePullDown(scroller: Readonly<Ref<HTMLElement | null>>, page: LivePage) {
  const pulled = ref(0)
  const isRefreshing = ref(false)
  let start: Touch | undefined

  function touchstart(event: TouchEvent) {
    const isPossible = page.hooks.pullDown.size > 0 && !isRefreshing.value && scroller.value?.scrollTop === 0
    start = isPossible && event.touches.length === 1 ? event.touches[0] : undefined
  }
  function touchmove({ touches: [touch] }: TouchEvent) {
    if (!start || !touch) return
    const down = touch.clientY - start.clientY
    // Moving up counts as aside, too, since `down` is then negative.
    const isAside = Math.abs(touch.clientX - start.clientX) > down
    if (isAside || (scroller.value?.scrollTop ?? 0) > 0) start = undefined
    // Half the finger's way: 128 pixels give the 64 that are enough, and 160 or more stay at 80.
    pulled.value = start ? Math.min(enough + 16, down / 2) : 0
  }
  async function touchend() {
    start = undefined
    if (pulled.value >= enough) {
      pulled.value = enough
      isRefreshing.value = true
      await Promise.allSettled(runHooks(page, 'pullDown'))
      isRefreshing.value = false
    }
    pulled.value = 0
  }
  return { pulled, isRefreshing, touchstart, touchmove, touchend, touchcancel: touchend }
}
