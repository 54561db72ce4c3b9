import { pageNav } from '@/utils/page'
import { useSession } from './session/session'

/** An account may have been registered with a name alone. No page signs in by that, so nobody finds back to it. */
export function lacksWayBack(): boolean {
  const user = useSession().USERINFO
  return user !== null && !user.phone && !user.email && !user.openid
}

/** Offers to bind the phone number by which the user can sign in again. */
export const offerWayBack = () => pageNav.open('/pages/user/bind-phone?for=login')
