import { expect, it } from 'vitest'
import { amountOf, netAmount, noObjection, objectionTo, readVerdict } from './withdrawalForm'
import { withdrawalSettings } from './withdrawalSettings'

it.each([
  ['100', 100],
  [' 100.5 ', 100.5],
  [328.5, 328.5],
  ['0.005', 0.005],
  ['100.5.7', 0],
  ['1e3', 0],
  ['-5', 0],
  ['100元', 0],
  ['', 0],
])('"%s" is an amount of %d', (typed, amount) => expect(amountOf(typed)).toBe(amount))

it.each([
  [100, 5, '95.00'],
  [10.01, '0.5', '9.96'],
  [100, 150, '0.00'],
])('of %d yuan with a fee of %s %% arrive %s', (amount, fee, net) => expect(netAmount(amount, fee)).toBe(net))

const fine = {
  amount: 100,
  balance: 100,
  qrcode: 'blob:code',
  verdict: noObjection,
  count: 2,
  settings: withdrawalSettings({}, {}),
}
it.each([
  { when: 'all is well', change: {}, text: '' },
  { when: 'nothing is filled in', change: { amount: 0, qrcode: '' }, text: '请输入提现金额' },
  { when: 'it is too much at once', change: { amount: 60_000 }, text: '单笔最高提现 ¥50000' },
  { when: 'there is not so much', change: { balance: 99.99 }, text: '可提现余额不足' },
  { when: 'nobody knows where to pay', change: { qrcode: '' }, text: '请上传微信收款码' },
  {
    when: 'the service has a reason',
    change: { verdict: readVerdict({ eligible: 0, reasons: ['有效订单不足 3 笔', '未实名'] }) },
    text: '有效订单不足 3 笔',
  },
  {
    when: 'the service has none',
    change: { verdict: readVerdict({ eligible: false }) },
    text: '暂未达到提现门槛',
  },
  { when: 'the verdict cannot be read', change: { verdict: readVerdict({}) }, text: '' },
  { when: 'today is used up', change: { count: 3 }, text: '今日提现次数已用完，请明天再试' },
])('the user reads "$text" when $when', ({ change, text }) =>
  expect(objectionTo({ ...fine, ...change })).toBe(text),
)
