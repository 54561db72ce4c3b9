import { visitStorage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'
import { cacheKeepKeys } from './cachePurge'
import { clearableKeys, clearStored } from './ownThings'
import { useSession } from './session'

/**
 * What the phone must not forget, such as an order that may be paid. It names its owner, so it outlives a cleared cache,
 * an update and the login of another account, who never sees it.
 */
export function ownNote<Content extends object>(name: string) {
  const place = () => {
    const owner = useSession().OWNER ?? ''
    return { owner, key: `${name}_${owner}` }
  }
  return {
    read(): Partial<Content> {
      const { key } = place()
      return localStore.get<Content>(key) ?? (visitStorage.get(key) as Content | undefined) ?? {}
    },
    /**
     * Answers whether it outlives a reload. On a full phone it takes the place of the caches; should even that not do,
     * it lives as long as the browser's tab.
     */
    write(content: Content): boolean {
      const { owner, key } = place()
      const stored = { owner, ...content }
      visitStorage.remove(key)
      if (localStore.set(key, stored)) return true
      clearStored(clearableKeys(cacheKeepKeys))
      if (localStore.set(key, stored)) return true
      localStore.remove(key) // An older one would hide it.
      return visitStorage.set(key, stored)
    },
    remove() {
      const { key } = place()
      visitStorage.remove(key)
      localStore.remove(key)
    },
  }
}
