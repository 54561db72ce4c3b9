import { ShellFailure } from './failure'

/** The phone and its window. Sizes are CSS pixels. */
export interface DeviceInfo {
  platform: 'ios' | 'android' | 'devtools' | 'windows' | 'mac' | 'linux'
  /** Maker and model as far as the platform tells them, in its own letter case. */
  manufacturer: string
  /** The area the app may draw on. */
  screenWidth: number
  screenHeight: number
  windowWidth: number
  /** `screenHeight` less the inset at the bottom (home indicator). */
  windowHeight: number
  /** The inset at the top: 0 in most browsers. */
  statusBarHeight: number
  /** The bar that pages draw below it. */
  titleBarHeight: number
}

export interface ShellDevice {
  info(): DeviceInfo
  /** "none" without a network, "unknown" where the platform does not tell. */
  networkType(): Promise<string>
  /** The three listeners return what ends them. */
  onNetworkChange(listener: (state: { isConnected: boolean; networkType: string }) => void): () => void
  onKeyboardHeight(listener: (height: number) => void): () => void
  copyText(text: string): Promise<void>
  /** What the user has copied, here or in another app. Fails where the phone keeps it from the app. */
  copiedText(): Promise<string>
  /** Whether the browser takes it. */
  openInBrowser(url: string): boolean
  /** Lets sounds play beside others and in spite of the mute switch, where the platform has such a choice. */
  mixAudio(): void
  /** Gives the bars around the app the page's ground, and letters that can be read on it. */
  matchBars(ground: string, isDark: boolean): void
}

let measures: ReturnType<typeof measure> | undefined
window.addEventListener('resize', () => (measures = undefined))

/** The style sheet knows the insets and the width of the page column; asking it costs a layout, so ask once. */
function measure() {
  const probe = document.createElement('div')
  probe.style.cssText =
    'position:fixed;visibility:hidden;width:var(--ui-page-width);min-height:var(--ui-nav-height);' +
    'padding:var(--ui-safe-top) 0 var(--ui-safe-bottom)'
  document.body.append(probe)
  const { width, minHeight, paddingTop, paddingBottom } = getComputedStyle(probe)
  const pixels = (text: string) => Math.round(parseFloat(text)) || 0
  const windowWidth = pixels(width) || window.innerWidth
  const statusBarHeight = pixels(paddingTop)
  const windowHeight = window.innerHeight - pixels(paddingBottom)
  const titleBarHeight = pixels(minHeight)
  probe.remove()
  return {
    screenWidth: windowWidth,
    screenHeight: window.innerHeight,
    windowWidth,
    windowHeight,
    statusBarHeight,
    titleBarHeight,
  }
}

function platformOf(agent: string): DeviceInfo['platform'] {
  if (/iPhone|iPad|iPod/.test(agent)) return 'ios'
  if (/Android/.test(agent)) return 'android'
  if (/Windows/.test(agent)) return 'windows'
  // A tablet that asks for desktop pages calls itself a Mac, but no Mac has a touch screen.
  if (/Macintosh/.test(agent)) return navigator.maxTouchPoints > 1 ? 'ios' : 'mac'
  return 'linux'
}

/** "Linux; Android 13; OPPO R11 Build/…; wv" tells the model behind the version, older browsers behind a language. */
const modelOf = (agent: string) =>
  /Android [^;)]*; (?:[a-z]{2}-[a-z]{2}; )?([^;)]+?)(?: Build|[;)])/i.exec(agent)?.[1] ?? ''

export const device: ShellDevice = {
  info() {
    const agent = navigator.userAgent
    measures ??= measure()
    return { platform: platformOf(agent), manufacturer: modelOf(agent), ...measures }
  },

  async networkType() {
    if (!navigator.onLine) return 'none'
    const { connection } = navigator as Navigator & { connection?: { type?: string } }
    return connection?.type ?? 'unknown'
  },

  onNetworkChange(listener) {
    const tell = async () =>
      listener({ isConnected: navigator.onLine, networkType: await device.networkType() })
    return listen(window, ['online', 'offline'], tell)
  },

  onKeyboardHeight(listener) {
    const view = window.visualViewport
    if (!view) return () => {}
    let last = 0
    return listen(view, ['resize', 'scroll'], () => {
      // A page that is zoomed in shows less of itself, too. iPhones also move the page up behind the keyboard.
      const hidden = window.innerHeight - view.offsetTop - view.height
      const height = view.scale > 1 ? 0 : Math.max(0, Math.round(hidden))
      if (height !== last) listener((last = height))
    })
  },

  async copyText(text) {
    try {
      await navigator.clipboard.writeText(text)
    } catch {
      copySelected(text) // Pages without https have no clipboard, but may copy what is selected.
    }
  },

  async copiedText() {
    try {
      return await navigator.clipboard.readText()
    } catch {
      throw new ShellFailure('copiedText', 'not allowed')
    }
  },

  openInBrowser(url) {
    const opened = window.open(url, '_blank')
    if (opened) opened.opener = null // The option "noopener" would keep from us whether it opened.
    return opened !== null
  },

  /** Browsers decide this themselves. */
  mixAudio() {},

  matchBars(ground) {
    document.querySelector('meta[name="theme-color"]')?.setAttribute('content', ground)
  },
}

function listen(target: EventTarget, names: string[], listener: () => void) {
  for (const name of names) target.addEventListener(name, listener)
  return () => names.forEach((name) => target.removeEventListener(name, listener))
}

function copySelected(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.style.cssText = 'position:fixed;opacity:0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw new ShellFailure('copyText', 'not allowed')
}
