import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { openPage } from '@/utils/page'

/** Stands in front of what needs a session. */
export function useLoginGate() {
  const user = useUserStore()

  /** Runs the action, or opens the route; signed out, the login page opens and nothing else happens. */
  function withLogin(action: (() => unknown) | string) {
    if (!user.hasLogin()) return openLogin()
    if (typeof action === 'string') openPage(action)
    else void action()
  }
  return { withLogin }
}
