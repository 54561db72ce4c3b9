import { onUnmounted, ref } from 'vue'
import { device } from '@/shell/device'
import { onPageShow } from '@/shell/pages/hooks'

/**
 * Calls `onReady` once the network can be used. A new app on an iPhone is offline until the user allows it the
 * network, and nothing tells when they do: it has to look again and again, and shows the way after a while.
 */
export function useNetworkReady(onReady: () => void) {
  const isReady = ref(false)
  const needsGuide = ref(false)
  let looks = 0
  let timer: ReturnType<typeof setInterval> | undefined

  const stop = () => clearInterval(timer)
  function start() {
    stop()
    if (isReady.value) return
    looks = 0
    timer = setInterval(look, 1000)
    void look()
  }
  async function look() {
    const isUsable = device.info().platform !== 'ios' || (await device.networkType()) !== 'none'
    if (isReady.value) return
    isReady.value = isUsable
    needsGuide.value = !isUsable && ++looks >= 12
    if (isUsable || looks === 60) stop()
    if (isUsable) onReady()
  }

  start()
  onPageShow(start)
  onUnmounted(stop)
  onUnmounted(device.onNetworkChange(({ isConnected }) => isConnected && start()))
  return { isReady, needsGuide }
}
