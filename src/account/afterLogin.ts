import { watch } from 'vue'
import { ApiError, hasLoginEnded } from '@/service/http'
import { loginRoute } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'

let giveUp = () => {}

/**
 * Asks for a login and resolves to true once the user is signed in and back on this page. False when the page closes,
 * when they come back without a login, or when somebody asks after this: by then they do something else.
 */
function askForLogin(): Promise<boolean> {
  giveUp()
  // A second tap may arrive while the login page is already sliding in.
  const pageId = pageStack.pages.filter(({ route }) => route !== loginRoute).at(-1)?.id ?? ''
  const isBack = () => pageStack.top?.id === pageId

  return new Promise((resolve) => {
    function end(isSignedIn: boolean) {
      stopListening()
      stopWatching()
      resolve(isSignedIn)
    }
    const look = () => end(useUserStore().hasLogin())
    // A login popup leaves the page on top; the login page covers it and closes some time after the login.
    const stopListening = events.on('loginSuccess', () => isBack() && look())
    const stopWatching = watch(
      () => pageStack.top?.id,
      () => {
        if (isBack()) look()
        else if (!pageStack.isOpen(pageId)) end(false)
      },
    )
    giveUp = () => end(false)
    events.emit('showLogin')
  })
}

export const runAfterLogin = (action: () => void) =>
  void askForLogin().then((isSignedIn) => isSignedIn && action())

/** Several files may be on their way when the login ends: one new login is for all. */
let login: Promise<boolean> | undefined
const sharedLogin = () => (login ??= askForLogin().finally(() => (login = undefined)))

/** Stores a file. If the login has ended meanwhile, and its user signs in anew, it is stored then. */
export async function storeAfterLogin(store: () => Promise<string>): Promise<string> {
  try {
    return await store()
  } catch (error) {
    if (!hasLoginEnded(error)) throw error
    if (!useUserStore().hasLogin() && !(await sharedLogin()))
      throw new ApiError('登录已失效，请登录后重新选择文件')
    return store()
  }
}
