import { tellWithdrawal } from '@/account/consent/consentReport'
import { openOrders } from '@/points/pay/openOrders'
import { leaveLogin, openLogin, signsIn, webLoginRoute } from '@/service/openLogin'
import { purgeCachesOnVersionChange, sweepStored } from '@/service/session/cachePurge'
import { nameOwners } from '@/service/session/oldNotes'
import { isPrivacyAgreed } from '@/service/session/privacy'
import { useSession } from '@/service/session/session'
import { useUserStore } from '@/service/user'
import { lacksWayBack, mayLoseAccount } from '@/service/wayBack'
import type { LinkOptions } from '@/shell/app'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'
import { onStoredElsewhere } from '@/shell/storage'
import { loadTheme } from '@/ui/theme'
import { useGlobalStore } from '@/utils/global'
import { localStore } from '@/utils/localStore'
import { installConsentGate } from './consentGate'
import { readInvitation, recordMiniappLoginScene, takeScanTicket } from './launchLink'
import { signInWithLink, takeLinkToken } from './linkToken'
import {
  applyCachedConfig,
  ensurePublicConfig,
  fetchPublicConfig,
  hasFetchedPublicConfig,
} from './publicConfig'

/** Brings the app into a usable state. Runs once, before any page. */
export function launch({ path, query }: LinkOptions) {
  void loadTheme()
  device.mixAudio()
  nameOwners()
  purgeCachesOnVersionChange()
  setTimeout(sweepStored, 15_000) // The first screen comes first.
  installConsentGate()

  useGlobalStore().initGlobalLite()
  useUserStore().initUserInfo()
  localStore.clearMemoryCache()
  onStoredElsewhere(() => useSession().follow())
  // The login after which the app has started anew still lies on top.
  const { top } = pageStack
  const isDone = top && signsIn(top.route) && !takeLinkToken() && !Object.values(top.query).some(Boolean)
  if (useUserStore().account && isDone) leaveLogin()
  events.on('showLogin', openLogin)
  events.on('networkReady', () => ensurePublicConfig(true))
  events.on('apple:charged', followPurchases)
  events.on('loginSuccess', followPurchases)
  events.on('points:changed', useUserStore().getUserBalance)

  readInvitation(query)
  recordMiniappLoginScene(query)
  if (path !== webLoginRoute) void signInWithLink(query.token) // That page takes it itself.
  void warnOfLastDays()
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
  useGlobalStore().initGlobal()
  fetchPublicConfig()
}

const lastDays = 172_800_000
/** Warns, two days before the login ends, users who could not sign in again. */
async function warnOfLastDays() {
  if (!lacksWayBack() || localStore.endOf('TOKEN') > Date.now() + lastDays) return
  // The phone number may have been bound elsewhere.
  await useUserStore()
    .getUserInfo({ hasChanged: true })
    .catch(() => undefined)
  await mayLoseAccount('登录即将过期', '以后再说')
}

/** What was paid must arrive, also when the app has ended meanwhile. Most starts need none of this code. */
async function followPurchases() {
  if (!openOrders.all().length && (!isPrivacyAgreed() || device.info().platform !== 'ios')) return
  try {
    const { watchOrders } = await import('@/points/pay/watchOrders')
    await watchOrders()
  } catch (error) {
    console.warn('[支付]', error)
  }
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
  void followPurchases()
  void ensurePublicConfig(true)
}
