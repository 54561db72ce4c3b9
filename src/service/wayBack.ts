import { dialogs } from '@/shell/dialogs'
import { pageNav } from '@/utils/page'
import { useSession } from './session/session'

/** Whether the user could not sign in again: an account that was registered with a name alone has no way back. */
export function lacksWayBack(): boolean {
  const user = useSession().USERINFO
  return user !== null && !user.phone && !user.email && !user.openid
}

/** Offers to bind the phone number by which the user can sign in again. */
export const offerWayBack = () => pageNav.open('/pages/user/bind-phone?for=login')

/**
 * Warns users who would lose their account, or what they are about to put into it. Answers whether they go on;
 * otherwise they can bind their phone number.
 */
export async function mayLoseAccount(title: string, confirmText: string): Promise<boolean> {
  if (!lacksWayBack()) return true
  const { confirm, isLeft } = await dialogs.modal({
    title,
    content:
      '当前账号没有绑定手机号，退出或登录过期后无法再次登录，其中的积分和作品也无法找回。请先绑定手机号。',
    confirmText,
    confirmColor: '#EF4444',
    cancelText: '去绑定',
  })
  if (!confirm && !isLeft) offerWayBack()
  return confirm
}
