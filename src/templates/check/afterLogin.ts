import { watch } from 'vue'
import { loginRoute } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'

let stopWaiting = () => {}

/**
 * Asks for a login and runs `action` once the user is signed in and back on this page. Only the newest action waits.
 * It is dropped when the page closes or when the user comes back without a login: by then they do something else.
 */
export function runAfterLogin(action: () => void) {
  stopWaiting()
  // A second tap may arrive while the login page is already sliding in.
  const pageId = pageStack.pages.filter(({ route }) => route !== loginRoute).at(-1)?.id ?? ''
  const isBack = () => pageStack.top?.id === pageId

  function resume() {
    stopWaiting()
    if (useUserStore().hasLogin()) action()
  }

  // A login popup leaves the page on top; the login page covers it and closes some time after the login.
  const stopListening = events.on('loginSuccess', () => isBack() && resume())
  const stopWatching = watch(
    () => pageStack.top?.id,
    () => {
      if (isBack()) resume()
      else if (!pageStack.isOpen(pageId)) stopWaiting()
    },
  )
  stopWaiting = () => {
    stopListening()
    stopWatching()
  }
  events.emit('showLogin')
}
