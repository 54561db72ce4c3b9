import { pageStack } from '@/shell/pages'
import { pageNav } from '@/utils/page'
import { untilPrivacyAgreed } from './session/privacy'
import { lacksWayBack, offerWayBack } from './wayBack'

export const loginRoute = 'pages/user/login'
export const webLoginRoute = 'pages/user/mobile-auth'

/** Opens the login page, or brings the open one to the front. Any number of callers may ask at once. */
export function openLogin() {
  const page = pageStack.pages.find(({ route }) => route === loginRoute)
  void (page ? pageStack.raise(page) : pageStack.open(`/${loginRoute}`)).catch(() => undefined)
}

/** Back to the page that the login covers, as the user left it. Typed addresses may have opened several logins. */
function leaveLoginPage() {
  const { pages } = pageStack
  let logins = 1
  while (pages.at(-1 - logins)?.route === loginRoute) logins++
  if (logins < pages.length) void pageStack.back(logins)
  else pageNav.switch('/pages/user/index')
}

const goHome = () => pageNav.reLaunch({ url: '/pages/index/index', success: askForWayBack })
async function askForWayBack() {
  await untilPrivacyAgreed()
  if (lacksWayBack()) offerWayBack()
}

/** Where the pages that sign in lead afterwards. */
const ways: Record<string, () => void> = {
  [loginRoute]: leaveLoginPage,
  'pages/user/sms-login': pageNav.back,
  'pages/user/register': goHome,
  [webLoginRoute]: goHome,
}
export const signsIn = (route: string) => Object.hasOwn(ways, route)

/** Closes the page on top, which has done its work. */
export const leaveLogin = () => (ways[pageStack.top?.route ?? ''] ?? pageNav.back)()
