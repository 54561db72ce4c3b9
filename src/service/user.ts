import { defineStore, storeToRefs } from 'pinia'
import { computed, shallowRef } from 'vue'
import { app } from '@/shell/app'
import { localStore } from '@/utils/localStore'
import { siteConfig } from '@/utils/site'
import { asNumber, asText } from '@/utils/values'
import { apiClient, hasLoginEnded } from './http'
import { setWithRoom } from './session/cachePurge'
import { type UserInfo, useSession } from './session/session'

export type { UserInfo } from './session/session'

/** The payload of "Video.GetBalance". */
export interface PointsBalance {
  balance: number | string
  productions?: number | string
}

interface AccountInfo {
  user?: Partial<UserInfo>
  tenant?: { tenant_code?: string; tenant_name?: string }
}

/** Seconds, like the longest login: without the record, a user who comes back would be a visitor to their own drafts. */
const recordLifetime = 2_592_000

export const memberLevels = [
  { name: '普通用户', vipName: '会员VIP', hasExpiry: false, isVip: false },
  { name: '月卡会员', vipName: '月卡VIP会员', hasExpiry: true, isVip: true },
  { name: '季卡会员', vipName: '季卡VIP会员', hasExpiry: true, isVip: true },
  { name: '年卡会员', vipName: '年卡VIP会员', hasExpiry: true, isVip: true },
  { name: '终身会员', vipName: '终身VIP会员', hasExpiry: false, isVip: true },
]

export const useUserStore = defineStore('user', () => {
  const session = useSession()
  const { TOKEN, USERINFO, OWNER, account, isOwner } = storeToRefs(session)
  const { setToken, getToken, clearUserInfo, hasLogin } = session
  let lastRefresh: { token: string | null; at: number } = { token: null, at: 0 }

  /** Keeps the record for `lifetime` seconds. The service may send its numbers as text. */
  function storeUserInfo(user: Partial<UserInfo>, lifetime = recordLifetime) {
    const isOther = session.claim(user.id)
    USERINFO.value = {
      ...user,
      points: asNumber(user.points ?? user.point),
      productions: Math.trunc(asNumber(user.productions)),
      level: asNumber(user.level),
    }
    setWithRoom('USERINFO', USERINFO.value, lifetime)
    if (isOther) app.restart()
  }

  function setUserInfo(user: Partial<UserInfo>, lifetime?: number) {
    storeUserInfo(user, lifetime)
    void apiClient.refreshEmailLoginStatus()
  }

  function initUserInfo() {
    getToken()
    const user = localStore.get<UserInfo>('USERINFO')
    if (user) setUserInfo(user)
  }

  /** An answer may be about someone who has signed out meanwhile, perhaps in another browser tab. */
  function isStillSignedIn(token: string | null) {
    session.follow()
    return getToken() === token
  }

  /**
   * Reads the user's record anew, at most once in 3 seconds for one login. With `hasChanged` it is read at once: the
   * user has just changed it, and pages would show the old one. `silent`: an ended login opens nothing.
   */
  async function getUserInfo({ hasChanged = false, silent = false } = {}) {
    const token = getToken()
    if (!hasChanged && token === lastRefresh.token && Date.now() - lastRefresh.at < 3000) return
    const refresh = (lastRefresh = { token, at: Date.now() })

    const { data } = await apiClient
      .get<AccountInfo>('Tenant.Info', {}, { silent: true, timeout: 15_000 })
      .catch((error: unknown) => {
        // Nobody waits for the record, but all need their login.
        if (!silent && !hasChanged && hasLoginEnded(error)) apiClient.raiseLoginPopup()
        throw error
      })
    // An older answer may not know of the change yet.
    if (!data?.user || refresh !== lastRefresh || !isStillSignedIn(token)) return
    const user = { ...USERINFO.value, ...data.user }
    setUserInfo({
      ...user,
      avatar: siteConfig.fullUrl(user.avatar),
      tenant_code: data.tenant?.tenant_code ?? '',
      tenant_name: data.tenant?.tenant_name ?? '',
    })
  }

  const told = shallowRef<{ token: string | null; points?: number; asked: number }>({ token: null, asked: 0 })
  /**
   * The user's points; undefined until the service has told them to this login. No order stands on those of the record,
   * which may be a month old.
   */
  const points = computed(() => (told.value.token === TOKEN.value ? told.value.points : undefined))
  let timesAsked = 0

  /** Reads the points anew. Never rejects: when the service does not tell them, what is known stays. */
  async function getUserBalance(): Promise<number | undefined> {
    if (!hasLogin()) return undefined
    const token = getToken()
    const asked = ++timesAsked
    const answer = await apiClient
      .get<PointsBalance>('Video.GetBalance', {}, { silent: true, timeout: 15_000 })
      .catch(() => undefined)
    if (answer?.code !== 200 || !answer.data) return undefined
    const { balance, productions } = answer.data
    const points = asText(balance) ? asNumber(balance) : undefined
    // An older answer may not know of the last order.
    if (asked < told.value.asked || !isStillSignedIn(token)) return points
    if (points !== undefined) told.value = { token, points, asked }
    const record = USERINFO.value
    if (record)
      storeUserInfo({
        ...record,
        points: points ?? record.points,
        productions: asNumber(productions, record.productions),
      })
    return points
  }

  const getMemberInfo = () => memberLevels[USERINFO.value?.level ?? 0] ?? memberLevels[0]!
  const isLifetimeMember = () => USERINFO.value?.level === 4

  return {
    TOKEN,
    setToken,
    USERINFO,
    setUserInfo,
    getToken,
    clearUserInfo,
    initUserInfo,
    hasLogin,
    getUserInfo,
    points,
    getUserBalance,
    getMemberInfo,
    isLifetimeMember,
    OWNER,
    account,
    isOwner,
  }
})
