/*
 * Turns a raw order record into display text, falling back to a second field or a fixed label
 * where the first is empty.
 */
import { formatDateTime } from '@/utils/time'
import { asNumber, asText, type Fields } from '@/utils/values'

const unpaid = 0
const statuses: Record<number, { text: string; look: string }> = {
  [unpaid]: { text: '待支付', look: 'warn' },
  1: { text: '已支付', look: 'ok' },
  2: { text: '已完成', look: 'ok' },
  3: { text: '已取消', look: 'soft' },
  [-1]: { text: '已退款', look: 'bad' },
}

/** A membership that the user has ordered. */
export function readOrder(record: Fields) {
  // NaN matches no key and never equals `unpaid`, so an order without a status shows as 未知 instead
  // of passing for one that awaits payment.
  const status = asNumber(record.status, NaN)
  return {
    id: asText(record.id),
    name: asText(record.package_name) || 'VIP套餐',
    status: statuses[status] ?? { text: '未知', look: 'soft' },
    isUnpaid: status === unpaid,
    price: `¥${(asNumber(record.amount) || asNumber(record.price)).toFixed(2)}`,
    number: asText(record.out_trade_no) || asText(record.order_no),
    time: formatDateTime(record.created_at || record.create_time).slice(0, 16),
  }
}
