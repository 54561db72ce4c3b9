import { askRecord, askService } from '@/service/askService'
import { hasLoginEnded } from '@/service/http'
import { showAccountChange } from '@/service/showAccountChange'
import { device } from '@/shell/device'
import { type ApplePurchase, phone } from '@/shell/phone'
import { pause } from '@/utils/pause'
import { asNumber, type Fields } from '@/utils/values'
import { openOrders, type OrderName } from './openOrders'

/** Apple takes the money on iPhones, WeChat everywhere else. */
export const paysWithApple = () => device.info().platform === 'ios'

/** Only the service decides that an order is paid. */
export const isPaid = ({ status }: Fields) => asNumber(status) === 1

const verify = ({ receipt, orderId }: ApplePurchase) =>
  askService('TenantPointPackage.VerifyIapReceipt', { receipt, order_id: orderId }, { verb: 'post' })

const onTheirWay = new Map<string, Promise<unknown>>()

/**
 * Without it the service cannot know that Apple has charged. It goes out again until the order is paid, but never twice
 * at once.
 */
export async function sendReceipt(id: string) {
  const purchase = openOrders.find(id)?.purchase
  if (!purchase) return
  const sending = onTheirWay.get(id) ?? verify(purchase)
  onTheirWay.set(id, sending)
  try {
    await sending
  } catch (error) {
    console.warn('[IAP Debug] 收据验证失败（Apple已扣款，将由状态轮询确认）:', String(error))
  } finally {
    onTheirWay.delete(id)
  }
}

/** What the service knows of an order. A paid one is no longer open, and every page shows what came with it. */
async function readOrder({ id, type }: OrderName): Promise<Fields> {
  const order = await askRecord('TenantPointPackage.GetOrderStatus', { id, type })
  if (!isPaid(order)) return order
  const purchase = openOrders.find(id)?.purchase
  openOrders.close(id)
  if (purchase) phone.finishApplePurchase(purchase.id).catch(() => undefined)
  void showAccountChange()
  return order
}

interface Patience {
  /** Further requests after the first one. */
  maxTry?: number
  /** Milliseconds from an answer to the next request. */
  interval?: number
  signal?: AbortSignal
}

/** Asks for an order until it is paid or the tries have run out. A request without an answer counts as one. */
export async function followOrder(
  order: OrderName,
  { maxTry = 3, interval = 500, signal }: Patience = {},
): Promise<Fields> {
  await sendReceipt(order.id)
  for (let tries = 0; ; tries++) {
    const known = await readOrder(order).catch((error: unknown): Fields => {
      if (hasLoginEnded(error)) throw error
      return {}
    })
    if (isPaid(known) || tries >= maxTry || signal?.aborted) return known
    await pause(interval)
    if (signal?.aborted) return known
  }
}

/**
 * An order may seem to have ended before Apple charges: a bank or a parent was asked first. It is then open again, unless
 * it is another account's.
 */
async function isOwn(order: OrderName): Promise<boolean> {
  const { status } = await askRecord('TenantPointPackage.GetOrderStatus', { ...order }).catch(
    (): Fields => ({}),
  )
  return status !== undefined && openOrders.open(order)
}

/** Takes over what Apple has charged without the app hearing of it, such as when the phone had ended the app. */
export async function collectPurchases() {
  if (!paysWithApple()) return
  for (const purchase of await phone.unfinishedApplePurchases().catch(() => [])) {
    const { orderId: id, type } = purchase
    if (openOrders.find(id) || (await isOwn({ id, type }))) openOrders.note(id, { purchase, isCharged: true })
  }
}
