import { readRefusal } from '@/account/login/useInvitation'
import { dialogs } from '@/shell/dialogs'
import { pageNav } from '@/utils/page'

/** Whether a login failed because the account was never activated. The user can then go and do that. */
export function offerActivation(error: unknown): boolean {
  const { refusal, text } = readRefusal(error)
  if (refusal !== 3005 && !text.includes('未激活')) return false
  void askToActivate()
  return true
}

async function askToActivate() {
  const { confirm } = await dialogs.modal({
    title: '账号未激活',
    content:
      '本站已开启邀请注册，你的账号尚未通过邀请码激活，暂时无法登录。\n\n请在注册页输入邀请码完成激活。',
    confirmText: '去激活',
    cancelText: '取消',
  })
  if (confirm) pageNav.redirect('/pages/user/register')
}
