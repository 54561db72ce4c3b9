import { ShellFailure } from '../failure'
import { typedPath } from './address'
import { pagesBeforeReload, updateHistory } from './history'
import { type LivePage, loadCode, parseQuery, type RouteSettings, splitUrl } from './page'
import {
  change,
  homeRoute,
  motion,
  newPage,
  onStackChange,
  setForeground,
  setRoutes,
  settingsOf,
  showTop,
  stack,
  tabPage,
  tabs,
  top,
} from './stack'

export * from './page'

function requirePage(operation: string, url: string, isTab?: boolean) {
  const { route } = splitUrl(url)
  const settings = settingsOf(url)
  if (!settings) throw new ShellFailure(operation, `no page "${route}"`)
  if (isTab !== undefined && isTab !== (settings.tab !== undefined))
    throw new ShellFailure(operation, `"${route}" is ${isTab ? 'no' : 'a'} tab page`)
}

export const pageStack = {
  /** The open pages; the last one is on top. */
  pages: stack as readonly LivePage[],
  /** Tab pages that were visited and are kept. */
  tabs: tabs as ReadonlyMap<string, LivePage>,
  motion,
  get top(): LivePage | undefined {
    return top()
  },
  isOpen: (id: string) =>
    stack.some((page) => page.id === id) || [...tabs.values()].some((page) => page.id === id),
  /** Begins with the page in the browser's address, or with the first route. */
  start(table: Record<string, RouteSettings>) {
    setRoutes(table)
    const before = pagesBeforeReload()
    const url = settingsOf(typedPath()) ? typedPath() : homeRoute()
    // Sites that lead back to a page put their parameters before the "#". They count once, and not after a reload.
    const first = () => newPage(url, { outside: parseQuery(location.search.slice(1)) })
    void change(before.length ? before : [first()], 'none')
  },
  isBuilt: (url: string) => settingsOf(url)?.isUnbuilt !== true,
  /** Fetches a page's code ahead, such as when a finger comes down on what opens it. Whether it has come says the promise. */
  async preload(url: string): Promise<void> {
    const settings = settingsOf(url)
    if (settings?.page) await loadCode(settings).catch(() => undefined)
  },
  async open(url: string) {
    requirePage('open', url, false)
    await change([...stack, newPage(url)], 'push')
  },
  /** Brings an open page to the front; it stays as it is. */
  async raise(page: LivePage) {
    if (page !== top()) await change([...stack.filter((other) => other !== page), page], 'push')
  },
  async replace(url: string) {
    requirePage('replace', url, false)
    await change([...stack.slice(0, -1), newPage(url)], 'none')
  },
  async relaunch(url: string) {
    requirePage('relaunch', url)
    await change([newPage(url)], 'none', false)
  },
  async switchTab(url: string) {
    requirePage('switchTab', url, true)
    await change([tabPage(url)], 'none')
  },
  /** From the only page, the way back leads home. */
  async back(count = 1) {
    if (stack.length > 1) await change(stack.slice(0, Math.max(1, stack.length - count)), 'pop')
    else if (top()?.route !== homeRoute()) await change([tabPage(homeRoute())], 'none')
  },
  /** Changes one parameter in the address of the page on top; the page itself stays as it is. */
  replaceQuery(name: string, value: string) {
    const page = top()
    if (!page) return
    const rest = Object.entries(splitUrl(page.fullPath).query).filter(([key]) => key !== name)
    const query = [...rest, [name, value]]
      .map(([key, text]) => `${key}=${encodeURIComponent(text!)}`)
      .join('&')
    page.fullPath = `/${page.route}?${query}`
    updateHistory()
  },
  /** For the view that draws the pages: this page's hooks can run now. */
  setReady(page: LivePage) {
    page.ready = true
    showTop()
  },
  /** The app went to the background or came back. */
  setForeground,
  /** Runs after each change of the stack, before the new top page hears of it. */
  onChange: onStackChange,
}
