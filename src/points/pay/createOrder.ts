import { askRecord } from '@/service/askService'
import { asText, isYes } from '@/utils/values'
import { normalizePayData, PaymentError } from '.'
import { paysWithApple } from './orderStatus'
import type { Goods, Shop } from './shop'

/** Orders a package. Resolves to the order's number and to what the phone must know to ask for the money. */
export async function createOrder({ method }: Shop, { id, iap_product_id }: Goods) {
  const isApple = paysWithApple()
  const request = { id, source: 'app', pay_type: isApple ? 'iap' : 'wechat' }
  const { order_id, product_id, pay_data } = await askRecord(method, request, { verb: 'post' })
  const order = asText(order_id)
  if (!isYes(order)) throw new PaymentError('创建订单失败，请重试')
  const input = isApple
    ? { product_id: asText(iap_product_id) || asText(product_id), order_id: order }
    : normalizePayData(pay_data)
  return { id: order, input }
}
