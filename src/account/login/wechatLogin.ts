/*
 * Signs in with the identity that WeChat hands over, and puts failures into words.
 * signInWithWechat throws or returns undefined for an outdated attempt; useLoginFlow passes what
 * is thrown to a teller such as tellWechatFailure, which separates failures of the phone from
 * those of the service.
 */
import { failureText } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { phone } from '@/shell/phone'
import { uiKit } from '@/utils/uiKit'
import { requestLogin } from './login'
import { askOtherApp } from './otherApp'
import type { LoginAttempt } from './useLoginFlow'

export async function signInWithWechat({ isNewest, release }: LoginAttempt, invite_code: string) {
  const identity = await askOtherApp(phone.signInWithWechat, release)
  const { code = '', openid = '', unionid = '', accessToken: access_token = '' } = identity
  // Either a code or openid and access token together will do; an openid alone counts as empty.
  if (!code && !(openid && access_token)) throw new ShellFailure('signInWithWechat', 'empty')
  console.log('[微信登录] 已授权')
  // Checked before the request, so an overtaken login does not reach the service.
  if (!isNewest()) return undefined
  return requestLogin('Tenant.WxLogin', { type: 'app', code, openid, unionid, access_token, invite_code })
}

/**
 * The first match wins. The empty reason must stay last: every text ends with it, so the lookup
 * always finds an entry.
 */
const reasons: [string, string][] = [
  ['not installed', '请先安装微信客户端'],
  ['outdated', '微信版本过低，请升级微信后重试'],
  ['not available', '微信登录暂不可用，请使用手机验证码登录'],
  ['empty', '获取授权失败，请重试'],
  ['', '微信登录失败，请重试'],
]

/** `prefix` stands before what the service says. */
export function tellWechatFailure(error: unknown, prefix = '微信登录失败: ') {
  if (wasCancelled(error)) return
  console.warn('[微信登录] 失败', error)
  if (error instanceof ShellFailure) {
    return uiKit.toast(reasons.find(([reason]) => error.errMsg.endsWith(reason))![1])
  }
  const text = failureText(error, '请重试')
  if (text.includes('微信开放平台未配置')) {
    void dialogs.modal({
      title: '微信登录配置缺失',
      content:
        '请在后台【APP配置】中填写微信开放平台的 AppID 和 AppSecret。\n\n如尚未申请，请前往微信开放平台官网注册移动应用。',
      confirmText: '知道了',
      showCancel: false,
    })
  } else if (text.includes('微信登录未启用')) {
    uiKit.toast('微信登录未启用，请在后台开启')
  } else if (text) {
    uiKit.toast(prefix + text)
  }
}
