import { useUserStore } from '@/service/user'
import { onPageShow } from '@/shell/pages/hooks'

/** Runs each time the page shows to a signed-in user. What it tells may be from yesterday, or from before the login. */
export function whenSignedIn(load: () => unknown) {
  const user = useUserStore()
  onPageShow(() => user.hasLogin() && load())
}
