import { pageStack } from '@/shell/pages'

/** A page that replies of the service lead to. However many ask for it, it is open once. */
export function noticePage(route: string) {
  let closedUntil = 0

  return {
    async open() {
      const isOpen = pageStack.pages.some((page) => page.route === route)
      if (isOpen || Date.now() < closedUntil) return
      closedUntil = Infinity
      try {
        await pageStack.open(`/${route}`)
        closedUntil = Date.now() + 1000
      } catch (error) {
        closedUntil = 0
        console.warn(`[请求] ${route}`, error)
      }
    },
    reset() {
      closedUntil = 0
    },
  }
}
