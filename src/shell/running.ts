/** The work of this run, and whether it goes on. */
const own = new Map<string, boolean>()

/** The browser cuts off all requests of a page that it leaves, and tells the page so before. */
let isLeaving = false
addEventListener('pagehide', () => (isLeaving = true))
addEventListener('pageshow', () => (isLeaving = false))

/** Work that ends with this run of the app: a reload, a closed tab or the phone can cut it off. */
export const running = {
  /** What fails now says nothing about the work. */
  isCutOff: () => isLeaving,
  /** Call what it answers when the work has ended. */
  start(name: string): () => void {
    let end!: () => void
    const hasEnded = new Promise<void>((resolve) => (end = resolve))
    own.set(name, true)
    // The browser frees the name when the tab is gone.
    navigator.locks?.request(name, () => hasEnded).catch(() => undefined)
    return () => {
      own.set(name, false)
      end()
    }
  },
  /** What runs now, in any of the browser's tabs. An old browser knows only this one. */
  async names(): Promise<Set<string>> {
    const locks = await navigator.locks?.query().catch(() => undefined)
    const held = (locks?.held ?? []).map(({ name = '' }) => name)
    return new Set([...own.keys(), ...held].filter((name) => own.get(name) ?? true))
  },
}
