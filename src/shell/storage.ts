export interface ShellStorage {
  /** The stored value with the type it was stored with; undefined when there is none. */
  get(key: string): unknown
  /**
   * Answers whether the value was kept. It never stops the caller: what the browser does not take lives on in memory
   * until the app is closed.
   */
  set(key: string, value: unknown): boolean
  remove(key: string): void
  keys(): string[]
}

/**
 * Each value is kept as its JSON text, so that the text "1" does not come back as a number. `place` throws where the
 * browser blocks storage.
 */
function storageIn(place: () => Storage): ShellStorage {
  const untaken = new Map<string, string>()

  function attempt<Result>(use: (stored: Storage) => Result): Result | undefined {
    try {
      return use(place())
    } catch {
      return undefined
    }
  }

  return {
    get(key) {
      const text = untaken.get(key) ?? attempt((stored) => stored.getItem(key))
      if (text == null) return undefined
      try {
        return JSON.parse(text)
      } catch {
        return undefined // Not written by this app.
      }
    },
    set(key, value) {
      const text = JSON.stringify(value ?? null)
      try {
        place().setItem(key, text)
        untaken.delete(key)
        return true
      } catch (error) {
        untaken.set(key, text)
        console.warn('[存储]', key, error)
        return false
      }
    },
    remove(key) {
      untaken.delete(key)
      attempt((stored) => stored.removeItem(key))
    },
    keys: () => [...new Set([...(attempt(Object.keys) ?? []), ...untaken.keys()])],
  }
}

/** What the app remembers on this phone. */
export const storage = storageIn(() => localStorage)

/** What belongs to one visit: it outlives a reload and ends with the browser's tab. */
export const visitStorage = storageIn(() => sessionStorage)

/**
 * Runs after another browser tab has changed what the app remembers, with the key of it, or none when all was cleared.
 * Answers how to end it.
 */
export function onStoredElsewhere(listener: (key: string | null) => void) {
  const tell = ({ key }: StorageEvent) => listener(key)
  window.addEventListener('storage', tell)
  return () => window.removeEventListener('storage', tell)
}
