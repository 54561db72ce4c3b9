import { nextTick, shallowReactive, shallowRef } from 'vue'
import { isMotionReduced } from '../motion'
import { type LivePage, pageStack } from '../pages'

const frameOf = (page: LivePage) => document.getElementById(`page-${page.key}`)

async function move(page: LivePage, isLeaving: boolean) {
  const isOverlay = page.settings.overlay
  const frames = isOverlay
    ? [{ opacity: 0 }, { opacity: 1 }]
    : [{ transform: 'translateX(100%)' }, { transform: 'none' }]
  await frameOf(page)
    ?.animate(isLeaving ? frames.reverse() : frames, {
      duration: isMotionReduced() ? 0 : isOverlay ? 200 : 280,
      easing: 'cubic-bezier(.2, .8, .2, 1)',
    })
    .finished.catch(() => undefined)
}

/** Moves the page on top in when it has opened, and out when it was closed. */
export function usePageMotion() {
  /** Until the new page stands, the one beneath stays visible. */
  const arriving = shallowRef<LivePage>()
  /** Closed, but still seen. */
  const leaving = shallowReactive(new Set<LivePage>())

  async function enter(page: LivePage) {
    arriving.value = page
    await nextTick()
    await move(page, false)
    if (arriving.value === page) arriving.value = undefined
  }
  async function leave(page: LivePage) {
    leaving.add(page)
    await nextTick()
    await move(page, true)
    leaving.delete(page)
  }

  function animate(before: LivePage[], now: LivePage[]) {
    const [old, top] = [before.at(-1), now.at(-1)]
    arriving.value = undefined
    // A page that comes back while it slides away stays in view.
    for (const page of leaving) if (now.some(({ id }) => id === page.id)) leaving.delete(page)
    if (!old || !top || old === top) return
    if (pageStack.motion.value === 'push' && !before.includes(top)) void enter(top)
    if (pageStack.motion.value === 'pop' && !now.includes(old)) void leave(old)
  }

  return { arriving, leaving, animate }
}
