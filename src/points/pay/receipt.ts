import { asNumber, asText, type Fields } from '@/utils/values'
import type { OrderType } from './openOrders'

/** What the two shops say about a paid order. */
const kinds = {
  point: {
    title: '充值成功',
    desc: '积分已到账，可立即使用',
    late: '支付已完成，积分稍后到账',
    lateDesc: '到账后可直接使用，无需再次支付',
    name: '充值套餐',
    points: '到账积分',
  },
  package: {
    title: '支付成功',
    desc: '会员权益已生效，可立即使用',
    late: '支付已完成，权益稍后生效',
    lateDesc: '生效后可直接使用，无需再次支付',
    name: '开通套餐',
    points: '赠送积分',
  },
}

/** The service's own word for the kind counts more than the shop that asks. */
export function textsOf({ type }: Fields, asked: OrderType) {
  if (type === 'point' || type === 'package') return kinds[type]
  return asked === 1 ? kinds.package : kinds.point
}

const amount = (value: unknown) => {
  const number = asNumber(value)
  return number > 0 ? String(Number(number.toFixed(2))) : ''
}

/** What was bought, as far as the service tells it. */
export function receiptRows(order: Fields, asked: OrderType): [label: string, value: string][] {
  const { name, points } = textsOf(order, asked)
  const price = amount(order.price)
  const rows: [string, string][] = [
    [name, asText(order.package_name)],
    [points, amount(order.points)],
    ['实付金额', price && `¥${price}`],
    ['订单号', asText(order.order_no)],
  ]
  return rows.filter(([, value]) => value)
}
