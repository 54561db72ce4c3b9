import { textsOf } from '@/components/vk-order-status/receipt'
import { pageStack } from '@/shell/pages'
import { useUserStore } from '@/stores/user'
import { openOrders } from '@/utils/pay/openOrders'
import { collectPurchases, followOrder, isPaid } from '@/utils/pay/orderStatus'
import { isShop } from '@/utils/pay/shop'
import { uiKit } from '@/utils/uiKit'

let isDelivering = false

/** What Apple has charged and the service does not know yet reaches it now, and the user hears of it. */
export async function deliverPurchases() {
  if (isDelivering || !useUserStore().account) return
  isDelivering = true
  try {
    await collectPurchases()
    for (const order of openOrders.all()) {
      // The shops look at every open order themselves.
      if (!order.purchase || isShop(pageStack.top)) continue
      const known = await followOrder(order)
      if (isPaid(known)) uiKit.toast(textsOf(known, order.type).desc)
    }
  } catch (error) {
    console.warn('[支付]', error)
  } finally {
    isDelivering = false
  }
}
