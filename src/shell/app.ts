import { net } from './net'
import { pageStack, parseQuery, type Query } from './pages'
import { typedPath } from './pages/address'
import { storage, visitStorage } from './storage'

/** How the app was opened or called back: the first page and the query of its link. */
export interface LinkOptions {
  /** Route without leading "/". */
  path: string
  query: Query
}

/** The running app itself. */
export interface ShellApp {
  /** The app that is installed on the phone, whose pages have an address of their own. False in a browser. */
  readonly isPhoneApp: boolean
  readonly version: { name: string; code: number }
  /** The link that the app was opened with; read before the page stack starts. */
  launchOptions(): LinkOptions
  quit(): void
  /** Leaves the app for another site, which may lead back. */
  leaveFor(url: string): void
  /** Begins anew on the same pages. From now on, the run that ends can neither send nor store anything. */
  restart(): void
  /** Whether a newer version can be installed. A browser always loads the newest one. */
  readonly canUpdate: boolean
  /** Runs after each return to the foreground, before the page in view hears of it. */
  onShow(listener: (options: LinkOptions) => void): void
  /** The app is out of sight, and the screen draws no frames. */
  readonly isHidden: boolean
  /** Runs when it gets out of sight. From then on, the phone may end it without another word. */
  onHide(listener: () => void): void
}

export const app: ShellApp = {
  isPhoneApp: false,
  version: { name: '4.5.8', code: 458 },
  canUpdate: false,
  launchOptions() {
    const [path = '', query = ''] = typedPath().split(/\?(.*)/s)
    // Links from outside may carry their parameters before the "#", too.
    return {
      path: path.replace(/^\//, ''),
      query: { ...parseQuery(location.search.slice(1)), ...parseQuery(query) },
    }
  },
  /** A browser closes only windows that a script has opened. */
  quit: () => window.close(),
  leaveFor: (url) => location.assign(url),
  restart() {
    // The browser takes a moment, and on a slow network the old page stays in sight.
    document.body.inert = true
    const never = () => Object.assign(new Promise<never>(() => undefined), { abort: () => undefined })
    const nothing = () => undefined
    Object.assign(net, { request: never, upload: never })
    for (const place of [storage, visitStorage]) Object.assign(place, { set: nothing, remove: nothing })
    location.reload()
  },
  onShow(listener) {
    document.addEventListener('visibilitychange', () => {
      const isVisible = document.visibilityState === 'visible'
      // A browser brings the app back as it was: no new link.
      if (isVisible) listener({ path: pageStack.top?.route ?? '', query: {} })
      pageStack.setForeground(isVisible)
    })
  },
  get isHidden() {
    return document.visibilityState === 'hidden'
  },
  onHide(listener) {
    document.addEventListener('visibilitychange', () => app.isHidden && listener())
  },
}
