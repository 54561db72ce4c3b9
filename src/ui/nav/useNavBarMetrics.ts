import { computed, ref } from 'vue'
import { device } from '@/shell/device'
import { useToutiaoNav } from './useToutiaoNav'

/** Height of the bar that pages draw below the status bar, in pixels. */
export const getTitleBarHeight = () => device.info().titleBarHeight || 44
export const titleBarHeight = getTitleBarHeight()

/** For a phone whose window does not tell the height of its status bar. In a browser, 0 is true. */
export const fallbackStatusBarHeight = () => (device.info().platform === 'android' ? 25 : 54)

/** For any page that must compute with the height of its header; style sheets have `--ui-safe-top`. */
export function useNavBarMetrics() {
  const { backLeftPadding, initToutiaoNav } = useToutiaoNav()
  const statusBarHeight = ref(device.info().statusBarHeight)
  return {
    statusBarHeight,
    statusBarHeightSafe: statusBarHeight,
    navHeight: computed(() => statusBarHeight.value + titleBarHeight),
    navReady: ref(true),
    backLeftPadding,
    initToutiaoNav,
  }
}
