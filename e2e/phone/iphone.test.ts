/*
 * Buys points in the played iPhone app and follows the money from Apple's queue to the account.
 * The page asks the shop through the phone's bridge, the shop charges and tells the page, and the
 * page sends the receipt on and finishes the charge. The tests therefore compare the text on the
 * page, what is left in `shop.queue` and the points booked, with restarts, cancels or blocked
 * receipts put between those steps.
 */
import type { Page } from '@playwright/test'
import { runAhead, tap } from '../steps'
import { AppleShop } from './appleShop'
import { expect, test as base } from './playedPhone'

/**
 * A test that doesn't ask for `shop` gets neither the sign-in nor the purchase plug-in's answers.
 * The shop must exist before the first page loads, because its constructor fills the `ways` that
 * the app's calls end in.
 */
const test = base.extend<{ shop: AppleShop }>({
  shop: async ({ phone, account, baseURL }, use) => {
    await account.signIn({ points: 0 })
    await use(new AppleShop(phone, baseURL!))
  },
})
test.use({
  platform: 'ios',
  userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
})

const paid = (page: Page) => page.getByText('积分已到账，可立即使用')

async function buy(page: Page) {
  await page.goto('https://localhost/#/pages/plans/index')
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
}

/** The phone has ended the app. */
async function startAnew(page: Page, shop: AppleShop) {
  // The app's addresses differ only after the "#", so going straight from one to the other would
  // keep the old page alive. The blank page between them forces a real load.
  await page.goto('about:blank')
  shop.startApp()
  await page.goto('https://localhost/#/pages/user/index')
}

test('an app that ends before the receipt has arrived gets the points at its next start, once', async ({
  page,
  shop,
  account,
}) => {
  await page.route(/VerifyIapReceipt/, (route) => route.abort())
  await buy(page)
  // The sale runs on after the plug-in has answered, so the test waits for the charge before it
  // takes the page away.
  await expect.poll(() => shop.queue.length).toBe(1)
  await page.goto('about:blank')
  expect(await account.points()).toBe(0)

  await page.unroute(/VerifyIapReceipt/)
  await startAnew(page, shop)
  await expect(paid(page)).toBeVisible()
  await expect.poll(() => shop.queue.length).toBe(0)
  await startAnew(page, shop)
  await expect(page.getByText('600', { exact: true })).toBeVisible()
  expect(await account.points()).toBe(600)
})

test('a bank that asks first ends the payment like a cancel: its points come all the same', async ({
  page,
  shop,
  account,
}) => {
  shop.answer = 'cancel'
  await buy(page)
  await expect(page.getByText('支付已取消')).toBeVisible()
  // Charges without a purchase call from the page, as when the bank agrees after the app has heard
  // "Failed".
  await shop.charge('points.600')
  await expect(paid(page)).toBeVisible()
  await expect.poll(() => shop.queue.length).toBe(0)
  expect(await account.points()).toBe(600)
})

test('two purchases that a parent allows later pay two orders', async ({ page, shop, account }) => {
  shop.answer = 'ask a parent'
  await buy(page)
  await expect(page.getByText('对方同意后会自动到账')).toBeVisible()
  await tap(page, '知道了')
  await tap(page, '立即支付')
  await expect(page.getByText('还在等待家长或监护人同意')).toBeVisible()
  await tap(page, '继续支付')
  await expect(page.getByText('对方同意后会自动到账')).toBeVisible()

  // The receipt of one arrives later, when the other one is done.
  let late: string | undefined
  await page.route(/VerifyIapReceipt/, (route) => {
    const { order_id } = route.request().postDataJSON()
    // The first order to send a receipt becomes the late one, and its repeats are blocked too. The
    // other order passes, which gives 600 points now and 1200 after the next start.
    late ??= order_id
    return order_id === late ? route.abort() : route.continue()
  })
  await startAnew(page, shop)
  await shop.charge('points.600')
  await shop.charge('points.600')
  await expect(paid(page)).toBeVisible()
  expect(await account.points()).toBe(600)
  await page.unroute(/VerifyIapReceipt/)
  await startAnew(page, shop)
  await expect.poll(() => account.points()).toBe(1200)
  await expect.poll(() => shop.queue.length).toBe(0)
})

test('what was paid before the app was installed anew pays the next order', async ({
  page,
  shop,
  account,
}) => {
  // Charged before a page exists, so it waits in the queue. A purchase of the same product hands
  // it out again instead of taking money twice, hence one entry in `taken`.
  await shop.charge('points.600')
  await buy(page)
  await expect(paid(page)).toBeVisible()
  expect([await account.points(), shop.taken.length]).toEqual([600, 1])
})

test('a charge that Apple tells of again pays no other order, and the next one is asked for', async ({
  page,
  shop,
  account,
}) => {
  shop.answer = 'cancel'
  await buy(page)
  await expect(page.getByText('支付已取消')).toBeVisible()
  shop.answer = 'pay'
  for (const points of [600, 1200]) {
    await buy(page)
    await expect(paid(page)).toBeVisible()
    await expect.poll(() => shop.queue.length).toBe(0)
    expect(await account.points()).toBe(points)
    // Put into the queue directly, so that the next start tells of it and not the running page.
    // Had the first repeat paid the cancelled order, the second turn would end at 1800 instead of
    // 1200.
    shop.queue.push(shop.finished.at(-1)!)
    await startAnew(page, shop)
    await expect.poll(() => shop.queue.length).toBe(0)
  }
})

test('a new app waits until its user allows it the network, and shows the way', async ({
  page,
  phone,
  baseURL,
}) => {
  let isAllowed = false
  await phone.page.route(`${baseURL}/**`, (route) => (isAllowed ? route.continue() : route.abort()))
  // The clock has to be in place before the page loads, or timers set at its start would run in
  // real time.
  await page.clock.install()
  await page.goto('https://localhost/')
  await runAhead(page, expect(page.getByRole('dialog', { name: '开启网络权限' })).toBeVisible())
  isAllowed = true
  await runAhead(page, expect(page.getByRole('dialog', { name: '隐私政策提示' })).toBeVisible())
  await expect(page.getByText('文字生图')).toBeVisible()
})
