import { ref } from 'vue'
import { leaveLogin, loginRoute, signsIn } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { onPageShow, onPageUnload, usePage } from '@/shell/pages/hooks'
import { storage } from '@/shell/storage'

/** When a page that signs in closes by itself. */
export function useLanding() {
  const page = usePage()
  const isLeaving = ref(false)

  /** The user still reads that it went well. */
  function leaveSoon(ms = 500) {
    isLeaving.value = true
    setTimeout(leave, ms)
  }
  function leave() {
    // The user may have gone back already, or may be reading the agreement.
    if (pageStack.top?.id === page.id) leaveLogin()
  }
  // Another way to sign in lies above some of these pages.
  const user = useUserStore()
  const before = user.getToken()
  const hasSignedIn = () => signsIn(page.route) && user.hasLogin() && user.getToken() !== before
  onPageShow(() => (isLeaving.value || hasSignedIn()) && leave())

  // Signed out, the user centre opens the login; it must not do so for whoever has just closed it.
  if (page.route === loginRoute) onPageUnload(() => storage.set('justReturnedFromLogin', '1'))

  return { isLeaving, leaveSoon }
}
