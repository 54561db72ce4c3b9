import { onUnmounted, ref } from 'vue'
import { onPageShow } from '@/shell/hooks'
import { device } from '@/shell/device'
import { events } from '@/shell/events'

/**
 * Calls `onReady` once the network can be used. A new app on an iPhone is offline until the user allows it the
 * network, and nothing tells when they do: it has to look again and again, and shows the way after a while.
 */
export function useNetworkReady(onReady: () => void) {
  const isReady = ref(false)
  const needsGuide = ref(false)
  let looks = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const stop = () => clearTimeout(timer)
  function start() {
    stop()
    looks = 0
    if (!isReady.value) void look()
  }
  async function look() {
    const isUsable = device.info().platform !== 'ios' || (await device.networkType()) !== 'none'
    if (isReady.value) return
    if (isUsable) {
      isReady.value = true
      needsGuide.value = false
      stop()
      onReady()
      return
    }
    looks++
    if (looks >= 12) needsGuide.value = true
    if (looks < 60) timer = setTimeout(look, 1000)
  }
  /** Checks, and calls `onReady`, once more. */
  function restart() {
    isReady.value = false
    start()
  }

  start()
  onPageShow(start)
  onUnmounted(stop)
  onUnmounted(device.onNetworkChange(({ isConnected }) => isConnected && start()))
  onUnmounted(events.on('privacyAgreed', start))
  return { isReady, needsGuide, restart }
}
