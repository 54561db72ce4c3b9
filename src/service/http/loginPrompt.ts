import { events } from '@/shell/events'
import { appFlags } from '@/utils/appFlags'
import { useSession } from '../session/session'
import { type ApiError, loginEnded } from './errors'

let quietUntil = 0
let retry: ReturnType<typeof setTimeout> | undefined

/** Asks the app to open the login, once for all requests that fail together. */
export function raiseLoginPopup() {
  if (Date.now() < quietUntil) return
  if (appFlags.$loginPopupDisabled) {
    clearTimeout(retry)
    retry = setTimeout(raiseLoginPopup, 1500)
    return
  }
  if (useSession().hasLogin()) return
  quietUntil = Date.now() + 30_000
  events.emit('showLogin')
}

/** After a login: the next expiry asks again at once. */
export function resetLoginLock() {
  quietUntil = 0
}

/** Ends the session whose token the service no longer accepts. */
export function expireLogin(sentToken: string | null, silent = false): ApiError {
  useSession().expire(sentToken)
  if (!silent) raiseLoginPopup()
  return loginEnded()
}
