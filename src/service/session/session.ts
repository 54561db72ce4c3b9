import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { app } from '@/shell/app'
import { localStore } from '@/utils/localStore'
import { asText } from '@/utils/values'
import { bindToken } from './bindToken'
import { setWithRoom } from './cachePurge'
import { removeOwnThings } from './ownThings'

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

/** Who is signed in. Pages use the user store, which shares it. */
export const useSession = defineStore('session', () => {
  const TOKEN = ref(localStore.get<string>('TOKEN'))
  const USERINFO = ref(localStore.get<UserInfo>('USERINFO'))
  /**
   * The account whose things lie on this phone, in memory or stored: the one that signed in last. It finds them again
   * after its login has ended. Once another account signs in, they are gone and the app starts anew.
   */
  const OWNER = ref(localStore.get<string>('OWNER'))
  /** Who is signed in now; "" for a visitor, and until the service has told. */
  const account = computed(() => (TOKEN.value ? asText(USERINFO.value?.id) : ''))
  /** Whether the stored things are open to whoever uses the phone now. To a visitor, only as long as they are nobody's. */
  const isOwner = computed(() => !OWNER.value || OWNER.value === account.value)

  /** `lifetime` in seconds. */
  function setToken(token: string, lifetime = loginLifetime) {
    TOKEN.value = token
    setWithRoom('TOKEN', token, lifetime)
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
    if (!stored || stored === token) clearUserInfo()
    else follow()
  }

  /** Takes over what another browser tab has stored about the login. */
  function follow() {
    localStore.clearMemoryCache()
    const owner = localStore.get<string>('OWNER')
    if (owner && OWNER.value && owner !== OWNER.value) return app.restart()
    TOKEN.value = localStore.get<string>('TOKEN')
    USERINFO.value = localStore.get<UserInfo>('USERINFO')
  }

  /**
   * Notes which account has signed in. True when the phone was another one's: as soon as the new login is stored, the
   * app must start anew.
   */
  function claim(id: number | undefined): boolean {
    const claimant = asText(id)
    if (!claimant || claimant === OWNER.value) return false
    const isOther = OWNER.value !== null
    if (isOther) removeOwnThings()
    localStore.clearMemoryCache()
    localStore.remove('OWNER') // On a full storage the old one would stay.
    setWithRoom('OWNER', claimant)
    OWNER.value = claimant
    return isOther
  }

  return {
    TOKEN,
    USERINFO,
    OWNER,
    account,
    isOwner,
    setToken,
    getToken,
    hasLogin,
    clearUserInfo,
    expire,
    follow,
    claim,
  }
})
