import { apiClient, ApiError } from '@/service/http'
import { loginLifetime, useSession } from '@/service/session/session'
import { type UserInfo, useUserStore } from '@/service/user'
import { app } from '@/shell/app'
import { events } from '@/shell/events'
import { storage } from '@/shell/storage'
import { appFlags } from '@/utils/appFlags'
import { localStore } from '@/utils/localStore'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'

/** What every way to sign in or to register answers. */
export interface LoginResult {
  token?: string
  user?: Partial<UserInfo>
  tenant?: { tenant_code?: string; tenant_name?: string }
  /** A WeChat or Apple identity without an account: the next phone login takes `bind_token` along and joins them. */
  need_bind?: unknown
  bind_token?: string
  /** The e-mail address has no account yet. */
  need_register?: unknown
}

export const secondsInMonth = 2_592_000

/** Milliseconds; other requests get 5 minutes. */
export const loginTimeout = 60_000

export const isMobileNumber = (phone: string) => /^1[3-9]\d{9}$/.test(phone)

export const sendSmsCode = (phone: string) =>
  apiClient.post(
    'Tenant.SendCode',
    { phone, platform: 'app', tenant_code: siteConfig.tenantCode() },
    { silent: true, timeout: loginTimeout },
  )

/** Calls a method that signs in. It learns who invited the user, in case the account is new. Whoever asks tells a failure. */
export async function requestLogin(method: string, body: object): Promise<LoginResult> {
  const origin = { tenant_code: siteConfig.tenantCode(), pid: Math.trunc(asNumber(localStore.get('PID'))) }
  const { data, msg } = await apiClient.post<LoginResult>(
    method,
    { ...body, ...origin },
    { timeout: loginTimeout, silent: true },
  )
  if (data?.token || data?.need_bind || data?.need_register) return data
  throw new ApiError(msg || '登录失败，请重试', { data })
}

/**
 * Begins the session of the user who has signed in, and tells them with `text` and the app. `lifetime` in seconds.
 * False: the phone was another account's, so the app starts anew and nothing that was under way goes on.
 */
export function completeLogin(
  { token = '', user, tenant }: LoginResult,
  text = '登录成功',
  lifetime = loginLifetime,
): boolean {
  uiKit.toast(text, 'success')
  const store = useUserStore()
  store.clearUserInfo()
  // Other browser tabs hear of the account before its token.
  const isOther = useSession().claim(user?.id)
  store.setToken(token, lifetime)
  apiClient.resetLoginLock()
  // Some ways tell only the token, and the rest comes below.
  if (user) store.setUserInfo({ ...user, tenant_code: tenant?.tenant_code, tenant_name: tenant?.tenant_name })
  if (isOther) {
    app.restart()
    return false
  }
  void Promise.allSettled([store.getUserInfo({ hasChanged: true }), store.getUserBalance()])

  localStore.remove('PENDING_MINIAPP_LOGIN_SCENE')
  localStore.remove('PENDING_MINIAPP_LOGIN_SCENE_AT')
  appFlags.$lastLoginTime = Date.now()
  storage.set('_lastLoginTime', appFlags.$lastLoginTime)
  events.emit('loginSuccess')
  return true
}
