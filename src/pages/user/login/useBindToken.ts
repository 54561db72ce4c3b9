import { ref } from 'vue'
import type { LoginResult } from '@/account/login/login'
import { bindToken } from '@/service/session/bindToken'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import { onPageLoad, usePage } from '@/shell/pages/hooks'
import { uiKit } from '@/utils/uiKit'

const explanations = {
  wechat:
    '该微信还未关联账号。请使用手机号 + 验证码登录，系统会自动把微信绑定到该手机号账号（下次可直接微信登录）。',
  apple:
    '该 Apple 账号还未关联账号。请使用手机号 + 验证码登录，系统会自动把 Apple 登录绑定到该手机号账号（下次可直接苹果登录）。',
}

/** A WeChat or Apple user without an account, whom the next phone login joins to its account. */
export function useBindToken() {
  const page = usePage()
  const isWaiting = ref(false)

  /** Empty when nobody waits, or not any more. */
  function read(): string {
    const token = bindToken.get()
    isWaiting.value = token !== ''
    return token
  }
  function drop() {
    bindToken.drop()
    read()
  }
  /** Asks for the phone login that is still missing. */
  function wait({ bind_token: token }: LoginResult, who: keyof typeof explanations) {
    if (token) bindToken.keep(token)
    read()
    if (pageStack.top?.id !== page.id) return
    const content = explanations[who]
    void dialogs.modal({ title: '绑定手机号', content, confirmText: '去填写', showCancel: false })
  }

  onPageLoad(async ({ bind_token: token }) => {
    if (token) uiKit.replaceUrlParam('bind_token', '')
    if (token && token !== bindToken.get() && (await agreesToBind())) bindToken.keep(token)
    read()
  })

  return { isWaiting, read, drop, wait }
}

/** Anyone can send a link with a token of their own. Their WeChat would then open the user's account. */
async function agreesToBind(): Promise<boolean> {
  const { confirm } = await dialogs.modal({
    title: '绑定微信',
    content:
      '此链接会把一个微信绑定到您登录的账号，之后用那个微信就能进入您的账号。如果不是您本人刚才的操作，请不要绑定。',
    confirmText: '绑定',
    cancelText: '不绑定',
  })
  return confirm
}
