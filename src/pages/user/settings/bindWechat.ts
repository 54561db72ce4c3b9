/*
 * Binds a WeChat identity to the signed-in account and tells the user how it went. The phone gives
 * the identity, the service stores the binding, and every failure on the way ends in
 * `tellFailure`, which picks the words. The user's details are then fetched again whatever the
 * outcome.
 */
import { loginTimeout } from '@/account/login/login'
import { askWechat } from '@/account/login/wechatIdentity'
import { askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { withLoading } from '@/shell/dialogs/loading'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'

/** Ties the WeChat of this phone to the account: whoever uses it can then sign in with it. */
export async function bindWechat() {
  const user = useUserStore()
  // Noted before the wait, so that a change of account can be noticed after it.
  const token = user.getToken()
  try {
    await withLoading('绑定中...', async ({ signal, letGo }) => {
      const { code = '', openid = '', accessToken = '', unionid } = await askWechat()
      // The user may have given up meanwhile, or somebody else may have signed in.
      if (signal.aborted || user.getToken() !== token) throw new ShellFailure('bindWechat', 'cancel')
      letGo()
      if (!code && !openid) throw new ApiError('获取授权失败，请重试')
      // A code is sent alone; without one, the openid and what came with it take its place.
      const identity = code ? { code } : { code, openid, access_token: accessToken, unionid }
      const body = { ...identity, tenant_code: siteConfig.tenantCode(), type: 'app' }
      await askService('Tenant.BindWechat', body, { verb: 'post', timeout: loginTimeout })
    })
    uiKit.toast('绑定成功', 'success')
  } catch (error) {
    tellFailure(error)
  } finally {
    // Runs after a failure or a cancel too. Its own failure is swallowed, as the user has already
    // been told the result.
    user.getUserInfo({ hasChanged: true }).catch(() => undefined)
  }
}

/**
 * The first match wins. The last pattern fits any text, so it must stay last, and a reason is
 * always found.
 */
const reasons: [RegExp, string][] = [
  [/not installed$/, '请先安装微信'],
  [/not available$/, '请在手机应用中绑定微信'],
  [/^/, '微信授权失败，请确保微信已更新到最新版本'],
]

function tellFailure(error: unknown) {
  // Must come first: the cancel thrown above is a `ShellFailure` too and would otherwise show a
  // toast.
  if (wasCancelled(error)) return
  if (error instanceof ShellFailure) {
    console.error('[微信绑定]', error.errMsg)
    uiKit.toast(reasons.find(([reason]) => reason.test(error.errMsg))![1])
  } else if (error instanceof ApiError && error.message.includes('已绑定')) {
    uiKit.toast('该微信已被其他账号绑定')
  } else showFailure(error, '绑定失败')
}
