import { dialogs, type ModalOptions } from '@/shell/dialogs'
import { pageNav } from '@/utils/page'
import { useSession } from './session/session'

/** Whether the user could not sign in again: an account that was registered with a name alone has no way back. */
export function lacksWayBack(): boolean {
  const user = useSession().USERINFO
  return user !== null && !user.phone && !user.email && !user.openid
}

/** Offers to bind the phone number by which the user can sign in again. */
export const offerWayBack = () => pageNav.open('/pages/user/bind-phone?for=login')

/** Answers whether users go on all the same. Otherwise `help` leads them to what keeps their account. */
async function goOn(question: ModalOptions, help: () => unknown): Promise<boolean> {
  const { confirm, isLeft } = await dialogs.modal({ ...question, confirmColor: 'var(--ui-bad)' })
  if (!confirm && !isLeft) help()
  return confirm
}

/** Warns users who would lose their account, and answers whether they go on. */
export async function mayLoseAccount(title: string, confirmText: string): Promise<boolean> {
  if (!lacksWayBack()) return true
  const content =
    '当前账号没有绑定手机号，退出或登录过期后无法再次登录，其中的积分和作品也无法找回。请先绑定手机号。'
  return goOn({ title, content, confirmText, cancelText: '去绑定' }, offerWayBack)
}

/** The same for whoever is about to put something into an account that will be gone. `verb` says what they do. */
export async function mayLosePayment(verb: string): Promise<boolean> {
  const confirmText = `仍要${verb}`
  if (Number(useSession().USERINFO?.delete_status) !== 1)
    return mayLoseAccount(`${verb}前请先绑定手机号`, confirmText)
  const title = `${verb}前请先撤销注销`
  const content = '当前账号正在注销，冷静期满后会被永久删除，其中的积分和会员权益无法找回。'
  return goOn({ title, content, confirmText, cancelText: '去撤销' }, () =>
    pageNav.open('/pages/user/delete-account'),
  )
}
