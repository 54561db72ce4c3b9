import { pageStack } from '@/shell/pages'
import { pageNav } from '@/utils/page'
import { lacksWayBack, offerWayBack } from './wayBack'

export const loginRoute = 'pages/user/login'
export const webLoginRoute = 'pages/user/mobile-auth'

/** Opens the login page, unless the user is already there. Any number of callers may ask at once. */
export function openLogin() {
  const isOpen = pageStack.pages.some(({ route }) => route === loginRoute)
  if (!isOpen) void pageStack.open(`/${loginRoute}`).catch(() => undefined)
}

const goHome = () =>
  pageNav.reLaunch({ url: '/pages/index/index', success: () => lacksWayBack() && offerWayBack() })

/** Where the pages that sign in lead afterwards. */
const ways: Record<string, () => void> = {
  // Back to the page that the login covers, as the user left it.
  [loginRoute]: () => (pageStack.pages.length > 1 ? pageNav.back() : pageNav.switch('/pages/user/index')),
  'pages/user/sms-login': pageNav.back,
  'pages/user/register': goHome,
  [webLoginRoute]: goHome,
}
export const signsIn = (route: string) => Object.hasOwn(ways, route)

/** Closes the page on top, which has done its work. */
export const leaveLogin = () => (ways[pageStack.top?.route ?? ''] ?? pageNav.back)()
