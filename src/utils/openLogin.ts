import { pageStack } from '@/shell/pages'

export const loginRoute = 'pages/user/login'

/** Opens the login page, unless the user is already there. Any number of callers may ask at once. */
export function openLogin() {
  const isOpen = pageStack.pages.some(({ route }) => route === loginRoute)
  if (!isOpen) void pageStack.open(`/${loginRoute}`).catch(() => undefined)
}
