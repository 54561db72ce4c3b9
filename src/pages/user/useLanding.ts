import { ref } from 'vue'
import { onPageShow, onPageUnload, usePage } from '@/shell/hooks'
import { pageStack } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { leaveLogin } from '@/utils/openLogin'

/** When the login page closes by itself. */
export function useLanding() {
  const page = usePage()
  const isLeaving = ref(false)

  /** The user still reads that the login went well. */
  function leaveSoon() {
    isLeaving.value = true
    setTimeout(leave, 500)
  }
  function leave() {
    // The user may have gone back already, or may be reading the agreement.
    if (pageStack.top?.id === page.id) leaveLogin()
  }
  onPageShow(() => isLeaving.value && leave())

  // Signed out, the user centre opens the login; it must not do so for whoever has just closed it.
  onPageUnload(() => storage.set('justReturnedFromLogin', '1'))

  return { isLeaving, leaveSoon }
}
