import { onUnmounted, toValue } from 'vue'
import { onPageHide, onPageShow } from '@/shell/pages/hooks'

/**
 * Runs `poll` while the page is in view: at once on every show, then each round `ms` after the last one ended.
 * `isCurrent` tells a round whether its answer still counts; after a hide or a `restart` it does not. While there is
 * nothing to ask for, `isNeeded` says so; `restart` begins once there is.
 */
export function usePolling(
  poll: (isCurrent: () => boolean) => Promise<unknown>,
  ms: number | (() => number),
  isNeeded = () => true,
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let visit = 0
  let isInView = false

  async function round(startedIn: number) {
    const isCurrent = () => startedIn === visit
    await poll(isCurrent).catch((error) => console.error('[轮询]', error))
    if (isCurrent()) timer = setTimeout(round, toValue(ms), startedIn)
  }
  function stop() {
    visit++
    clearTimeout(timer)
  }
  function restart() {
    stop()
    if (isInView && isNeeded()) void round(visit)
  }

  onPageShow(() => {
    isInView = true
    restart()
  })
  onPageHide(() => {
    isInView = false
    stop()
  })
  onUnmounted(() => {
    // What was under way may ask for a restart later.
    isInView = false
    stop()
  })
  return { restart, stop }
}
