import { cacheKeepKeys } from '@/service/session/cachePurge'
import { clearableKeys, clearStored } from '@/service/session/ownThings'
import { useSession } from '@/service/session/session'
import type { ApplePurchase } from '@/shell/phone'
import { visitStorage } from '@/shell/storage'
import { localStore } from '@/utils/localStore'

/** 1: a membership, 2: points. */
export type OrderType = 1 | 2

export interface OrderName {
  id: string
  type: OrderType
}

/** An order for which the user has been asked for money, and nobody knows yet how that ended. */
export interface OpenOrder extends OrderName {
  /** Milliseconds. */
  askedAt: number
  /** The phone says that it is paid. */
  isCharged?: boolean
  /** Apple has taken the money. The service learns it from the receipt. */
  purchase?: ApplePurchase
  /** The user knows of it, and has paid another one all the same. */
  isSetAside?: boolean
}

const day = 86_400_000
export const isRecent = ({ askedAt }: OpenOrder) => askedAt > Date.now() - 600_000

/** What names its owner outlives a cleared cache, an update and the login of another account. */
const place = () => {
  const owner = useSession().OWNER ?? ''
  return { owner, key: `OPEN_ORDERS_${owner}` }
}

interface Stored {
  owner: string
  orders: OpenOrder[]
}

function all(): OpenOrder[] {
  const { key } = place()
  const { orders = [] } = localStore.get<Stored>(key) ?? (visitStorage.get(key) as Stored | undefined) ?? {}
  return orders.filter(({ askedAt, purchase }) => purchase || askedAt > Date.now() - day)
}

/**
 * Answers whether the orders outlive a reload. On a full phone they take the place of the caches; should even that not
 * do, they live as long as the browser's tab.
 */
function keep(orders: OpenOrder[]): boolean {
  const { owner, key } = place()
  const stored: Stored = { owner, orders }
  visitStorage.remove(key)
  if (!orders.length) {
    localStore.remove(key)
    return true
  }
  if (localStore.set(key, stored)) return true
  clearStored(clearableKeys(cacheKeepKeys))
  if (localStore.set(key, stored)) return true
  localStore.remove(key) // An older list would hide the new one.
  return visitStorage.set(key, stored)
}

/** The orders of this account whose payment is open, the newest first. */
export const openOrders = {
  all,
  find: (id: string) => all().find((order) => order.id === id),
  /** One that has been paid, or may have been just now, so that its points are still to come. */
  awaited: () => all().find((order) => order.isCharged || (isRecent(order) && !order.isSetAside)),
  /** Call it just before the phone asks for money. False: nothing can be written down, so nobody may be asked. */
  open(order: OrderName): boolean {
    const others = all().filter(({ id }) => id !== order.id)
    const isKept = keep([{ ...order, askedAt: Date.now() }, ...others])
    if (!isKept) keep(others)
    return isKept
  },
  note(id: string, news: Partial<OpenOrder>) {
    keep(all().map((order) => (order.id === id ? { ...order, ...news } : order)))
  },
  close(id: string) {
    keep(all().filter((order) => order.id !== id))
  },
}
