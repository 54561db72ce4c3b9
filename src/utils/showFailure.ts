import { dialogs } from '@/shell/dialogs'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { ApiError } from './http'
import { openLogin } from './openLogin'

/**
 * The sentence that tells the user what went wrong, or an empty text when a page tells it better: the login, the
 * phone binding or the appeal. `otherwise` says what was not done.
 */
export function failureText(error: unknown, otherwise: string): string {
  if (wasCancelled(error)) return ''
  if (!(error instanceof ApiError)) return otherwise
  const { message, isLoginExpired, needBindPhone, isBanned } = error
  if (isLoginExpired || needBindPhone || isBanned || message === 'NEED_BIND_PHONE') return ''
  return /^(JSON解析失败|请求失败\(HTTP)/.test(message) ? otherwise : message || otherwise
}

/** What the user reads or sees after something failed. Our own mistakes go to the crash log. */
export function showFailure(error: unknown, otherwise: string) {
  const text = failureText(error, otherwise)
  if (text) dialogs.toast({ title: text, duration: 2500 })
  // A silent request opens no login by itself. The other pages that help are open already.
  if (error instanceof ApiError) return error.isLoginExpired && openLogin()
  if (!(error instanceof ShellFailure)) console.error('[页面]', error)
}
