/*
 * Checks the way of an order from its signed pay data to its end: how WeChat's parameters are put
 * together, how a purchase from Apple fails or charges, and how long and where an order is
 * remembered. User 1 is signed in before each case, and the open orders belong to that user. The
 * cases let the phone and the service answer through mocks, and those that move the clock fake
 * Date alone and put it back at the end.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { refuse, sentRequests, serve, success } from '@/service/http/testing'
import { cacheKeepKeys } from '@/service/session/cachePurge'
import { clearableKeys } from '@/service/session/ownThings'
import { useUserStore } from '@/service/user'
import { device } from '@/shell/device'
import { ShellFailure } from '@/shell/failure'
import { phone } from '@/shell/phone'
import { storage } from '@/shell/storage'
import { normalizePayData, PaymentError, requestPay } from '.'
import { openOrders } from './openOrders'
import { followOrder } from './orderStatus'

const signIn = (id: number) => {
  useUserStore().setToken(`token-${id}`)
  useUserStore().setUserInfo({ id })
}
beforeEach(() => signIn(1))

const ofApp = { partnerid: '16', prepayid: 'wx1', package: 'Sign=WXPay' }

it.each([
  {
    form: 'the web',
    data: { appId: 'a', timeStamp: '17', nonceStr: 'n', package: 'prepay_id=wx1', paySign: 's' },
    params: { appid: 'a', partnerid: '', prepayid: 'wx1', timestamp: 17, noncestr: 'n', sign: 's' },
  },
  {
    form: 'the app',
    data: { ...ofApp, appid: 'a', timestamp: 17, noncestr: 'n', sign: 's' },
    params: { ...ofApp, appid: 'a', timestamp: 17, noncestr: 'n', sign: 's' },
  },
  {
    form: 'both at once',
    data: { ...ofApp, package: 'prepay_id=wx2', appid: 'a', appId: 'b', sign: 's', paySign: 't' },
    params: { prepayid: 'wx1', package: 'prepay_id=wx2', appid: 'b', sign: 't', timestamp: 0 },
  },
])('WeChat gets what the service has signed in the form of $form', ({ data, params }) => {
  // The default comes first so that a row can override it: the web's 'prepay_id=wx1' moves into
  // prepayid and leaves 'Sign=WXPay', while the third row keeps its own package. There the web's
  // names win, appId 'b' over appid 'a' and paySign 't' over sign 's', and the missing time
  // becomes 0.
  expect(normalizePayData(data)).toMatchObject({ package: 'Sign=WXPay', ...params })
})

describe('Apple', () => {
  const input = { product_id: 'points.600', order_id: '12' }
  const purchase = { id: 'a', orderId: '12', type: 2, receipt: 'secret-text' } as const
  const buy = vi.spyOn(phone, 'buyFromApple')
  const products = vi.spyOn(phone, 'appleProducts')
  const pay = (given = {}) => requestPay('app', { ...input, ...given }).catch((error: PaymentError) => error)

  beforeEach(() => {
    // The spread is evaluated before the new value is set, so the fields other than the platform
    // stay as they were.
    vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform: 'ios' })
    products.mockResolvedValue([input.product_id])
    openOrders.open({ id: '12', type: 2 })
  })

  it.each([
    { when: 'the package names no product', given: { product_id: '' }, says: '商品配置异常，请联系客服' },
    { when: 'the store does not sell it', sold: [], says: /^未找到商品: points\.600/ },
    { when: 'the store is not ready', sold: new ShellFailure('query', '', -100), says: /^内购初始化失败/ },
    {
      when: 'the phone has no store',
      sold: new ShellFailure('query', 'not available'),
      says: /^未找到苹果内购/,
    },
  ])('asks nobody for money when $when', async ({ given, sold, says }) => {
    // An empty list is truthy and therefore replaces the default one; only a row without `sold`
    // keeps the product on sale.
    if (sold instanceof ShellFailure) products.mockRejectedValue(sold)
    else if (sold) products.mockResolvedValue(sold)
    expect(await pay(given)).toMatchObject({ isUnasked: true, message: expect.stringMatching(says) })
    expect(buy).not.toHaveBeenCalled()
  })

  it.each([
    { text: 'SKErrorDomain Code=2 "cancelled"', isCanceled: true },
    { text: 'Code = 2', isCanceled: true },
    { text: 'SKErrorDomain Code=21', isCanceled: false },
  ])('says "$text": cancelled is $isCanceled', async ({ text, isCanceled }) => {
    // The number is enough without the word: 2 is a cancel with or without spaces around the sign,
    // and 21, which merely begins with 2, is not.
    buy.mockRejectedValue(new ShellFailure('purchase', text))
    expect(await pay()).toMatchObject({ isCanceled })
  })

  it('has charged: the receipt goes out until the order is paid, also after an update, and is never logged', async () => {
    buy.mockResolvedValue(purchase)
    const finish = vi.spyOn(phone, 'finishApplePurchase').mockResolvedValue()
    // The first sending of the receipt times out, so the order has to stay open and keep the
    // purchase for a later one.
    serve(new ShellFailure('request', 'timeout'))
    await pay()
    expect(openOrders.find('12')).toMatchObject({ purchase })

    // Three days are well past the single day that an order without a receipt stays open. Only
    // Date is faked, so real timers go on running.
    vi.useFakeTimers({ now: Date.now() + 3 * 86_400_000, toFake: ['Date'] })
    clearableKeys(cacheKeepKeys).forEach(storage.remove)
    signIn(2)
    expect(openOrders.all()).toEqual([])
    signIn(1)
    serve((method) => success(method.includes('GetOrderStatus') ? { status: '1' } : null))
    await followOrder({ id: '12', type: 2 })
    vi.useRealTimers()

    const receipts = sentRequests().filter(({ url }) => url.includes('VerifyIapReceipt'))
    // One receipt comes from requestPay, whose sending timed out, and one from followOrder; both
    // carry the same data.
    expect(receipts.map(({ data }) => data)).toEqual(
      Array(2).fill({ receipt: 'secret-text', order_id: '12' }),
    )
    expect(finish).toHaveBeenCalledWith('a')
    expect(openOrders.all()).toEqual([])
    const logs = [console.log, console.warn, console.error].flatMap((log) => vi.mocked(log).mock.calls)
    expect(JSON.stringify(logs)).not.toContain('secret')
  })
})

it('an order without a receipt is open for a day', () => {
  openOrders.open({ id: '7', type: 1 })
  // 86,399 s is one second short of a day. The 2 s added below make 86,401 s, since the faked Date
  // stands still in between.
  vi.useFakeTimers({ now: Date.now() + 86_399_000, toFake: ['Date'] })
  expect(openOrders.all()).toHaveLength(1)
  vi.setSystemTime(Date.now() + 2000)
  expect(openOrders.all()).toEqual([])
  vi.useRealTimers()
})

describe('an order on a phone whose storage', () => {
  const phones = localStorage
  type Refuses = (place: Storage, text: string) => boolean

  /** The same storage, which does not take everything. */
  const narrowed = (place: Storage, refuses: Refuses) =>
    new Proxy(place, {
      get(_, name) {
        if (name !== 'setItem') return Reflect.get(place, name).bind(place)
        return (key: string, text: string) => {
          if (refuses(place, text)) throw new DOMException('full', 'QuotaExceededError')
          place.setItem(key, text)
        }
      },
    })
  afterEach(() => {
    vi.unstubAllGlobals()
    sessionStorage.clear()
  })

  // The first row refuses until the cache is removed, so room must be made. The second refuses
  // localStorage alone, which leaves sessionStorage. In the third neither takes a text with order
  // 7, so `open` gives false and order 6 stays.
  it.each<{ has: string; refuses: Refuses; ids: string[] }>([
    { has: 'is full of caches', refuses: () => phones.getItem('a_cache') !== null, ids: ['7', '6'] },
    { has: 'takes nothing more', refuses: (place) => place === phones, ids: ['7', '6'] },
    { has: 'takes it nowhere', refuses: (_, text) => text.includes('"7"'), ids: ['6'] },
  ])('$has is found after a reload, or not begun', ({ refuses, ids }) => {
    openOrders.open({ id: '6', type: 1 })
    phones.setItem('a_cache', '"long"')
    vi.stubGlobal('localStorage', narrowed(phones, refuses))
    vi.stubGlobal('sessionStorage', narrowed(sessionStorage, refuses))
    expect(openOrders.open({ id: '7', type: 2 })).toBe(ids.includes('7'))
    expect(openOrders.all().map(({ id }) => id)).toEqual(ids)

    // A reload keeps only what is written. localStorage is read first, so in the second row its
    // old list with order 6 alone must be gone.
    const kept = phones.getItem('KEY_BOT_OPEN_ORDERS_1') ?? sessionStorage.getItem('OPEN_ORDERS_1')!
    expect([...kept.matchAll(/"id":"(\d)"/g)].map(([, id]) => id)).toEqual(ids)
  })
})

it('a refused request for the state of an order counts as a try', async () => {
  // The refusal uses up the first answer and must not end the following: state 0 comes second, and
  // the points arrive with the third.
  const answers = [refuse(500, '繁忙'), success({ status: 0 }), success({ status: 1, points: 5 })]
  serve((method) => (method.includes('GetOrderStatus') ? answers.shift()! : success()))
  expect(await followOrder({ id: '7', type: 1 }, { interval: 0 })).toMatchObject({ points: 5 })
})
