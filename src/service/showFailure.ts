import { dialogs } from '@/shell/dialogs'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { apiClient, ApiError, hasLoginEnded } from './http'
import { openLogin } from './openLogin'
import { useUserStore } from './user'

/** The login has ended, and the user has signed in anew meanwhile: in another browser tab, or before a late answer. */
const hasNewLogin = (error: unknown) => hasLoginEnded(error) && useUserStore().hasLogin()

/**
 * The sentence that tells the user what went wrong, or an empty text when a page tells it better: the login, the
 * phone binding or the appeal. `otherwise` says what was not done.
 */
export function failureText(error: unknown, otherwise: string): string {
  if (wasCancelled(error)) return ''
  if (!(error instanceof ApiError)) return otherwise
  if (hasNewLogin(error)) return '登录已更新，请重试'
  const { message, needBindPhone, isBanned } = error
  if (hasLoginEnded(error) || needBindPhone || isBanned || message === 'NEED_BIND_PHONE') return ''
  if (/^(JSON解析失败|请求失败($|\(HTTP))/.test(message)) return otherwise
  // Some reasons come with the address of whoever refused.
  return message.replace(/^API请求失败:\s*HTTP\s*\d+\s*(?:-\s*)?/i, '') || message || otherwise
}

/**
 * What the user reads or sees after something failed; `before` stands before the sentence. Our own mistakes go to the
 * crash log.
 */
export function showFailure(error: unknown, otherwise: string, before = '') {
  const text = failureText(error, otherwise)
  if (text) dialogs.toast({ title: before + text, duration: 2500 })
  // A request opens neither of these by itself when it is silent. The appeal is open already.
  if (error instanceof ApiError) {
    if (hasLoginEnded(error) && !hasNewLogin(error)) openLogin()
    if (error.needBindPhone) void apiClient.openBindPhonePage()
  } else if (!(error instanceof ShellFailure)) console.error('[页面]', error)
}
