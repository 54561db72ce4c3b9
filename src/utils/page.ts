import { pageStack } from '@/shell/pages'

/** The tab pages, in their order. */
export const tabPageRoutes = [
  '/pages/index/index',
  '/pages/works/index',
  '/pages/toolbox/index',
  '/pages/user/index',
]

export interface NavOptions {
  url: string
  success?: () => void
  /** Nothing opened. */
  fail?: () => void
  complete?: () => void
}

/** A route with leading "/" and an optional query, such as "/pages/works/detail?id=1". */
export type NavTarget = string | NavOptions

const currentRoute = () => `/${pageStack.top?.route ?? ''}`
const pathOf = (url: string) => url.split('?', 1)[0]!
const urlOf = (target: NavTarget) => (typeof target === 'string' ? target : target.url)
const isTab = (url: string) => tabPageRoutes.includes(pathOf(url))

/** Makes one move in the shell. A failed one is logged here; the caller hears of it by `fail`. */
async function go(name: string, move: (url: string) => Promise<void>, target: NavTarget) {
  const options: NavOptions = typeof target === 'string' ? { url: target } : target
  try {
    await move(options.url)
    options.success?.()
  } catch (error) {
    console.error(`$page.${name} fail:`, error)
    const { top } = pageStack
    // The stack is full: at least the page on top begins afresh.
    if (top && String(error).includes('limit')) void pageStack.replace(top.fullPath).catch(() => undefined)
    options.fail?.()
  } finally {
    options.complete?.()
  }
}

const toTab = (name: string, target: NavTarget) => {
  const path = pathOf(urlOf(target))
  if (path !== currentRoute()) void go(name, pageStack.switchTab, path)
}

/** The one way in which pages move between routes. A move to where the user already is does nothing. */
export const pageNav = {
  /** Opens a page on top, or switches to a tab page (without its query). The page on top takes a new query. */
  open(target: NavTarget) {
    const url = urlOf(target)
    if (isTab(url)) toTab('open', target)
    else if (pathOf(url) !== currentRoute()) void go('open', pageStack.open, target)
    else if (url !== currentRoute()) void go('open', pageStack.replace, target)
  },
  redirect(target: NavTarget) {
    const url = urlOf(target)
    if (url === currentRoute()) return
    if (isTab(url)) toTab('redirect', target)
    else void go('redirect', pageStack.replace, target)
  },
  /** Closes every page first. */
  reLaunch(target: NavTarget) {
    if (urlOf(target) !== currentRoute()) void go('reLaunch', pageStack.relaunch, target)
  },
  switch(target: NavTarget) {
    toTab('switch', target)
  },
  back() {
    void go('back', () => pageStack.back(), '')
  },
  /** Back to the form right beneath, with all that was typed there; from elsewhere it opens anew. */
  backTo(route: string) {
    if (`/${pageStack.pages.at(-2)?.route}` === route) this.back()
    else this.open(route)
  },
}

export const openPage = pageNav.open
