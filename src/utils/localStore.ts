import { storage } from '@/shell/storage'

export interface StorageEntry<Data = unknown> {
  data: Data
  /** Milliseconds; null: never. */
  expiresAt: number | null
}

const memory = new Map<string, StorageEntry>()

export const storageKey = (key: string) => (key.startsWith('KEY_BOT_') ? key : `KEY_BOT_${key}`)

/** What the app remembers between runs. What it has read or written once, it answers from memory. */
export const localStore = {
  /** Without `seconds`, or with 0, the value never expires. Answers whether it outlives a reload. */
  set(key: string, data: unknown, seconds?: number) {
    const entry = { data, expiresAt: seconds ? Date.now() + seconds * 1000 : null }
    memory.set(storageKey(key), entry)
    return storage.set(storageKey(key), entry)
  },
  get<Data = unknown>(key: string): Data | null {
    const entry =
      memory.get(storageKey(key)) ?? (storage.get(storageKey(key)) as StorageEntry | null | undefined)
    if (!entry) return null
    if (entry.expiresAt && Date.now() > entry.expiresAt) {
      localStore.remove(key)
      return null
    }
    memory.set(storageKey(key), entry)
    return (entry.data as Data) ?? null
  },
  /** When a value that is there runs out, in milliseconds. */
  endOf: (key: string) =>
    (localStore.get(key) !== null && memory.get(storageKey(key))?.expiresAt) || Infinity,
  /** As it is stored now: another tab may have changed it. */
  getNow<Data = unknown>(key: string): Data | null {
    memory.delete(storageKey(key))
    return localStore.get<Data>(key)
  },
  remove(key: string) {
    memory.delete(storageKey(key))
    storage.remove(storageKey(key))
  },
  /** Call it after a change that went past this store. */
  clearMemoryCache: () => memory.clear(),
}
