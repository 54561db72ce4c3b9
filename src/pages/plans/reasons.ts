/*
 * Turns the reason of a failed payment into a title and a text for a dialog. The reason is tried
 * against the hints first, then withoutChannel, then the table of channel codes, and is shown
 * itself when none of them knows it. Both tables are searched by textIn, so their order decides
 * which text wins.
 */
import { withoutChannel } from '@/points/pay/shop'

/** What the payment channels answer, by their own codes, in words for the user. */
const paymentErrorMessages: [code: string, text: string][] = [
  ['商户号该产品权限未开通', '该商户号未开通H5/JSAPI支付产品权限，请在微信支付商户平台 > 产品中心开通。'],
  ['APPID_MCHID_NOT_MATCH', 'AppID 与商户号不匹配，请检查支付配置中的 AppID 和 mch_id 是否对应同一个商户。'],
  ['NOAUTH', '商户号无此接口权限，请在微信支付商户平台开通相应产品。'],
  ['MCH_NOT_EXISTS', '商户号不存在，请检查支付配置中的商户号是否正确。'],
  ['SIGNERROR', '签名验证失败，请检查商户 API 密钥（key）是否正确。'],
  ['INVALID_REQUEST', '请求参数不合法，请检查商户号、AppID 等配置。'],
  ['ORDERPAID', '该订单已支付，请勿重复支付。'],
  ['OUT_TRADE_NO_USED', '订单号已被使用，请重新下单。'],
  ['PARAM_ERROR', '参数错误，请检查支付配置。'],
  ['NOTENOUGH', '商户余额不足，请充值。'],
  ['LACK_PARAMS', '缺少必要参数，请检查支付配置。'],
  ['XML_FORMAT_ERROR', 'XML 格式错误，请检查证书配置。'],
  ['REQUIRE_POST_METHOD', '请使用 POST 方法调用。'],
  ['POST_DATA_EMPTY', 'POST 数据为空。'],
  ['NOT_UTF8', '编码格式错误，请使用 UTF-8。'],
  ['USER_ACCOUNT_ABNORMAL', '用户账户异常，已被冻结。'],
  ['ACCOUNTERROR', '商户账户异常，请检查商户号状态。'],
  ['TRADE_ERROR', '交易错误，请稍后重试。'],
  ['isv.invalid-signature', '签名验证失败，请检查支付宝密钥配置。'],
  ['isv.insufficient-isv-permissions', '应用权限不足，请在支付宝开放平台配置相应产品。'],
  ['isv.missing-method-signature', '缺少签名参数。'],
  ['isv.APP_NOT_ONLINE', '应用未上线，请在支付宝开放平台上线应用。'],
  ['isv.APP_STATUS_ILLEGAL', '应用状态异常，请联系支付宝客服。'],
  ['isv.invalid-app-id', 'AppID 无效，请检查支付宝配置。'],
  ['isv.business-failed', '业务处理失败，请稍后重试。'],
  ['isv.order-not-exist', '订单不存在，请重新下单。'],
  ['isv.ACQ.PAYMENT_FAIL', '支付失败，请稍后重试。'],
  ['isv.UNKNOW', '系统繁忙，请稍后重试。'],
  ['isv.REPEAT_ORDER', '重复下单，请勿重复支付。'],
  ['抖音支付未配置', '暂不支持在线支付'],
]
/** The longer code says more. */
const byLength = [...paymentErrorMessages].sort(([one], [other]) => other.length - one.length)

/** These help more than a look at the order. */
const hints: [code: string, text: string][] = [
  ['微信标识缺失', '您的微信账号信息已过期，请重新登录后再试'],
  ['SIGNATURE_INVALID', '支付签名校验失败，请重新进入小程序后再试。\n如仍有问题，请联系客服。'],
]
/**
 * A code may stand anywhere in the reason, but upper and lower case must agree. The first row that
 * fits is taken, which is why the channel codes are searched in byLength: a reason with both
 * PARAM_ERROR and INVALID_REQUEST gets the text of the latter.
 */
const textIn = (table: [string, string][], reason: string) =>
  table.find(([code]) => reason.includes(code))?.[1]

export const hasHint = (reason: string) => textIn(hints, reason) !== undefined

/** Why nothing was paid, for the buyer of points. */
export function explainFailure(reason: string) {
  // Hints come first and have a title of their own, so a reason that also holds a channel code
  // still shows the hint.
  const hint = textIn(hints, reason)
  if (hint) return { title: '支付提示', content: hint }
  // Exactly 200 characters stay whole; 250 become the first 200 and three dots. Only the shown
  // text is cut, while the searches use the full reason.
  const own = reason.length > 200 ? `${reason.slice(0, 200)}...` : reason
  return { title: '支付失败', content: withoutChannel(reason) ?? textIn(byLength, reason) ?? own }
}
