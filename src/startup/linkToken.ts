import { apiClient } from '@/service/http'
import { detectLoginExpiry } from '@/service/http/reply'
import { untilPrivacyAgreed } from '@/service/session/privacy'
import { type UserInfo, useUserStore } from '@/service/user'
import { lacksWayBack, mayLoseAccount } from '@/service/wayBack'
import { dialogs } from '@/shell/dialogs'
import { net } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { visitStorage } from '@/shell/storage'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText } from '@/utils/values'

/** Whom a login belongs to; each is "" when the service does not tell. */
interface Holder {
  id: string
  name: string
}
export const holderOf = ({ id, nickname }: Partial<UserInfo> = {}): Holder => ({
  id: asText(id),
  name: asText(nickname),
})

/** Whom a token signs in; nothing for one that has ended. */
export async function accountOf(token: string): Promise<Holder | undefined> {
  const url = apiClient.buildUrl('Tenant.Info', { token })
  const reply = await net.request({ url, timeout: 8000 }).catch(() => undefined)
  if (detectLoginExpiry(reply?.data)) return undefined
  return holderOf(asRecord(asRecord(asRecord(reply?.data).data).user))
}

/**
 * Anyone can send a link that signs in, so whoever did not sign in last on this phone is asked first: otherwise their
 * next payment would go to somebody else's account. Who signs in by their own wish is asked only about an account to which
 * nothing leads back.
 */
export async function agreesToSwitch(account: Holder | undefined, isOwnWish = false): Promise<boolean> {
  if (!account) {
    uiKit.toast('登录链接已失效，请重新获取')
    return false
  }
  const user = useUserStore()
  if (account.id && account.id === user.OWNER) return true
  const whose = account.name ? `账号“${account.name}”` : '另一个账号'
  if (user.hasLogin() && lacksWayBack())
    return mayLoseAccount(isOwnWish ? '登录会退出当前账号' : `此链接会登录${whose}`, '仍要登录')
  if (isOwnWish) return true
  const question = user.hasLogin()
    ? {
        title: '切换账号',
        content: `此链接会登录${whose}，当前账号将退出。确定切换吗？`,
        confirmText: '切换',
        cancelText: '保持当前账号',
      }
    : {
        title: '登录账号',
        content: `此链接会登录${whose}，之后的充值和兑换都会进入那个账号。确定登录吗？`,
        confirmText: '登录',
        cancelText: '不登录',
      }
  return (await dialogs.modal(question)).confirm
}

/** A reload must not lose the login of a link, and nobody should copy it with the address: it waits here for its answer. */
const waiting = 'link-token'
export function takeLinkToken(given?: string): string {
  if (!given) return asText(visitStorage.get(waiting))
  visitStorage.set(waiting, given)
  uiKit.replaceUrlParam('token', '')
  return given
}
export const dropLinkToken = () => visitStorage.remove(waiting)

/** Signs in with the token of a link. */
export async function signInWithLink(given?: string) {
  const token = takeLinkToken(given)
  if (!token) return
  // The only page that opens with the question about the privacy policy.
  if (pageStack.top?.route === 'pages/index/index') await untilPrivacyAgreed()
  const user = useUserStore()
  const page = pageStack.top?.fullPath
  const isOther = user.getToken() !== token
  const isWanted = !isOther || (await agreesToSwitch(await accountOf(token)))
  dropLinkToken()
  if (!isWanted) return
  if (isOther) user.clearUserInfo()
  user.setToken(token)
  // It was drawn for whoever was here before.
  if (isOther && page) void pageStack.relaunch(page)
  await user.getUserInfo().catch(() => undefined)
}
