import { App } from '@capacitor/app'
import { Clipboard } from '@capacitor/clipboard'
import { Capacitor, SystemBars, SystemBarsStyle } from '@capacitor/core'
import { ScreenOrientation } from '@capacitor/screen-orientation'
import { SplashScreen } from '@capacitor/splash-screen'
import { KeepAwake } from '@capacitor-community/keep-awake'
import { AndroidSettings, IOSSettings, NativeSettings } from 'capacitor-native-settings'
import { app } from '../app'
import { device } from '../device'
import { events } from '../events'
import { media } from '../media'
import { closesSomething, pageStack } from '../pages'
import { phone } from '../phone'
import { storage } from '../storage'
import { saveFile } from './album'
import { applesWays } from './apple'
import { meetWechat, wechatsWays } from './wechat'

export { takeUpLastVisit } from './lastVisit'

const service = import.meta.env.VITE_SITE_ROOT.replace(/\/$/, '')
const webClient = `${service}/h5/#`

/**
 * Makes this the phone app: what only a phone can do takes the place of the browser's ways. `hasAgreed`: the user has
 * agreed to the privacy policy before.
 */
export function takeOver(hasAgreed: boolean) {
  const isIphone = Capacitor.getPlatform() === 'ios'

  Object.assign(app, {
    isPhoneApp: true,
    version: { ...app.version, code: Number(import.meta.env.VITE_APP_BUILD) || app.version.code },
    canUpdate: true,
    // No iPhone lets an app end itself. It begins anew instead, with the question that the user would not answer.
    quit: () => (isIphone ? location.reload() : void App.exitApp()),
  })
  device.openInBrowser = (url) => {
    // Tenants link to the pages of their web client, where nobody who uses the app has signed in.
    const [, ownPage] = url.split(webClient)
    if (ownPage)
      pageStack
        .open(ownPage)
        .catch(() => pageStack.switchTab(ownPage))
        .catch(() => window.open(url))
    else window.open(url) // An iPhone opens its browser and tells nothing.
    return true
  }
  device.matchBars = (_, isDark) =>
    void SystemBars.setStyle({ style: isDark ? SystemBarsStyle.Dark : SystemBarsStyle.Light })
  media.saveFile = saveFile
  Object.assign(phone, isIphone ? applesWays : wechatsWays, {
    // Its plug-in stays off iPhones: it holds addresses that Apple allows in no app.
    openAppSettings: async () =>
      isIphone
        ? location.assign('app-settings:')
        : NativeSettings.open({
            optionAndroid: AndroidSettings.ApplicationDetails,
            optionIOS: IOSSettings.App,
          }),
  })
  giveScreen()

  if (isIphone) {
    // Until the user allows a new app the network, all requests fail, and the web view calls itself online.
    const { networkType } = device
    device.networkType = async () =>
      storage.get('KEY_BOT_WEBCONFIG') || (await isServiceInReach()) ? networkType() : 'none'
  } else {
    // Android lets no web view read what was copied. The plug-in fails when nothing is there.
    device.copyText = (string) => Clipboard.write({ string })
    device.copiedText = async () => (await Clipboard.read().catch(() => ({ value: '' }))).value
    void App.addListener('backButton', goBack)
    if (hasAgreed) void meetWechat()
    else events.on('privacyAgreed', meetWechat)
  }
  // The start page has drawn the outline of the first page by itself.
  void SplashScreen.hide()
}

/** Android's back key does what the page's own arrow does. Pages without one, the tabs, leave the app. */
function goBack() {
  const { top, pages } = pageStack
  if (!top || closesSomething(top)) return
  if (pages.length > 1 || top.settings.tab === undefined) void pageStack.back()
  else void App.minimizeApp()
}

const isServiceInReach = () =>
  fetch(`${service}/?s=`, { mode: 'no-cors' }).then(
    () => true,
    () => false,
  )

/** A web view knows these two of a browser's ways only by name, or not at all. */
function giveScreen() {
  let holders = 0
  const request = async () => {
    holders++
    await KeepAwake.keepAwake()
    return { release: async () => void (--holders || (await KeepAwake.allowSleep())) }
  }
  Object.defineProperty(navigator, 'wakeLock', { value: { request } })

  const lock = (orientation: 'portrait') => ScreenOrientation.lock({ orientation })
  const unlock = () => void ScreenOrientation.unlock()
  Object.defineProperty(screen, 'orientation', { value: { lock, unlock } })
}
