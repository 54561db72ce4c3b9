import { watch } from 'vue'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'
import { uiKit } from '@/utils/uiKit'
import { isRecent, type OpenOrder, openOrders } from './openOrders'
import { collectPurchases, followOrder, isPaid } from './orderStatus'
import { textsOf } from './receipt'
import { isShop } from './shop'

/** A page that is still loading hears nothing yet. */
async function pageOnTop() {
  const isReady = () => Boolean(pageStack.top?.ready)
  if (!isReady()) await new Promise((resolve) => watch(isReady, resolve, { once: true }))
}

let lastWatch = 0

/**
 * Asks how the open orders stand, the recent ones again and again for some minutes. When one turns out to be paid, its
 * user hears of it wherever they are by then; an unpaid one disturbs nobody.
 */
export async function watchOrders() {
  const thisWatch = ++lastWatch
  const user = useUserStore()
  if (!user.account) return
  await collectPurchases()
  let due = openOrders.all()
  for (let pause = 3000; due.length; pause *= 1.3) {
    await pageOnTop()
    if (thisWatch !== lastWatch || !user.account) return
    for (const order of due) {
      const known = await followOrder(order, { maxTry: 0 }).catch(() => ({}))
      if (isPaid(known)) tellPaid(known, order)
    }
    await new Promise((resolve) => setTimeout(resolve, pause))
    // A bank may have asked the user first, and Apple tells of the charge only now.
    await collectPurchases()
    due = openOrders.all().filter(isRecent)
  }
}

/** A shop ends the purchase as usual. */
function tellPaid(order: object, { type }: OpenOrder) {
  if (isShop(pageStack.top)) events.emit('order:paid', { order: { ...order }, type })
  else uiKit.toast(textsOf({ ...order }, type).desc)
}
