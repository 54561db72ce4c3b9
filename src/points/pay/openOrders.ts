import { ownNote } from '@/service/session/ownNote'
import type { ApplePurchase } from '@/shell/phone'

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
  /** A parent must allow it first. */
  isDeferred?: boolean
  /** The user knows of it, and has paid another one all the same. */
  isSetAside?: boolean
}

const day = 86_400_000
export const isRecent = ({ askedAt }: OpenOrder) => askedAt > Date.now() - 600_000

const note = ownNote<{ orders: OpenOrder[] }>('OPEN_ORDERS', { outlivesLogin: true })

const open = ({ orders = [] }: { orders?: OpenOrder[] }) =>
  orders.filter(({ askedAt, purchase }) => purchase || askedAt > Date.now() - day)
const all = () => open(note.read())

/** Answers whether the orders outlive a reload. */
function change(update: (orders: OpenOrder[]) => OpenOrder[]): boolean {
  const kept = note.change((now) => {
    const orders = update(open(now))
    return orders.length ? { orders } : undefined
  })
  return kept !== false
}

/** The orders of this account whose payment is open, the newest first. */
export const openOrders = {
  all,
  find: (id: string) => all().find((order) => order.id === id),
  /** One that has been paid, or may have been just now, so that its points are still to come. */
  awaited: () => all().find((order) => order.isCharged || (isRecent(order) && !order.isSetAside)),
  /** Call it just before the phone asks for money. False: nothing can be written down, so nobody may be asked. */
  open(order: OrderName): boolean {
    const without = (orders: OpenOrder[]) => orders.filter(({ id }) => id !== order.id)
    const isKept = change((orders) => [{ ...order, askedAt: Date.now() }, ...without(orders)])
    if (!isKept) change(without)
    return isKept
  },
  note(id: string, news: Partial<OpenOrder>) {
    change((orders) => orders.map((order) => (order.id === id ? { ...order, ...news } : order)))
  },
  close(id: string) {
    change((orders) => orders.filter((order) => order.id !== id))
  },
}
