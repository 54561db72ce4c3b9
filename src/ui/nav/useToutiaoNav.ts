import { reactive } from 'vue'

const navSafe = reactive({
  left: 0,
  right: 0,
  top: 0,
  width: 0,
  height: 0,
  centerY: 0,
  leftIconRight: 0,
  capsuleLeft: 0,
  iconTop: 0,
  iconHeight: 0,
  capsuleTop: 0,
  capsuleHeight: 0,
})

/**
 * Room for the buttons that the host of a mini-program lays over a page. This app has no such host: pages that also run
 * in one may ask, and get none.
 */
export const useToutiaoNav = () => ({
  isToutiao: false,
  navSafe,
  initToutiaoNav() {},
  capsuleRightPadding: () => 0,
  backLeftPadding: () => 0,
})
