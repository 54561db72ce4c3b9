/** The work of this run, and whether it goes on. */
const own = new Map<string, boolean>()
const ends = new Map<string, Promise<void>>()

/** Milliseconds until other tabs see what this one has stored. */
const arrival = 50

/** For browsers that know no locks, and pages without https. */
const turns = new Map<string, Promise<unknown>>()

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
    ends.set(name, hasEnded)
    // The browser frees the name when the tab is gone.
    navigator.locks?.request(name, () => hasEnded).catch(() => undefined)
    return () => {
      own.set(name, false)
      end()
    }
  },
  /** Resolves when the work has ended, or its tab with it. An old browser knows only this tab. */
  async whenEnded(name: string): Promise<void> {
    await ends.get(name)
    await navigator.locks?.request(name, () => undefined).catch(() => undefined)
  },
  /** Runs works of one name one after the other, also those of other tabs. A closed tab does not hold up the rest. */
  async inTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    if (navigator.locks)
      return new Promise((resolve, reject) => {
        const turn = async () => {
          const result = work()
          resolve(result)
          await result.catch(() => undefined)
          await new Promise((arrive) => setTimeout(arrive, arrival))
        }
        navigator.locks.request(name, turn).catch(reject)
      })
    const turn = (turns.get(name) ?? Promise.resolve()).then(work, work)
    turns.set(name, turn)
    return turn
  },
  /** What runs now, in any of the browser's tabs. An old browser knows only this one. */
  async names(): Promise<Set<string>> {
    const locks = await navigator.locks?.query().catch(() => undefined)
    const held = (locks?.held ?? []).map(({ name = '' }) => name)
    return new Set([...own.keys(), ...held].filter((name) => own.get(name) ?? true))
  },
}
