/*
 * Signs in with the phone's Apple account: it makes sure that the phone offers the service,
 * fetches an identity token and trades it for a session's token at the service. Every step reports
 * trouble by throwing, and `tellAppleFailure` turns the kind of error into a dialog, a toast or
 * nothing.
 */
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { dialogs } from '@/shell/dialogs'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { phone } from '@/shell/phone'
import { uiKit } from '@/utils/uiKit'
import { asText, isRecord } from '@/utils/values'
import { requestLogin } from './login'
import { askOtherApp } from './otherApp'
import type { LoginAttempt } from './useLoginFlow'

/** Something that only the service's operator can mend, in words that the user can pass on. */
class AppleTrouble extends Error {
  constructor(
    readonly title: string,
    readonly content: string,
  ) {
    super(title)
  }
}

/**
 * Needs a phone that has `signInServices`; the call itself does not check.
 */
async function requireAppleService() {
  const services = await phone.signInServices!().catch((failure) => {
    console.error('[苹果登录] 登录服务初始化失败', failure)
    throw new AppleTrouble('登录服务初始化失败', `错误信息：\n${JSON.stringify(failure)}`)
  })
  if (services.includes('apple')) return
  const list = JSON.stringify(services)
  throw new AppleTrouble('苹果登录错误', `未找到苹果登录服务\n\n可用服务列表：${list}`)
}

export async function signInWithApple({ isNewest, release }: LoginAttempt) {
  await requireAppleService()
  // The token is kept out of `rest`, which is printed in the dialog below, and the log tells only
  // whether there is one.
  const { identityToken, ...rest } = await askOtherApp(phone.signInWithApple, release)
  const { openid, user } = rest
  console.log('[苹果登录] 凭证', identityToken ? '已获取' : '空', openid, user)
  if (!identityToken) {
    throw new AppleTrouble('登录凭证为空', `authResult完整数据：\n${JSON.stringify(rest, null, 2)}`)
  }
  // Another attempt may have begun while Apple's page was open; this one then sends nothing.
  if (!isNewest()) return undefined
  const who = isRecord(user) ? JSON.stringify(user) : asText(user)
  return requestLogin('Tenant.AppleLogin', { code: '', identity_token: identityToken, user: who })
}

/**
 * Cancellation comes first because it arrives as a `ShellFailure` too, and would otherwise open a
 * dialog. `requestLogin` is silent, so its refusals are shown here.
 */
export function tellAppleFailure(error: unknown) {
  if (wasCancelled(error)) return
  if (error instanceof ApiError) return showFailure(error, '苹果登录失败')
  if (error instanceof AppleTrouble) return tell(error)
  if (error instanceof ShellFailure) {
    const content = `错误码：${error.code ?? '未知'}\n\n错误信息：\n${JSON.stringify(error)}`
    return tell({ title: '苹果登录失败', content })
  }
  console.error('苹果登录回调异常:', error)
  uiKit.toast('登录异常，请重试')
}

const tell = ({ title, content }: Pick<AppleTrouble, 'title' | 'content'>) =>
  void dialogs.modal({ title, content, confirmText: '知道了', showCancel: false })
