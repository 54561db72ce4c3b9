import {
  asNumber,
  asText,
  refuse,
  type PublicMethods,
  type ServiceMethods,
  type SignedInCall,
} from '../service'
import { newId, timeOf, type Account } from '../state'
import { payCommissions } from './dealer'
import { movePoints } from './ledger'

/** What a user has ordered for money. Its fields may be given when an account is made. */
export interface Purchase {
  id: number
  /** Points, or a membership package. */
  kind: 'point' | 'package'
  name: string
  /** Granted with it. */
  points: number
  /** The membership granted with it; 0 for points alone. */
  level: number
  /** Creation counts granted with it. */
  productions: number
  /** Yuan. */
  price: number
  order_no: string
  /** By which Apple knows what was bought. */
  product: string
  /** 0 not paid yet, 1 paid, 2 done, 3 lapsed, -1 refunded. */
  status: -1 | 0 | 1 | 2 | 3
  /** On the clock of the account's client. */
  createdAt: number
  /** When the news of the payment reached the service. It then takes a while until the order is credited. */
  chargedAt?: number
}

const pointPackages = [
  { name: '入门套餐', points: 600, price: '6.00', subtitle: '先试试手' },
  { name: '基础套餐', points: 1000, price: '9.90', subtitle: '约 100 张图片' },
  { name: '轻量套餐', points: 1400, price: '12.00', original_price: '14.00', subtitle: '约 140 张图片' },
  { name: '标准套餐', points: 4600, price: '38.00', original_price: '46.00', subtitle: '约 40 条短视频' },
  { name: '进阶套餐', points: 6130, price: '50.00', original_price: '61.30', subtitle: '每天都在创作' },
  { name: '高能套餐', points: 9210, price: '68.00', original_price: '92.10', subtitle: '团队和店铺' },
].map((item, index) => ({ id: index + 1, iap_product_id: `points.${item.points}`, ...item }))

const memberships = [
  { name: '月卡', price: 29, original_price: 39, desc: '先用一个月', months: 1 },
  { name: '季卡', price: 69, original_price: 117, desc: '每天 0.77 元', months: 3 },
  { name: '年卡', price: 199, original_price: 468, desc: '每天 0.55 元', months: 12 },
  { name: '终身会员', price: 499, original_price: 999, desc: '永久有效', months: 36 },
].map(({ months, ...item }, index) => ({
  id: index + 1,
  level: index + 1,
  iap_product_id: `member.${index + 1}`,
  give_productions: 30 * months,
  give_point: 1000 * months,
  hd_number: 10 * months,
  ...item,
}))

/** What Apple sells for the tenant, by its own names. */
export const appleProducts = [...pointPackages, ...memberships].map(({ iap_product_id }) => iap_product_id)

const day = 86_400_000
const daysOf = [0, 31, 92, 366, 36_600]

/** A membership begins now, or where the present one ends. */
export function grantMembership(account: Account, level: number) {
  const now = timeOf(account.client)
  const start = account.level ? Math.max(account.memberUntil, now) : now
  account.memberUntil = start + (daysOf[level] ?? 0) * day
  account.level = Math.max(account.level, level)
}

const lapsesAfter = 30 * 60_000

/** Credits each order once, some time after its payment. Those that nobody pays lapse. */
export function creditPurchases(account: Account) {
  const { client, purchases } = account
  const now = timeOf(client)
  for (const purchase of purchases) {
    const { name, points, level, productions, status, chargedAt, createdAt } = purchase
    if (status !== 0) continue
    if (chargedAt === undefined) {
      if (now >= createdAt + lapsesAfter) purchase.status = 3
    } else if (now >= chargedAt + client.creditsAfter) {
      purchase.status = 1
      movePoints(account, points, { change_type: 'recharge', remark: `购买${name}` })
      account.productions += productions
      if (level) grantMembership(account, level)
      payCommissions(account, purchase)
    }
  }
}

/** Also a lapsed order is credited when its money has come after all. */
export function noteCharge(account: Account, purchase: Purchase) {
  if (purchase.chargedAt !== undefined) return
  purchase.chargedAt = timeOf(account.client)
  purchase.status = 0
}

type Goods = Pick<Purchase, 'kind' | 'name' | 'points' | 'level' | 'productions' | 'price' | 'product'>

/** Answers what the phone needs to ask for the money. */
function createOrder({ account, body, now }: SignedInCall, goods: Goods) {
  const id = newId()
  const order_no = `${new Date(now).toISOString().replace(/\D/g, '').slice(0, 14)}${id}`
  account.purchases.unshift({ ...goods, id, order_no, status: 0, createdAt: now })
  if (body.pay_type === 'iap') return { order_id: id, product_id: goods.product }
  const pay_data = {
    appid: 'wx-demo',
    partnerid: '1600000000',
    prepayid: `wx${id}`,
    package: 'Sign=WXPay',
    noncestr: order_no,
    timestamp: String(Math.floor(now / 1000)),
    sign: `signed-${id}`,
  }
  return { order_id: id, pay_data }
}

const packageOf = <Item extends { id: number }>(items: Item[], body: SignedInCall['body']) => {
  const item = items.find(({ id }) => id === asNumber(body.id))
  if (!item) throw refuse(400, '套餐不存在或已下架')
  return item
}

export const packageMethods: PublicMethods = {
  'TenantPointPackage.GetUserPackageList': () => ({ list: pointPackages }),
  'Tenant.GetPackageList': () => ({ list: memberships }),
}

export const purchaseMethods: ServiceMethods = {
  'TenantPointPackage.CreateOrder'(call) {
    const { name, points, price, iap_product_id } = packageOf(pointPackages, call.body)
    return createOrder(call, {
      kind: 'point',
      name,
      points,
      level: 0,
      productions: 0,
      price: Number(price),
      product: iap_product_id,
    })
  },
  'Tenant.BuyPackage'(call) {
    const chosen = packageOf(memberships, call.body)
    return createOrder(call, {
      kind: 'package',
      name: chosen.name,
      points: chosen.give_point,
      level: chosen.level,
      productions: chosen.give_productions,
      price: chosen.price,
      product: chosen.iap_product_id,
    })
  },
  'TenantPointPackage.GetOrderStatus'({ account, body }) {
    const kind = asNumber(body.type) === 2 ? 'point' : 'package'
    const purchase = account.purchases.find((item) => item.id === asNumber(body.id) && item.kind === kind)
    if (!purchase) return refuse(404, '订单不存在')
    const { name, points, price, order_no, status } = purchase
    return { status, type: kind, package_name: name, points, price, order_no }
  },
  /** A phone has one receipt, with all open charges. Each pays one order, however often it arrives. */
  'TenantPointPackage.VerifyIapReceipt'({ client, account, body }) {
    const receipts = asText(body.receipt).split(' ')
    const purchase = account.purchases.find(({ id }) => id === asNumber(body.order_id))
    const charges = client.appleCharges.filter(
      ({ receipt, product }) => receipts.includes(receipt) && product === purchase?.product,
    )
    if (!purchase || !charges.length) return refuse(400, '收据校验失败')
    const usedFor = (id?: number) => charges.find((charge) => charge.usedFor === id)
    const charge = usedFor(purchase.id) ?? usedFor()
    if (!charge) return refuse(400, '收据已被使用')
    charge.usedFor = purchase.id
    noteCharge(account, purchase)
    return {}
  },
}
