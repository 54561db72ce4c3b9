/*
 * Has the phone collect the money for one order, through Apple or WeChat, and sorts what can go
 * wrong by whether the user may have been charged. The shape of the input decides the way:
 * normalizePayData builds the one for WeChat, while one with a product_id goes to Apple. A
 * purchase from Apple is written to openOrders and its receipt sent before requestPay resolves.
 * The order must already be open there, since a note changes only orders that are listed.
 */
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { phone, type WechatAppPayParams } from '@/shell/phone'
import { asNumber, asRecord, asText, isRecord } from '@/utils/values'
import { openOrders } from './openOrders'
import { sendReceipt } from './orderStatus'

/** Why no payment came about, in words for the user. */
export class PaymentError extends Error {
  code?: number | string
  /** The user has said no. */
  isCanceled?: boolean
  /** Nobody was asked for money, so none can have been taken. */
  isUnasked?: boolean
  /** Somebody else must allow it first. */
  isDeferred?: boolean

  /**
   * The details are assigned after super() and the field declarations, so no declared field resets
   * them to undefined.
   */
  constructor(message: string, details: Partial<Omit<PaymentError, keyof Error>> = {}) {
    super(message)
    Object.assign(this, details)
  }
}
/**
 * For failures that come before any request for money; a caller can tell them by isUnasked from
 * those that leave the charge in doubt.
 */
const unasked = (message: string, code?: number | string) =>
  new PaymentError(message, { code, isUnasked: true })

export interface ApplePayInput {
  /** By which Apple knows what is bought. */
  product_id: string
  order_id: string
}

/** Has the phone take the money for one order. It resolves when the phone says that it was paid. */
export async function requestPay(
  channel: 'app' | 'douyin',
  input: ApplePayInput | WechatAppPayParams,
): Promise<void> {
  if (channel === 'douyin') throw unasked('当前环境不支持抖音支付')
  // The key decides, not its value: an empty product_id still goes to Apple's branch and is
  // refused there.
  if ('product_id' in input) await payWithApple(input)
  else await payWithWechat(input)
}

const noApplePayment =
  '未找到苹果内购(IAP)支付通道。\n可能原因：\n1. 当前使用开发/企业证书，请使用App Store发布证书打包\n2. App Store Connect未配置内购商品\n3. 请确认 Xcode Capabilities 中已开启 In-App Purchase\n4. 当前设备可能不支持IAP（如模拟器）'
const notReady =
  '内购初始化失败，请检查：\n1. App Store Connect 协议是否全部签署\n2. 内购商品ID是否正确\n3. 沙箱测试账号是否正常\n4. 如刚配置完成，请等待1-2小时再试\n5. 请确认使用App Store发布证书打包（非开发证书）'

const isRestricted =
  '这部手机不允许 App 内购买，本次没有扣款。请在手机的“设置 > 屏幕使用时间 > 内容和隐私访问限制 > iTunes 与 App Store 购买”中允许“App 内购买项目”，然后重试'
const isDeferred = '购买请求已发送给家长或监护人。对方同意后会自动到账，请勿重复购买'

/** Nobody was asked for money. */
const appleReasons: [RegExp, string][] = [
  [/no space$/, '手机存储空间已满，无法记录订单，因此没有发起支付，也没有扣款。请清理手机空间后重试'],
  [
    /unfinished$/,
    '该商品的上一笔支付还在处理，本次没有扣款。如果那是用另一个账号支付的，请登录那个账号，会自动到账。如长时间未到账请联系客服',
  ],
]

/**
 * Gives every error an errMsg and a code, so that the checks below can read plain errors too.
 */
const failureOf = (error: unknown) =>
  error instanceof ShellFailure ? error : new ShellFailure('pay', error instanceof Error ? error.message : '')

async function payWithApple({ product_id, order_id }: ApplePayInput) {
  console.log('[IAP Debug] 商品', product_id, '订单', order_id)
  if (!product_id) throw unasked('商品配置异常，请联系客服')
  // Looking up the product charges nothing, so each failure here is marked as unasked.
  const products = await phone.appleProducts([product_id]).catch((error) => {
    const { errMsg, code } = failureOf(error)
    if (errMsg.endsWith('not available')) throw unasked(noApplePayment)
    if (errMsg.endsWith('restricted')) throw unasked(isRestricted)
    // Drops the leading call name: "pay:fail timeout" becomes "timeout".
    const reason = errMsg.replace(/^\w+:fail */, '')
    throw unasked(code === -100 ? notReady : reason || '查询商品失败', code)
  })
  if (!products.includes(product_id))
    throw unasked(`未找到商品: ${product_id}，请检查 App Store Connect 配置`)

  // An order that is not listed as open counts as type 2, points.
  const { type = 2 } = openOrders.find(order_id) ?? {}
  const purchase = await phone.buyFromApple(product_id, order_id, type).catch((error) => {
    const { errMsg, code } = failureOf(error)
    if (errMsg.endsWith('deferred')) throw new PaymentError(isDeferred, { isDeferred: true })
    const [, text] = appleReasons.find(([words]) => words.test(errMsg)) ?? []
    if (text) throw unasked(text)
    // "Code=2" and "Code = 2" count as cancelled, "Code=21" does not, because no digit may follow.
    const isCanceled = wasCancelled(error) || code === 2 || /Code ?= ?2(?!\d)/.test(errMsg)
    // Carries no isUnasked, since the purchase had already been requested.
    throw new PaymentError(isCanceled ? '用户取消支付' : errMsg || 'IAP支付失败', { code, isCanceled })
  })
  console.log('[IAP Debug] 已扣款', purchase.id)
  // This must come before sendReceipt, which takes the purchase from openOrders and returns at
  // once if there is none. A receipt that fails there is only logged, so the payment still
  // resolves.
  openOrders.note(order_id, { purchase, isCharged: true })
  await sendReceipt(order_id)
}

/** WeChat did not open. */
const wechatReasons: [RegExp, string][] = [
  [/not installed$/, '请先安装微信客户端'],
  [/outdated$/, '微信版本过低，请升级微信后重试'],
  [/not (available|configured)$/, '暂不支持在线支付'],
]

async function payWithWechat(order: WechatAppPayParams) {
  // Logs only which parameters are filled, not their values.
  const isFilled = Object.entries(order).map(([name, value]) => [name, Boolean(value)])
  console.log('[支付] 已填写的参数', Object.fromEntries(isFilled))
  if (!order.partnerid) console.error('partnerid(商户号)为空，支付可能失败！请检查后端是否返回partnerid字段')
  try {
    await phone.payWithWechat(order)
  } catch (error) {
    const [, text] = wechatReasons.find(([words]) => words.test(failureOf(error).errMsg)) ?? []
    // An error without a known reason is passed on unchanged, so it may not be a PaymentError.
    throw text ? unasked(text) : error
  }
}

/** What the service has signed for WeChat, which it sends under the names of the app or of the web. */
export function normalizePayData(payData: unknown): WechatAppPayParams {
  if (!isRecord(payData)) throw unasked('获取支付参数失败，请重试')
  const data = asRecord(payData)
  // Takes the first name with a non-empty value, or '' if there is none.
  const first = (...names: string[]) => names.map((name) => asText(data[name])).find(Boolean) ?? ''
  const [, prepaid] = /^prepay_id=(.*)/.exec(first('package')) ?? []
  // The web form carries the prepay id inside package: "prepay_id=abc" without a prepayid gives
  // prepayid "abc" and package "Sign=WXPay".
  const isWebForm = prepaid !== undefined && !first('prepayid')
  return {
    appid: first('appId', 'appid'),
    partnerid: first('partnerid'),
    prepayid: isWebForm ? prepaid : first('prepayid'),
    package: isWebForm ? 'Sign=WXPay' : first('package') || 'Sign=WXPay',
    noncestr: first('nonceStr', 'noncestr'),
    timestamp: Math.trunc(asNumber(first('timeStamp', 'timestamp'))),
    sign: first('paySign', 'sign'),
  }
}
