import { apiClient } from '@/service/http'
import { detectLoginExpiry } from '@/service/http/reply'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { net } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText } from '@/utils/values'

/** The id of the account that a token signs in: "" when the service does not tell, nothing for one that has ended. */
export async function accountOf(token: string): Promise<string | undefined> {
  const url = apiClient.buildUrl('Tenant.Info', { token })
  const reply = await net.request({ url, timeout: 8000 }).catch(() => undefined)
  if (detectLoginExpiry(reply?.data)) return undefined
  const { user } = asRecord(asRecord(reply?.data).data)
  return asText(asRecord(user).id)
}

/** Whether an account has signed in on this phone. Its login may have ended. */
const isInUse = () => useUserStore().hasLogin() || useUserStore().OWNER !== null

/**
 * Anyone can send a link that signs in, so whoever uses this phone with another account is asked first, also after its
 * login has ended: otherwise their next payment would go to somebody else's account.
 */
export async function agreesToSwitch(account: string | undefined): Promise<boolean> {
  if (account === undefined) {
    uiKit.toast('登录链接已失效，请重新获取')
    return false
  }
  const user = useUserStore()
  if (!isInUse() || (account && account === user.OWNER)) return true
  const question = user.hasLogin()
    ? {
        title: '切换账号',
        content: '此链接会登录另一个账号，当前账号将退出。确定切换吗？',
        confirmText: '切换',
        cancelText: '保持当前账号',
      }
    : {
        title: '登录其他账号',
        content: '此链接登录的不是您上次使用的账号，之后的充值会进入那个账号。确定登录吗？',
        confirmText: '仍要登录',
        cancelText: '不登录',
      }
  return (await dialogs.modal(question)).confirm
}

/** Signs in with the token of a link. */
export async function signInWithLink(token: string | undefined) {
  if (!token) return
  uiKit.replaceUrlParam('token', '')
  const user = useUserStore()
  const page = pageStack.top?.fullPath
  const isOther = isInUse() && user.getToken() !== token
  if (isOther && !(await agreesToSwitch(await accountOf(token)))) return
  if (user.getToken() !== token) user.clearUserInfo()
  user.setToken(token)
  // It was drawn for whoever was here before.
  if (isOther && page) void pageStack.relaunch(page)
  await user.getUserInfo().catch(() => undefined) // The service client has told the user.
}
