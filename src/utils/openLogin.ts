import { pageStack } from '@/shell/pages'
import { pageNav } from './page'

export const loginRoute = 'pages/user/login'

/** Opens the login page, unless the user is already there. Any number of callers may ask at once. */
export function openLogin() {
  const isOpen = pageStack.pages.some(({ route }) => route === loginRoute)
  if (!isOpen) void pageStack.open(`/${loginRoute}`).catch(() => undefined)
}

/** Back to the page that the login covers, as the user left it, or else to the user centre. */
export function leaveLogin() {
  if (pageStack.pages.length > 1) pageNav.back()
  else pageNav.switch('/pages/user/index')
}
