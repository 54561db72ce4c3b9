import { getCurrentInstance, onUnmounted } from 'vue'
import { onStoredElsewhere, visitStorage } from '@/shell/storage'
import { localStore, type StorageEntry, storageKey } from '@/utils/localStore'
import { setWithRoom } from './cachePurge'
import { useSession } from './session'

/** Where something lies: on the phone, or, when that is full, in the browser's tab, which outlives a reload. */
export type Kept = 'phone' | 'visit' | false

interface NoteOptions<Content> {
  /** How long it lives after it was last written; otherwise as long as its owner has the app. */
  seconds?: number
  /**
   * It belongs to whoever has opened the page that makes it, also when their login ends there. What a visitor begins on
   * the page goes to whoever signs in next. Any other note is always the account's: after a sign-out it reads as empty,
   * while a late answer can still change it.
   */
  isOfPage?: boolean
  /** What no page shows, such as payments: they go on when their login ends. */
  outlivesLogin?: boolean
  /** What becomes of the account's own when its user has begun another one before signing in; it gives way if not told. */
  join?: (own: Content, begun: Content) => Content
}

/**
 * What an account has on this phone: texts, results, open orders. It names its owner, so it outlives a cleared cache, an
 * update and the login of another account, and is shown to nobody else.
 */
export function ownNote<Content extends object>(
  name: string,
  { seconds, isOfPage = false, outlivesLogin, join = (_, begun) => begun }: NoteOptions<Content> = {},
) {
  let opener = ''
  function whose(): string {
    const { OWNER, isOwner } = useSession()
    if (!isOfPage || isOwner) opener = OWNER ?? ''
    return opener
  }
  const keyOf = (owner: string) => `${name}_${owner}`
  /** Whoever has opened the page had not signed in. */
  let isVisitors = isOfPage && !whose()

  const expiry = () => (seconds ? Date.now() + seconds * 1000 : null)
  function fromVisit(key: string): Content | undefined {
    const { data, expiresAt } = (visitStorage.get(key) ?? {}) as Partial<StorageEntry<Content>>
    return data && (!expiresAt || expiresAt > Date.now()) ? data : undefined
  }
  /** As it lies there now: another tab may have written since. */
  function storedAt(key: string): Content | undefined {
    const data = fromVisit(key) ?? localStore.getNow<Content>(key)
    if (!data) return undefined
    const { owner: _, ...content } = data as Content & { owner: string }
    return content as unknown as Content
  }
  function stored(): Partial<Content> {
    const owner = whose()
    const own = storedAt(keyOf(owner))
    const begun = owner && useSession().isOwner ? storedAt(keyOf('')) : undefined
    if (!begun) return own ?? {}
    isVisitors = true
    write(begun)
    return storedAt(keyOf(owner)) ?? begun
  }
  /** What was begun before the login takes its place among the account's things. */
  function withOwn(begun: Content, owner: string): Content {
    isVisitors = false
    drop(keyOf(''))
    const own = storedAt(keyOf(owner))
    return own ? join(own, begun) : begun
  }
  function drop(key: string) {
    visitStorage.remove(key)
    localStore.remove(key)
  }

  const mayRead = () => isOfPage || outlivesLogin || useSession().isOwner
  const read = (): Partial<Content> => (mayRead() ? stored() : {})

  function write(content: Content): Kept {
    const owner = whose()
    const key = keyOf(owner)
    const data = { ...(owner && isVisitors ? withOwn(content, owner) : content), owner }
    // A visitor's things don't stay on the phone of somebody else.
    const isGuest = !owner && useSession().OWNER !== null
    visitStorage.remove(key)
    if (!isGuest && setWithRoom(key, data, seconds)) return 'phone'
    localStore.remove(key) // An older one would hide it.
    return visitStorage.set(key, { data, expiresAt: expiry() }) && 'visit'
  }

  /** Hands over what is there now, also what another tab has written, and keeps what comes back; nothing removes it. */
  function change(update: (now: Partial<Content>) => Content | undefined): Kept {
    const next = update(stored())
    // What was begun before the login is in it already.
    isVisitors &&= !whose()
    if (next) return write(next)
    drop(keyOf(whose()))
    return 'phone'
  }

  return {
    read,
    /** Answers where it is kept, if anywhere. On a full phone it takes the place of the caches. */
    write,
    change,
    remove: () => drop(keyOf(whose())),
    /** Runs after another tab has written or removed it, as long as the component lives that asks for it. */
    follow(listener: () => void) {
      const stop = onStoredElsewhere((key) => {
        if (!key || key === storageKey(keyOf(whose()))) listener()
      })
      if (getCurrentInstance()) onUnmounted(stop)
    },
  }
}
