import { ref, type Ref } from 'vue'
import { storage } from '@/shell/storage'

function read(key: string): string[] {
  try {
    const list: unknown = JSON.parse(String(storage.get(key)))
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

/** The voices that the user has starred on this phone. Pages with the same key share them. */
export function useStars(storageKey: string) {
  const stars: Ref<string[]> = ref(read(storageKey))

  function toggleStar(voice: string) {
    // Another page may have changed them meanwhile.
    const before = read(storageKey)
    stars.value = before.includes(voice) ? before.filter((star) => star !== voice) : [...before, voice]
    storage.set(storageKey, JSON.stringify(stars.value))
  }
  return { stars, toggleStar }
}
