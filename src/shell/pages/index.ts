import { type Component, nextTick, shallowReactive, shallowRef, watch } from 'vue'
import { ShellFailure } from '../failure'
import { type Entry, followStack, startAddress, typedPath } from './address'

export interface RouteSettings {
  /** The page's code, loaded when the page is first opened. */
  page?: () => Promise<{ default: Component }>
  title?: string
  /** Place among the tab pages. */
  tab?: number
  /** The shell draws the page's bar, in this colour. Other pages draw their own. */
  bar?: 'white' | 'black'
  /** Opens like a dialog over the page beneath, which stays visible. */
  overlay?: boolean
  /** The page itself stands still; areas inside it scroll. */
  fixed?: boolean
  /** What a keyboard does to the page: shrink it (the default) or only cover it. */
  keyboard?: 'resize' | 'pan'
  /** Follows the phone when it is turned; all others stay upright. */
  rotates?: boolean
  background?: string
  /** There is no page behind the route yet, only a word that it will come. */
  isUnbuilt?: boolean
}

export type Query = Record<string, string>

export interface Page {
  /** Stable for as long as the page lives, also over a reload. */
  readonly id: string
  /** Without leading "/". */
  readonly route: string
  readonly query: Query
  /** With leading "/" and the query. */
  readonly fullPath: string
}

export interface PageHooks {
  show: () => unknown
  hide: () => unknown
  unload: () => unknown
  scroll: (position: { scrollTop: number }) => unknown
  reachBottom: () => unknown
  /** The pull-down sign stays until the returned promise ends. */
  pullDown: () => unknown
  /** True: the page has dealt with it and stays. */
  systemBack: () => unknown
  share: (card: ShareCard) => ShareCard
}

export interface ShareCard {
  title: string
  /** With leading "/" and the query: what a chat opens. */
  path: string
  /** The query alone: what a timeline, which knows the page, takes. */
  query: string
  imageUrl: string
}

export interface LivePage extends Page {
  fullPath: string
  readonly settings: RouteSettings
  readonly hooks: { [Name in keyof PageHooks]: Set<PageHooks[Name]> }
  /** Its code has been drawn, so its hooks can run. */
  ready: boolean
  /** In view, with the app in the foreground. */
  shown: boolean
}

/** How the next change of pages moves on the screen. */
export type Motion = 'push' | 'pop' | 'none'

let routes = new Map<string, RouteSettings>()
let foreground = true
let lastId = 0

const stack = shallowReactive<LivePage[]>([])
const tabs = shallowReactive(new Map<string, LivePage>())
const motion = shallowRef<Motion>('none')
/** The new page that is still moving in: until it stands, the one beneath stays visible. */
const arriving = shallowRef<string>()
const watchers = new Set<() => void>()

const top = (): LivePage | undefined => stack.at(-1)

/** Each part of a query is decoded here, and nowhere else. */
export function parseQuery(text: string): Query {
  const decode = (part: string) => {
    try {
      return decodeURIComponent(part)
    } catch {
      return part
    }
  }
  const pairs = text.split('&').filter(Boolean)
  return Object.fromEntries(
    pairs.map((pair) => {
      const [name = ''] = pair.split('=', 1)
      return [decode(name), decode(pair.slice(name.length + 1))]
    }),
  )
}

function splitUrl(url: string) {
  const [path = ''] = url.split('?', 1)
  return { route: path.replace(/^\/+/, ''), query: parseQuery(url.slice(path.length + 1)) }
}

function makePage(url: string, id = `${performance.timeOrigin}-${++lastId}`, outside: Query = {}): LivePage {
  const { route, query: own } = splitUrl(url)
  const query = { ...outside, ...own }
  return shallowReactive<LivePage>({
    id,
    route,
    query,
    fullPath: `/${url.replace(/^\/+/, '')}`,
    settings: routes.get(route)!,
    ready: false,
    shown: false,
    hooks: {
      show: new Set(),
      hide: new Set(),
      unload: new Set(),
      scroll: new Set(),
      reachBottom: new Set(),
      pullDown: new Set(),
      systemBack: shallowReactive(new Set<PageHooks['systemBack']>()),
      share: new Set(),
    },
  })
}

const homeRoute = () => [...routes.keys()][0]!

const guardId = 'guard'

/**
 * The browser's history entries for the stack. While something lies open on the only page, a second entry of that
 * page stands guard: without it, the back button would leave the app in place of closing what is open.
 */
function historyEntries(): Entry[] {
  const [first] = stack
  const needsGuard = stack.length === 1 && first!.hooks.systemBack.size > 0
  return needsGuard ? [first!, { id: guardId, fullPath: first!.fullPath }] : stack
}
const updateHistory = () => followStack(historyEntries())
watch(() => historyEntries().length, updateHistory)

/** Runs one hook. A mistake in it must not keep the others, or the stack, from going on. */
function runHook(page: LivePage, name: keyof PageHooks, run: () => unknown): unknown {
  const report = (error: unknown) => console.error(`[页面] ${page.route} ${name}`, error)
  try {
    const result = run()
    if (result instanceof Promise) result.catch(report)
    return result
  } catch (error) {
    report(error)
    return undefined
  }
}

export function runHooks<Name extends keyof PageHooks>(
  page: LivePage,
  name: Name,
  ...values: Parameters<PageHooks[Name]>
): unknown[] {
  return [...page.hooks[name]].map((hook) =>
    runHook(page, name, () => (hook as (...values: unknown[]) => unknown)(...values)),
  )
}

/** Whether the page has something to close before it closes itself. What came last goes first. */
const closesSomething = (page: LivePage) =>
  [...page.hooks.systemBack].reverse().some((hook) => runHook(page, 'systemBack', hook) === true)

function hide(page: LivePage) {
  if (!page.shown) return
  page.shown = false
  runHooks(page, 'hide')
}

function showTop() {
  const page = top()
  if (!page || !page.ready || page.shown || !foreground) return
  page.shown = true
  runHooks(page, 'show')
}

/** The one way in which the stack changes. */
function change(next: LivePage[], how: Motion, keepTabs = true) {
  const closed = [...stack].reverse().filter((page) => !next.includes(page))
  if (!keepTabs) {
    closed.push(...[...tabs.values()].filter((page) => !next.includes(page) && !closed.includes(page)))
    tabs.clear()
  }
  const before = top()
  motion.value = how
  arriving.value = how === 'push' ? next.at(-1)?.id : undefined
  stack.splice(0, stack.length, ...next)
  for (const page of next) if (page.settings.tab !== undefined) tabs.set(page.route, page)
  updateHistory()

  if (before && before !== top()) hide(before)
  for (const page of closed) if (tabs.get(page.route) !== page && page.ready) runHooks(page, 'unload')
  for (const watcher of watchers) watcher()
  showTop()
  return nextTick()
}

const settingsOf = (url: string) => routes.get(splitUrl(url).route)

function requirePage(operation: string, url: string, isTab?: boolean) {
  const { route } = splitUrl(url)
  const settings = settingsOf(url)
  if (!settings) throw new ShellFailure(operation, `no page "${route}"`)
  if (isTab !== undefined && isTab !== (settings.tab !== undefined))
    throw new ShellFailure(operation, `"${route}" is ${isTab ? 'no' : 'a'} tab page`)
}

const tabPage = (url: string) => tabs.get(splitUrl(url).route) ?? makePage(url)

/** A page named in the browser's history: the living one, or a new one that is drawn when it comes into view. */
function revive({ id, fullPath }: Entry): LivePage {
  const { route } = splitUrl(fullPath)
  return stack.find((page) => page.id === id) ?? tabs.get(route) ?? makePage(fullPath, id)
}

function browserMoved(entries: Entry[] | undefined, byGesture: boolean) {
  if (!entries) {
    const url = typedPath()
    const settings = settingsOf(url)
    if (!settings) updateHistory()
    else if (settings.tab === undefined) void change([...stack, makePage(url)], 'none')
    else void change([tabPage(url)], 'none')
    return
  }
  const page = top()
  const isBack = entries.length < historyEntries().length
  // What closes now may have needed the guard, so look again once it has closed.
  if (page && isBack && closesSomething(page)) return void nextTick(updateHistory)
  const pages = entries.filter(({ id }) => id !== guardId)
  if (isBack && pages.length === stack.length) return history.back()
  void change(pages.map(revive), isBack && !byGesture ? 'pop' : 'none')
}

export const pageStack = {
  /** The open pages; the last one is on top. */
  pages: stack as readonly LivePage[],
  /** Tab pages that were visited and are kept. */
  tabs: tabs as ReadonlyMap<string, LivePage>,
  motion,
  arriving,

  get top(): LivePage | undefined {
    return top()
  },
  isOpen: (id: string) =>
    stack.some((page) => page.id === id) || [...tabs.values()].some((page) => page.id === id),

  /** Begins with the page in the browser's address, or with the first route. */
  start(table: Record<string, RouteSettings>) {
    routes = new Map(Object.entries(table))
    const beforeReload = startAddress(browserMoved).filter(
      ({ id, fullPath }) => id !== guardId && settingsOf(fullPath),
    )
    const url = settingsOf(typedPath()) ? typedPath() : homeRoute()
    // Sites that lead back to a page put their parameters before the "#". They count once, and not after a reload.
    const first = () => makePage(url, undefined, parseQuery(location.search.slice(1)))
    void change(beforeReload.length ? beforeReload.map(revive) : [first()], 'none')
  },

  isBuilt: (url: string) => routes.get(splitUrl(url).route)?.isUnbuilt !== true,

  /** Fetches a page's code ahead, such as when a finger comes down on what opens it. */
  preload(url: string) {
    settingsOf(url)
      ?.page?.()
      .catch(() => undefined)
  },

  async open(url: string) {
    requirePage('open', url, false)
    await change([...stack, makePage(url)], 'push')
  },
  async replace(url: string) {
    requirePage('replace', url, false)
    await change([...stack.slice(0, -1), makePage(url)], 'none')
  },
  async relaunch(url: string) {
    requirePage('relaunch', url)
    await change([makePage(url)], 'none', false)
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
  setForeground(value: boolean) {
    foreground = value
    const page = top()
    if (foreground) showTop()
    else if (page) hide(page)
  },
  /** Runs after each change of the stack, before the new top page hears of it. */
  onChange(watcher: () => void) {
    watchers.add(watcher)
    return () => watchers.delete(watcher)
  },
}
