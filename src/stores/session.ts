import { defineStore } from 'pinia'
import { ref } from 'vue'
import { bindToken } from '@/utils/bindToken'
import { localStore } from '@/utils/localStore'

/** The signed-in user as the service describes them. */
export interface UserInfo {
  id?: number
  nickname?: string
  avatar?: string
  phone?: string
  email?: string
  openid?: string
  points: number
  point?: number
  /** How many works the user may still create, where the tenant counts works. */
  productions: number
  /** See `memberLevels`. */
  level: number
  expired_time?: string | number
  is_vip?: boolean | number | string
  parent_name?: string
  /** Commissions, in yuan. */
  balance?: number | string
  total_balance?: number | string
  /** Rewarded videos watched. */
  ad_number?: number
  delete_status?: number | string
  delete_applied_at?: number | string
  tenant_code?: string
  tenant_name?: string
}

/** Seconds that a login lasts unless it says otherwise. */
export const loginLifetime = 604_800

/** Who is signed in. Only the service client uses this directly; all others use the user store, which shares it. */
export const useSession = defineStore('session', () => {
  const TOKEN = ref(localStore.get<string>('TOKEN'))
  const USERINFO = ref(localStore.get<UserInfo>('USERINFO'))

  /** `lifetime` in seconds. */
  function setToken(token: string, lifetime = loginLifetime) {
    TOKEN.value = token
    localStore.set('TOKEN', token, lifetime)
    bindToken.drop()
  }

  /** The token for the next request. `TOKEN` keeps a lapsed one until the service has refused it. */
  function getToken(): string | null {
    const token = localStore.get<string>('TOKEN')
    if (token) TOKEN.value = token
    return token
  }

  const hasLogin = () => Boolean(getToken() || TOKEN.value)

  function clearUserInfo() {
    // A visitor's late request may end here too, while their WeChat still waits for the phone login.
    if (hasLogin()) bindToken.drop()
    USERINFO.value = null
    TOKEN.value = null
    localStore.remove('USERINFO')
    localStore.remove('TOKEN')
  }

  /** Ends the login that the service no longer accepts. A newer one, also of another browser tab, takes its place. */
  function expire(token: string | null) {
    localStore.clearMemoryCache()
    const stored = localStore.get<string>('TOKEN')
    if (!stored || stored === token) return clearUserInfo()
    TOKEN.value = stored
    USERINFO.value = localStore.get<UserInfo>('USERINFO')
  }

  return { TOKEN, USERINFO, setToken, getToken, hasLogin, clearUserInfo, expire }
})
