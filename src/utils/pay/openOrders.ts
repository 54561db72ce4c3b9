import type { ApplePurchase } from '@/shell/phone'
import { useSession } from '@/stores/session'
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

/** What names its owner outlives a cleared cache, an update and the login of another account. */
const place = () => {
  const owner = useSession().OWNER ?? ''
  return { owner, key: `OPEN_ORDERS_${owner}` }
}

function all(): OpenOrder[] {
  const orders = localStore.get<{ orders: OpenOrder[] }>(place().key)?.orders ?? []
  return orders.filter(({ askedAt, purchase }) => purchase || askedAt > Date.now() - day)
}
function keep(orders: OpenOrder[]) {
  const { owner, key } = place()
  if (orders.length) localStore.set(key, { owner, orders })
  else localStore.remove(key)
}

/** The orders of this account whose payment is open, the newest first. */
export const openOrders = {
  all,
  find: (id: string) => all().find((order) => order.id === id),
  /** Call it just before the phone asks for money. */
  open(order: OrderName) {
    keep([{ ...order, askedAt: Date.now() }, ...all().filter(({ id }) => id !== order.id)])
  },
  note(id: string, news: Partial<OpenOrder>) {
    keep(all().map((order) => (order.id === id ? { ...order, ...news } : order)))
  },
  close(id: string) {
    keep(all().filter((order) => order.id !== id))
  },
}
