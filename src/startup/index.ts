import type { LinkOptions } from '@/shell/app'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'
import { phone } from '@/shell/phone'
import { onStoredElsewhere } from '@/shell/storage'
import { useGlobalStore } from '@/stores/global'
import { useSession } from '@/stores/session'
import { useUserStore } from '@/stores/user'
import { tellWithdrawal } from '@/utils/consentReport'
import { localStore } from '@/utils/localStore'
import { leaveLogin, openLogin, signsIn, webLoginRoute } from '@/utils/openLogin'
import { openOrders } from '@/utils/pay/openOrders'
import { loadTheme } from '@/utils/theme'
import { unsentCopies } from '@/utils/unsentCopies'
import { purgeCachesOnVersionChange } from './cachePurge'
import { installConsentGate } from './consentGate'
import { readInvitation, recordMiniappLoginScene, takeScanTicket } from './launchLink'
import { signInWithLink } from './linkToken'
import {
  applyCachedConfig,
  ensurePublicConfig,
  fetchPublicConfig,
  hasFetchedPublicConfig,
} from './publicConfig'

export const isPrivacyAgreed = () =>
  phone.hasPrivacyConsent() || localStore.get('PRIVACY_POLICY_AGREED') === true

/** Brings the app into a usable state. Runs once, before any page. */
export function launch({ path, query }: LinkOptions) {
  void loadTheme()
  device.mixAudio()
  purgeCachesOnVersionChange()
  installConsentGate()

  useGlobalStore().initGlobalLite()
  useUserStore().initUserInfo()
  localStore.clearMemoryCache()
  onStoredElsewhere(useSession().follow)
  // The login after which the app has started anew still lies on top.
  const { top } = pageStack
  const isDone = top && signsIn(top.route) && !Object.values(top.query).some(Boolean)
  if (useUserStore().account && isDone) leaveLogin()
  events.on('showLogin', openLogin)
  events.on('networkReady', () => ensurePublicConfig(true))

  readInvitation(query)
  recordMiniappLoginScene(query)
  if (path !== webLoginRoute) void signInWithLink(query.token) // That page takes it itself.
  applyCachedConfig()

  if (isPrivacyAgreed()) return begin()
  events.emit('showPrivacyPopup')
  events.on('privacyAgreed', () => {
    begin()
    events.emit('reloadPageData')
  })
  setTimeout(ensurePublicConfig, 6000)
  setTimeout(ensurePublicConfig, 14_000)
}

/** What waits for the user's consent to the privacy policy. */
function begin() {
  unsentCopies.tell()
  useGlobalStore().initGlobal()
  fetchPublicConfig()
}

/** What was paid must arrive, also when the app has ended meanwhile. Most starts need none of this code. */
async function followPurchases() {
  if (!openOrders.all().length && device.info().platform !== 'ios') return
  const { watchOrders } = await import('@/utils/pay/watchOrders')
  await watchOrders()
}

/** Runs right after the launch and on every return to the foreground. */
export function onAppShow({ query }: LinkOptions) {
  useSession().follow()
  takeScanTicket(query)
  if (!hasFetchedPublicConfig() && isPrivacyAgreed()) {
    fetchPublicConfig()
    events.emit('reloadPageData')
  }
  recordMiniappLoginScene(query)
  events.emit('appShowNetworkCheck')
  void tellWithdrawal()
  if (isPrivacyAgreed()) followPurchases().catch((error) => console.warn('[支付]', error))
  void ensurePublicConfig(true)
}
