import { ref } from 'vue'
import { dialogs } from '@/shell/dialogs'
import { onPageLoad } from '@/shell/hooks'
import { bindToken } from '@/utils/bindToken'
import { uiKit } from '@/utils/uiKit'

/** A WeChat user without an account, whom the next phone login joins to its account. */
export function useBindToken() {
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

  onPageLoad(async ({ bind_token: token }) => {
    if (token) uiKit.replaceUrlParam('bind_token', '')
    if (token && token !== bindToken.get() && (await agreesToBind())) bindToken.keep(token)
    read()
  })

  return { isWaiting, read, drop }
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
