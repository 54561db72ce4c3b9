export interface ShellStorage {
  /** The stored value with the type it was stored with; undefined when there is none. */
  get(key: string): unknown
  /** What a full storage does not take is lost, and never stops the caller. */
  set(key: string, value: unknown): void
  remove(key: string): void
  keys(): string[]
}

/** Each value is kept as its JSON text, so that the text "1" does not come back as a number. */
export const storage: ShellStorage = {
  get(key) {
    const text = localStorage.getItem(key)
    if (text === null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return undefined // Not written by this app.
    }
  },
  set(key, value) {
    const text = JSON.stringify(value ?? null)
    try {
      localStorage.setItem(key, text)
    } catch (error) {
      console.warn('[存储]', key, error)
    }
  },
  remove: (key) => localStorage.removeItem(key),
  keys: () => Object.keys(localStorage),
}
