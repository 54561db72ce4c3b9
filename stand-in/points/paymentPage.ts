import { addressOf, clientOfCookie, readJson, sendJson, sendText, type Handler } from '../http'
import { asText, refuse } from '../service'
import { allAccounts, newId, type Account, type Client } from '../state'
import { appleProducts, noteCharge, type Purchase } from './purchases'

/** Money that Apple has taken on a phone. The app gets its receipt until it has finished the purchase. */
export interface AppleCharge {
  id: string
  orderId: string
  /** 1: a membership, 2: points. */
  type: number
  product: string
  receipt: string
  isFinished?: boolean
  /** The order that its receipt has paid. */
  usedFor?: number
}

interface Bill {
  account: Account
  purchase: Purchase
  isApple: boolean
  isPaid: boolean
}

/** The order that the app has asked the phone to pay: WeChat knows it by its own number. */
function billOf({ prepayid, order, product }: Record<string, unknown>): Bill {
  const id = Number(asText(prepayid).replace('wx', '') || asText(order))
  for (const account of allAccounts) {
    const purchase = account.purchases.find((item) => item.id === id)
    if (!purchase) continue
    const isCharged = account.client.appleCharges.some(({ orderId }) => orderId === String(id))
    return { account, purchase, isApple: Boolean(product), isPaid: isCharged || Boolean(purchase.chargedAt) }
  }
  throw refuse(404, '订单不存在')
}

/** Takes the money for an order, once. The service hears of it from WeChat at once, and from Apple by the receipt. */
function pay({ account, purchase, isApple, isPaid }: Bill) {
  if (isPaid || purchase.status !== 0)
    throw refuse(400, purchase.status === 3 ? '订单已关闭' : '该订单已支付')
  if (!isApple) {
    noteCharge(account, purchase)
    return {}
  }
  const type = purchase.kind === 'point' ? 2 : 1
  return charge(account.client, { product: purchase.product, orderId: String(purchase.id), type })
}

/** Apple knows only the product. The order is what the app remembers of it. */
function charge({ appleCharges }: Client, { product = '', orderId = '', type = 2 }: Partial<AppleCharge>) {
  const id = String(newId())
  const made = { id, orderId, type, product, receipt: `receipt-${id}` }
  appleCharges.push(made)
  return made
}

const actions: Record<string, (client: Client, body: Record<string, unknown>) => unknown> = {
  pay: (_, body) => pay(billOf(body)),
  charge: (client, { product }) => charge(client, { product: asText(product) }),
  apple: ({ appleCharges }) => ({
    products: appleProducts,
    unfinished: appleCharges.filter(({ isFinished }) => !isFinished),
  }),
  finish({ appleCharges }, { id }) {
    const charge = appleCharges.find((item) => item.id === id)
    if (charge) charge.isFinished = true
    return {}
  },
}

/** The page on which a phone pays, and what its shell asks of the shops below `/payment/`. */
export const answerPayment: Handler = async (request, response) => {
  const { pathname, searchParams } = addressOf(request)
  const name = pathname.slice('/payment/'.length)
  if (!name) return sendText(response, 200, pageFor(billOf(Object.fromEntries(searchParams))), 'text/html')
  const action = Object.hasOwn(actions, name) && actions[name]
  if (!action || request.method !== 'POST') return sendText(response, 404, 'Not found')
  sendJson(response, { ret: 200, data: action(clientOfCookie(request), await readJson(request)) })
}

/** What can happen there. Those with `pay` take the money first. */
const ways = [
  { label: '确认支付', pay: true, end: 'paid' },
  { label: '取消支付', end: 'cancel' },
  { label: '支付失败', end: 'failed' },
  { label: '支付后不通知应用', pay: true, end: 'silent' },
  { label: '直接返回应用', end: 'silent' },
  { label: '支付后从链接返回', pay: true, end: 'link' },
  { label: '未支付，从链接返回', end: 'link' },
]

const escape = (text: string) => text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`)

function pageFor({ purchase, isApple, isPaid }: Bill) {
  const { id, kind, name, price, order_no } = purchase
  const shop = kind === 'point' ? 'plans' : 'level'
  const buttons = ways.map(
    ({ label, pay: pays = false, end }) =>
      `<button data-end="${end}" ${pays ? 'data-pay' : ''}>${label}</button>`,
  )
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>支付</title>
<style>
  body { max-width: 343px; margin: 0 auto; padding: 72px 16px 24px; font: 16px/1.5 system-ui, sans-serif; color: #1e293b; text-align: center; }
  h1 { margin: 0; font-size: 40px; line-height: 56px; }
  p { margin: 0; }
  small { color: #64748b; overflow-wrap: anywhere; }
  #said { min-height: 24px; margin: 16px 0; color: #b91c1c; }
  button { width: 100%; min-height: 48px; margin-bottom: 10px; border: 0; border-radius: 12px; background: #f1f5f9; color: inherit; font: inherit; }
  button:first-of-type { background: ${isApple ? '#0f172a' : '#067d42'}; color: #fff; font-weight: 600; }
  button:nth-of-type(3) { margin-bottom: 28px; }
</style>
<p>${isApple ? 'App Store 购买' : '微信支付'}（本地服务）</p>
<h1>¥${price}</h1>
<p>${escape(name)}</p>
<small>订单号 ${escape(order_no)}</small>
<p id="said" role="status">${isPaid ? '该订单已支付' : ''}</p>
${buttons.join('\n')}
<script>
  let isBusy = false
  document.addEventListener('click', async ({ target }) => {
    const { end, pay } = target.dataset
    if (!end || isBusy) return
    isBusy = true
    const body = JSON.stringify(Object.fromEntries(new URLSearchParams(location.search)))
    const answer = pay === undefined ? { ret: 200 } : await (await fetch('pay', { method: 'POST', body })).json()
    isBusy = false
    if (answer.ret !== 200) return (document.getElementById('said').textContent = answer.msg)
    if (end === 'link') top.location.href = '/h5/?order_id=${id}#/pages/${shop}/index'
    else parent.postMessage({ end, charge: answer.data }, location.origin)
  })
</script>
</html>`
}
