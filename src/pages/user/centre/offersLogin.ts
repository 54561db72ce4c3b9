import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { storage } from '@/shell/storage'
import { appFlags } from '@/utils/appFlags'
import { asNumber } from '@/utils/values'

const pause = 300_000

function hasJustSignedIn(): boolean {
  const last = Math.max(appFlags.$lastLoginTime, asNumber(storage.get('_lastLoginTime')))
  return Date.now() - last < 30_000
}

/**
 * Leads a visitor of the user centre to the login, at most once in 5 minutes and never when they come from there.
 * False: they stay.
 */
export function offersLogin(): boolean {
  const comesFromLogin = storage.get('justReturnedFromLogin') === '1'
  storage.remove('justReturnedFromLogin')
  const isPaused = Date.now() < asNumber(storage.get('loginRedirectUntil'))
  if (useUserStore().hasLogin() || comesFromLogin || isPaused || hasJustSignedIn()) return false

  storage.set('loginRedirectUntil', Date.now() + pause)
  openLogin()
  return true
}
