import { type Component, shallowReactive } from 'vue'

export interface RouteSettings {
  /** Fetches the page's code. */
  page?: () => Promise<{ default: Component }>
  /** The code, once it has come. */
  component?: Component
  title?: string
  /** Place among the tab pages. */
  tab?: number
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
  /** Tells it from a page that was closed a moment ago and has come back under the same `id`. */
  readonly key: number
  readonly settings: RouteSettings
  readonly hooks: { [Name in keyof PageHooks]: Set<PageHooks[Name]> }
  /** Its code has been drawn, so its hooks can run. */
  ready: boolean
  /** In view, with the app in the foreground. */
  shown: boolean
}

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

export function splitUrl(url: string) {
  const [path = ''] = url.split('?', 1)
  return { route: path.replace(/^\/+/, ''), query: parseQuery(url.slice(path.length + 1)) }
}

let lastKey = 0
export function makePage(
  url: string,
  settings: RouteSettings,
  { id, outside }: { id?: string; outside?: Query } = {},
): LivePage {
  const { route, query } = splitUrl(url)
  const key = ++lastKey
  return shallowReactive<LivePage>({
    id: id ?? `${performance.timeOrigin}-${key}`,
    key,
    route,
    query: { ...outside, ...query },
    fullPath: `/${url.replace(/^\/+/, '')}`,
    settings,
    ready: false,
    shown: false,
    hooks: {
      show: new Set(),
      hide: new Set(),
      unload: new Set(),
      scroll: new Set(),
      pullDown: new Set(),
      systemBack: shallowReactive(new Set<PageHooks['systemBack']>()),
      share: new Set(),
    },
  })
}

/** A page's code; what has come once is there at once. */
export async function loadCode(settings: RouteSettings): Promise<Component> {
  return (settings.component ??= (await settings.page!()).default)
}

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
export const closesSomething = (page: LivePage) =>
  [...page.hooks.systemBack].reverse().some((hook) => runHook(page, 'systemBack', hook) === true)
