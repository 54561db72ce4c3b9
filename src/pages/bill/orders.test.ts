/*
 * Checks how raw order records become what the bill page shows, including records with missing or
 * oddly typed fields.
 */
import { expect, it } from 'vitest'
import { readOrder } from './orders'

// The number 1798844633 counts seconds and is 23:03 UTC on 1 January, so the expected 07:03 holds
// at UTC+8.
it.each([
  {
    record: { status: '0', amount: '199.5', package_name: '年卡', created_at: '2026-05-20 09:41:28' },
    shown: {
      name: '年卡',
      status: { text: '待支付' },
      isUnpaid: true,
      price: '¥199.50',
      time: '2026-05-20 09:41',
    },
  },
  {
    record: { status: -1, price: 29, order_no: 'A1', create_time: '昨天' },
    shown: { name: 'VIP套餐', status: { text: '已退款' }, price: '¥29.00', number: 'A1', time: '昨天' },
  },
  {
    record: { status: 5, created_at: 1798844633 },
    shown: {
      status: { text: '未知' },
      isUnpaid: false,
      price: '¥0.00',
      number: '',
      time: '2027-01-02 07:03',
    },
  },
  { record: {}, shown: { status: { text: '未知' }, isUnpaid: false } },
])('an order like $record is read', ({ record, shown }) => {
  // Only the fields that a row names are compared.
  expect(readOrder(record)).toMatchObject(shown)
})
