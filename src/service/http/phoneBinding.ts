import { storage } from '@/shell/storage'
import type { StorageEntry } from '@/utils/localStore'
import { siteConfig } from '@/utils/site'
import { asRecord } from '@/utils/values'
import { useSession } from '../session/session'
import { buildUrl } from './address'
import { ApiError } from './errors'
import { stripAppPrefix } from './legacyNames'
import { noticePage } from './noticePage'
import { phoneBindingMethods, phoneBindingMethodsAnyCase } from './phoneBindingMethods'
import { sendRequest } from './request'

export const bindPhonePage = noticePage('pages/user/bind-phone')

export function needsPhoneBinding(method: string): boolean {
  const name = stripAppPrefix(method)
  return phoneBindingMethods.has(name) || phoneBindingMethodsAnyCase.has(name.toLowerCase())
}

const emailLogin = () => storage.get('EMAIL_LOGIN_ENABLED') as StorageEntry | undefined

/** Whether the tenant's users sign in with an e-mail address, as the service has last said. */
export const usesEmailLogin = () => emailLogin()?.data === true

/** Whether the user has yet to bind a phone number. Where the tenant offers e-mail login, nobody has to. */
export function needBindPhone(): boolean {
  const session = useSession()
  if (!session.hasLogin()) return false
  if (usesEmailLogin() && Date.now() < (emailLogin()?.expiresAt ?? 0)) return false
  const user = session.USERINFO
  return user !== null && !user.email && !user.phone
}

/** Stops a call that the service would refuse, and opens the page that helps. */
export function requirePhone(method: string) {
  if (!needsPhoneBinding(method) || !needBindPhone()) return
  void bindPhonePage.open()
  throw new ApiError('NEED_BIND_PHONE')
}

/** Asks it anew. */
export async function askEmailLogin(): Promise<boolean> {
  const url = buildUrl('Tenant.GetEmailLoginStatus', { tenant_code: siteConfig.tenantCode() })
  const result = await sendRequest({ url, method: 'GET', silent: true, timeout: 15_000 })
  const data = Boolean(asRecord(result.data).enabled || asRecord(result).enabled)
  storage.set('EMAIL_LOGIN_ENABLED', { data, expiresAt: Date.now() + 600_000 } satisfies StorageEntry)
  return data
}

/** After a failure, the last answer stays until it expires. */
export async function refreshEmailLoginStatus() {
  if (useSession().hasLogin()) await askEmailLogin().catch(() => undefined)
}
