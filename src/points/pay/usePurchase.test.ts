/*
 * Plays whole purchases, from the tap to the popup, the toast and the page the user ends on, with
 * the phone, the service and the clock mocked. A case sets the answers, mounts the shop with
 * `open`, which fills `state`, and moves the fake time with `wait`. The service set up in
 * beforeEach looks up `created` and `status` at each request, so a case can let an order be paid
 * halfway through. Results are read from what the user sees and from the requests sent.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type App, createApp, defineComponent, h } from 'vue'
import { http, modal, openPages, refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { useUserStore } from '@/service/user'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { ShellFailure } from '@/shell/failure'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { phone } from '@/shell/phone'
import { openOrders } from './openOrders'
import type { Shop } from './shop'
import { usePurchase } from './usePurchase'
import VkOrderStatus from './vk-order-status.vue'
import { watchOrders } from './watchOrders'

const routes = ['pages/index/index', 'pages/user/login', 'pages/user/index', 'pages/image/banana']
pageStack.start({
  ...Object.fromEntries(routes.map((route) => [route, {}])),
  'pages/index/index': { tab: 0 },
  'pages/user/index': { tab: 3 },
  'pages/plans/index': {},
})

const shop: Shop = {
  type: 2,
  method: 'TenantPointPackage.CreateOrder',
  missingConsent: '请先阅读同意会员服务说明',
  closedOnIphones: '当前暂不支持购买，请稍后再试',
  paying: '支付中...',
  cancelled: /用户取消支付/,
  // A cancel in English does not match `cancelled` above, so the order is still looked at, and
  // this text replaces the usual one if no payment is found.
  check: (reason) => (reason.includes('cancel') ? { timeoutText: '支付已取消' } : {}),
  explain: (content) => ({ title: '支付失败', content }),
}
const goods = { id: 1, iap_product_id: 'points.600' }

let state: ReturnType<typeof usePurchase>
let app: App
const Shelf = defineComponent(() => {
  state = usePurchase(shop)
  // The ref's name is the one usePurchase looks up, and `end` has to hear the result, or the stage
  // would stay at "telling" and block the next purchase.
  return () => h(VkOrderStatus, { ref: 'orderStatus', onResult: state.end })
})

/** The page comes into view with everything that hangs on it, once its code is there. */
async function open(query = '', code: Promise<unknown> = Promise.resolve()) {
  await pageStack.open(`/pages/plans/index${query}`)
  await code
  const page = pageStack.top!
  app = createApp({ setup: () => (providePage(page), () => h(Shelf)) })
  app.mount(document.body.appendChild(document.createElement('div')))
  pageStack.setReady(page)
  state.hasAgreed.value = true
}
/**
 * Also lets pending promises settle, so `wait()` without a time is enough to get past answers that
 * come at once.
 */
const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

const payWithWechat = vi.spyOn(phone, 'payWithWechat')
const canPay = vi.spyOn(phone, 'canPay')
vi.spyOn(phone, 'unfinishedApplePurchases').mockResolvedValue([])
const order = { order_id: 12, pay_data: { partnerid: '16', prepayid: 'wx12' } }
/** What the service tells of each order, and what it answers to a new one. */
let status: object
let created: ReturnType<typeof success>

beforeEach(async () => {
  vi.useFakeTimers()
  canPay.mockReturnValue(true)
  payWithWechat.mockReset().mockResolvedValue()
  vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform: 'android' })
  useUserStore().setToken('me')
  useUserStore().setUserInfo({ id: 1, phone: '13700000001' })
  status = { status: 0 }
  created = success(order)
  serve((method) => {
    if (method === shop.method) return created
    return success(method.includes('GetOrderStatus') ? status : {})
  })
  await pageStack.open('/pages/image/banana')
})
afterEach(() => {
  // Comes while the clock is still fake, so unmounting clears the timeouts of usePhoneAnswer on
  // the clock that made them.
  app.unmount()
  document.body.innerHTML = ''
  vi.useRealTimers()
})

const popup = () => document.querySelector('.ui-dialog')?.textContent ?? ''
const said = () => toast.mock.calls.map(([{ title }]) => title)
const asked = () => modal.mock.calls.map(([{ content }]) => content)
const ordersMade = () => sentMethods().filter((method) => method === shop.method).length

describe('after a payment', () => {
  it('that the phone has confirmed, only the service calls it a success', async () => {
    await open()
    state.buy(goods)
    // The stage is "paying" before the first await of `buy`, so the second tap returns at once.
    state.buy(goods)
    await wait(5000)
    expect(popup()).toContain('支付已完成，积分稍后到账')
    expect(popup()).not.toContain('充值成功')
    expect([ordersMade(), payWithWechat.mock.calls.length]).toEqual([1, 1])
    await wait(8300)
    expect(openPages()).toEqual(['pages/index/index', 'pages/image/banana'])
  })

  // Neither word is a cancel that the shop believes, so each row asks the service. A timeout is
  // told in a toast and a success in the popup, which is why both are joined.
  it.each([
    { word: 'cancel', paid: 0, says: '支付已取消' },
    { word: 'errCode -1', paid: 0, says: '未查询到支付成功，请稍后查看会员状态' },
    { word: 'errCode -1', paid: 1, says: '充值成功' },
  ])('of which the phone says "$word", the state $paid reads "$says"', async ({ word, paid, says }) => {
    payWithWechat.mockRejectedValue(new ShellFailure('payWithWechat', word))
    status = { status: paid }
    await open()
    state.buy(goods)
    await wait(5000)
    expect([...said(), popup()].join()).toContain(says)
  })

  it('of which the phone says nothing, the service is asked, and a late answer changes nothing', async () => {
    let refuseLate!: (error: ShellFailure) => void
    payWithWechat.mockReturnValue(new Promise((_, reject) => (refuseLate = reject)))
    await open()
    state.buy(goods)
    await wait()
    // Hiding the page stops the 15 s wait for WeChat to open, so a minute spent there is not taken
    // for silence. Coming back starts the 3 s wait for the phone's answer, and after that the
    // service is asked.
    pageStack.setForeground(false)
    await wait(60_000)
    expect(said()).toEqual([])
    pageStack.setForeground(true)
    await wait(6000)
    expect(said()).toEqual(['未查询到支付成功，请稍后查看会员状态'])
    refuseLate(new ShellFailure('payWithWechat', 'cancel'))
    await wait(2000)
    expect(said()).toHaveLength(1)

    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    state.buy(goods)
    await wait()
    expect(asked()).toEqual([expect.stringContaining('还没有查到支付结果')])
    expect(ordersMade()).toBe(1)

    // The order is paid while the question stands. A yes is therefore followed by another look at
    // the state, which finds 1 and keeps a second order from being made.
    modal.mockImplementationOnce(async () => {
      status = { status: 1 }
      return { confirm: true, text: '' }
    })
    state.buy(goods)
    await wait()
    expect(popup()).toContain('充值成功')
    expect(ordersMade()).toBe(1)
  })
})

it('a payment of which only the service tells is told at once, before the app can end again', async () => {
  payWithWechat.mockReturnValue(new Promise(() => undefined))
  await open()
  state.buy(goods)
  await wait()
  pageStack.setForeground(false)
  status = { status: 1 }
  pageStack.setForeground(true)
  void watchOrders()
  // The news ends the wait for the phone long before its 3 s are over, so half a second is enough.
  await wait(500)
  expect(popup()).toContain('充值成功')
  expect(state.isBusy.value).toBe(false)
})

it('a WeChat that the phone has kept from opening holds up nobody', async () => {
  payWithWechat.mockReturnValue(new Promise(() => undefined))
  await open()
  state.buy(goods)
  // The page is never hidden, so the 15 s opening time runs out: at 14 s the user still waits, and
  // at 22 s the service has been asked and the purchase is over.
  await wait(14_000)
  expect(state.isBusy.value).toBe(true)
  await wait(8000)
  expect(state.isBusy.value).toBe(false)
  expect(said()).toEqual(['未查询到支付成功，请稍后查看会员状态'])
})

it('the question whether to pay again gives way to the news that the last order is paid', async () => {
  openOrders.open({ id: '12', type: 2 })
  // Answers only once the signal is aborted. Such a no is not the user's, so it must not lead to
  // `end`, which would free the stage while the popup tells of the payment.
  modal.mockImplementationOnce(
    ({ signal }) =>
      new Promise((resolve) =>
        signal?.addEventListener('abort', () => resolve({ confirm: false, text: '' })),
      ),
  )
  await open()
  state.buy(goods)
  await wait(1000)
  status = { status: 1 }
  // Longer than the 3 s between two looks at the order, so one of them finds the new state.
  await wait(4000)
  expect(popup()).toContain('充值成功')
  await wait(8000)
  expect([ordersMade(), state.isBusy.value]).toEqual([0, false])
})

it('an iPhone has charged: nobody reads otherwise while the receipt is on its way', async () => {
  vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform: 'ios' })
  vi.spyOn(phone, 'appleProducts').mockResolvedValue([goods.iap_product_id])
  vi.spyOn(phone, 'buyFromApple').mockResolvedValue({ id: 'a', orderId: '12', type: 2, receipt: 'receipt' })
  serve((method) => {
    if (method === shop.method) return created
    return method.includes('Verify') ? new Promise(() => undefined) : success(status)
  })
  await open()
  pageStack.setForeground(false)
  state.buy(goods)
  await wait()
  // The 3 s pass without a confirmation from the phone, but the order is noted as charged, so the
  // popup waits for it instead of doubting the payment.
  pageStack.setForeground(true)
  await wait(5000)
  expect(popup()).toContain('支付确认中')
})

it('an iPhone that fails in the words of a cancel may have charged all the same', async () => {
  vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform: 'ios' })
  vi.spyOn(phone, 'appleProducts').mockResolvedValue([goods.iap_product_id])
  // Apple's cancel is the number 2. With 21 the order stays open in spite of the word, and the
  // service is asked.
  vi.spyOn(phone, 'buyFromApple').mockRejectedValue(new ShellFailure('purchase', 'cancelled, Code=21'))
  await open()
  state.buy(goods)
  await wait(5000)
  expect(sentMethods()).toContain('TenantPointPackage.GetOrderStatus')
  expect(openOrders.all()).toHaveLength(1)
})

describe('nobody is asked for money', () => {
  it.each([
    {
      when: 'nothing can pay, also on an iPhone whose user would be sent to the web',
      set() {
        // `buy` asks canPay before it looks at ios_pay, so this message wins over the one for
        // iPhones.
        canPay.mockReturnValue(false)
        vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform: 'ios' })
        useWebConfigStore().setWebConfig({ ios_pay: '0' })
      },
      says: '暂不支持在线支付',
      orders: 0,
    },
    {
      when: 'the tenant sells nothing on iPhones',
      set() {
        vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), platform: 'ios' })
        useWebConfigStore().setWebConfig({ ios_pay: '0' })
      },
      says: '当前暂不支持购买，请稍后再试',
      orders: 0,
    },
    { when: 'the order has no number', set: () => (created = success({})), says: '创建订单失败，请重试' },
    { when: 'the order is refused', set: () => (created = refuse(400, '套餐已下架')), says: '套餐已下架' },
    {
      when: 'the service fails without a word',
      set: () => (created = http(502, '<html>')),
      says: '订单没有创建成功，也没有扣款，请稍后重试',
    },
    {
      when: 'its answer breaks off',
      set: () => (created = http(200, '{"ret":200,"da')),
      says: '订单没有创建成功，也没有扣款，请稍后重试',
    },
    {
      when: 'a successful answer holds the refusal',
      set: () => (created = success({ ret: 400, msg: '套餐已下架' })),
      says: '套餐已下架',
    },
    {
      when: 'nothing is signed',
      set: () => (created = success({ order_id: 12 })),
      says: '获取支付参数失败，请重试',
    },
  ])('when $when, and the user reads why', async ({ set, says, orders = 1 }) => {
    set()
    await open()
    state.buy(goods)
    await wait(2000)
    expect(asked()).toEqual([says])
    expect([ordersMade(), payWithWechat.mock.calls.length]).toEqual([orders, 0])
    // An order left open here would make the next tap ask about a payment that was never begun.
    expect(openOrders.all()).toEqual([])
  })

  it('before an account without a way back has been asked about', async () => {
    useUserStore().setUserInfo({ id: 1, phone: '' })
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await open()
    state.buy(goods)
    await wait(2000)
    expect(asked()).toEqual([expect.stringContaining('没有绑定手机号')])
    expect(ordersMade()).toBe(0)
    // Who goes on all the same can pay.
    state.buy(goods)
    await wait(2000)
    expect(ordersMade()).toBe(1)
  })

  it('before the login', async () => {
    useUserStore().clearUserInfo()
    // The link would be looked up after 800 ms, but without a login the page asks for nothing.
    await open('?order_id=12')
    await wait(2000)
    expect(sentMethods().filter((method) => /Order|Info/.test(method))).toEqual([])
    state.buy(goods)
    expect(openPages().at(-1)).toBe('pages/user/login')
  })

  it('after the login has ended, which opens only once they pay', async () => {
    const login = vi.fn()
    const stop = events.on('showLogin', login)
    // The login ends with the silent request for the user that the page makes when shown, which
    // must not bring up the login by itself.
    serve((method) => (method.includes('Tenant.Info') ? refuse(401, '请重新登录') : success({})))
    await open()
    await wait(2000)
    expect([useUserStore().hasLogin(), login.mock.calls.length]).toEqual([false, 0])
    state.buy(goods)
    expect(openPages().at(-1)).toBe('pages/user/login')
    stop()
  })
})

it('an order that was paid before a new start is shown as paid, however slowly the shop loads', async () => {
  openOrders.open({ id: '12', type: 2 })
  status = { status: 1 }
  // `wait` starts as the argument is evaluated, so the 5 s pass while the page is open but not
  // mounted, and the news may come before anything listens.
  const opening = open('', wait(5000))
  void watchOrders()
  await opening
  await wait(100)
  expect(popup()).toContain('充值成功')
})

describe('a link with an order', () => {
  it.each([
    { paid: 0, link: '12', says: '未查询到支付成功' },
    { paid: 1, link: '12', says: '充值成功' },
    { paid: 1, link: 'abc', says: '' },
  ])('$link whose state is $paid says "$says"', async ({ paid, link, says }) => {
    status = { status: paid }
    await open(`?order_id=${link}`)
    await wait(5000)
    expect([...said(), popup()].join()).toContain(says)
    // An empty text is contained in anything, so for 'abc', which parseInt turns into NaN, this
    // line is the real check.
    expect(sentMethods().includes('TenantPointPackage.GetOrderStatus')).toBe(says !== '')
  })
})

// leaveShop goes back to the last page beneath that is not a shop. From home and studio that is
// one step; with the ledger as returnPage it is one more, past the sender to the studio. A tab as
// sender leads to the user page, unless a returnPage is given.
it.each([
  { from: 'a studio', pages: ['/pages/image/banana'], to: 'pages/image/banana' },
  { from: 'the home page', pages: [], to: 'pages/user/index' },
  {
    from: 'the home page, which wants the user back',
    pages: [],
    query: '?returnPage=x',
    to: 'pages/index/index',
  },
  {
    from: 'the points ledger of a studio',
    pages: ['/pages/image/banana', '/pages/user/login'],
    query: '?returnPage=pages%2Fbill%2Fpoint',
    to: 'pages/image/banana',
  },
])('who came from $from gets to $to after the purchase', async ({ pages, query = '', to }) => {
  // Drops the studio that beforeEach has opened, so the rows without pages have only the home page
  // beneath the shop.
  await pageStack.relaunch('/pages/index/index')
  for (const page of pages) await pageStack.open(page)
  status = { status: 1 }
  await open(query)
  state.buy(goods)
  await wait(9000)
  expect(openPages().at(-1)).toBe(to)
})
