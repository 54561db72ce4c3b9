import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import { uiKit } from '@/utils/uiKit'

/**
 * Anyone can send a link that signs in, so a user who is signed in is asked first: otherwise their next payment would
 * go to somebody else's account.
 */
export async function agreesToSwitch(): Promise<boolean> {
  if (!useUserStore().hasLogin()) return true
  const { confirm } = await dialogs.modal({
    title: '切换账号',
    content: '此链接会登录另一个账号，当前账号将退出。确定切换吗？',
    confirmText: '切换',
    cancelText: '保持当前账号',
  })
  return confirm
}

/** Signs in with the token of a link. */
export async function signInWithLink(token: string | undefined) {
  if (!token) return
  uiKit.replaceUrlParam('token', '')
  const user = useUserStore()
  const isOther = user.hasLogin() && user.getToken() !== token
  if (isOther && !(await agreesToSwitch())) return
  if (user.getToken() !== token) user.clearUserInfo()
  user.setToken(token)
  // The page was drawn for the account before.
  if (isOther && pageStack.top) void pageStack.relaunch(pageStack.top.fullPath)
  await user.getUserInfo().catch(() => undefined) // The service client has told the user.
}
