import { defineStore } from 'pinia'
import { ref } from 'vue'
import { device, type DeviceInfo } from '@/shell/device'
import { localStore } from './localStore'

export interface GlobalState {
  /** Pixels at the bottom that pages leave free. */
  safeBottom: number
  /** Whether the app runs inside WeChat, which this client never does. */
  isWechat: boolean
  isIOS: boolean
  isDevtools: boolean
  systemInfo: DeviceInfo | null
}

const unknownDevice: GlobalState = {
  safeBottom: 0,
  isWechat: false,
  isIOS: false,
  isDevtools: false,
  systemInfo: null,
}

export const useGlobalStore = defineStore('global', () => {
  const GLOBAL = ref(unknownDevice)

  function setGlobal(state: GlobalState) {
    GLOBAL.value = state
    localStore.set('GLOBAL', state)
  }

  function initGlobal() {
    const systemInfo = device.info()
    setGlobal({
      safeBottom: Math.max(0, systemInfo.screenHeight - systemInfo.windowHeight),
      isWechat: false,
      isIOS: systemInfo.platform === 'ios',
      isDevtools: systemInfo.platform === 'devtools',
      systemInfo,
    })
  }

  /** Before the user has agreed to the privacy policy, the app does not look at the device. */
  const initGlobalLite = () => setGlobal(unknownDevice)

  return { GLOBAL, initGlobal, initGlobalLite }
})
