import { nextTick, shallowReactive, shallowRef } from 'vue'
import { type LivePage, makePage, type Query, type RouteSettings, runHooks, splitUrl } from './page'

/** The open pages, and the one way in which they change. The screen and the browser's history follow. */

/** How the next change of pages moves on the screen. */
export type Motion = 'push' | 'pop' | 'none'

let routes = new Map<string, RouteSettings>()
let foreground = true

/** The last one is on top. */
export const stack = shallowReactive<LivePage[]>([])
/** Tab pages that were visited and are kept. */
export const tabs = shallowReactive(new Map<string, LivePage>())
export const motion = shallowRef<Motion>('none')
const watchers = new Set<() => void>()

export const top = (): LivePage | undefined => stack.at(-1)

export function setRoutes(table: Record<string, RouteSettings>) {
  routes = new Map(Object.entries(table))
}
export const homeRoute = () => [...routes.keys()][0]!
export const settingsOf = (url: string) => routes.get(splitUrl(url).route)

export const newPage = (url: string, known?: { id?: string; outside?: Query }) =>
  makePage(url, settingsOf(url)!, known)
export const tabPage = (url: string) => tabs.get(splitUrl(url).route) ?? newPage(url)

/** Runs after each change of the stack, before the new top page hears of it. */
export function onStackChange(watcher: () => void) {
  watchers.add(watcher)
  return () => watchers.delete(watcher)
}

function hide(page: LivePage) {
  if (!page.shown) return
  page.shown = false
  runHooks(page, 'hide')
}
export function showTop() {
  const page = top()
  if (!page || !page.ready || page.shown || !foreground) return
  page.shown = true
  runHooks(page, 'show')
}

export function setForeground(value: boolean) {
  foreground = value
  const page = top()
  if (foreground) showTop()
  else if (page) hide(page)
}

export function change(next: LivePage[], how: Motion, keepTabs = true) {
  const closed = [...stack].reverse().filter((page) => !next.includes(page))
  if (!keepTabs) {
    closed.push(...[...tabs.values()].filter((page) => !next.includes(page) && !closed.includes(page)))
    tabs.clear()
  }
  const before = top()
  motion.value = how
  stack.splice(0, stack.length, ...next)
  for (const page of next) if (page.settings.tab !== undefined) tabs.set(page.route, page)

  if (before && before !== top()) hide(before)
  for (const page of closed) if (tabs.get(page.route) !== page && page.ready) runHooks(page, 'unload')
  for (const watcher of watchers) watcher()
  showTop()
  return nextTick()
}
