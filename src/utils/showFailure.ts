import { wasCancelled } from '@/shell/failure'
import { dialogs } from '@/shell/dialogs'
import { ApiError } from './http'
import { openLogin } from './openLogin'

/** A refusal or a lost network has a text for the user. Anything else is our own mistake. */
const textOf = (error: unknown, otherwise: string) =>
  error instanceof ApiError && !error.message.startsWith('JSON解析失败')
    ? error.message || otherwise
    : otherwise

/**
 * What the user reads or sees after something failed: a sentence, or the page that helps. `otherwise` says what
 * was not done. Our own mistakes go to the crash log.
 */
export function showFailure(error: unknown, otherwise: string) {
  if (wasCancelled(error)) return
  if (error instanceof ApiError) {
    if (error.isLoginExpired) return openLogin()
    // The page that helps is open already.
    if (error.message === 'NEED_BIND_PHONE' || error.needBindPhone || error.isBanned) return
  } else {
    console.error('[页面]', error)
  }
  dialogs.toast({ title: textOf(error, otherwise), duration: 2500 })
}
