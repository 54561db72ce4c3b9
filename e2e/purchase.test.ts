/*
 * Plays purchases from the first tap to the credited points, including late points, silent
 * payments and receipts that fail to arrive. The payment page sits in a frame, where the tests
 * choose how a payment ends, while the account fixture sets when the points come. Where time
 * matters, the browser clock is installed before the page opens and later run ahead. Counting
 * orders and reading the balance shows that nobody pays twice.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, runAhead } from './steps'

const paymentPage = (page: Page) => page.frameLocator('iframe[title="支付"]')
/** Chooses what happens on the payment page. */
const choose = (page: Page, way: string) =>
  paymentPage(page).getByRole('button', { name: way, exact: true }).click()

/**
 * Agreement comes first, then a double click on the pay button; tests that count the orders
 * afterwards thereby also prove that the second click made none.
 */
async function buy(page: Page) {
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await page.getByRole('button', { name: '立即支付' }).dblclick()
}

/** Leaves no room on the phone, not even where a cache was. */
function fillStorage() {
  // Starts with big pieces and halves the size whenever one no longer fits, down to a single
  // character. The part number runs on across sizes, so no entry replaces an earlier one and frees
  // room.
  for (let size = 4_000_000, part = 0; size >= 1; size = Math.floor(size / 2)) {
    const text = JSON.stringify({ data: { owner: 1, text: 'x'.repeat(size) } })
    try {
      // The loop has no end of its own; it stops when setItem throws because the storage is full.
      for (;;) localStorage.setItem(`full_${part++}`, text)
    } catch {
      continue
    }
  }
}

test('a studio is short of points; its user is offered enough, finds the form as it was, and submits', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 5 })
  // This is the price that the page is told. With 5 points it lacks 1035 - 5 = 1030.
  const config = { banana: { model: { banana2: 1035, banana: 1035 } } }
  await account.order('Tenant.GetPublicPointsConfig', { answer: { config }, times: 9 })
  await page.goto('/h5/#/pages/image/banana')
  const prompt = page.getByRole('textbox', { name: '图片描述' })
  await prompt.fill('海边的猫')
  await page.getByRole('button', { name: '立即生成' }).click()
  await page.getByRole('button', { name: '立即充值' }).click()

  await expect(onTop(page).getByText('还差 1030 积分')).toBeVisible()
  await expect(page.getByRole('radio', { name: '轻量套餐' })).toBeChecked()
  await page.getByRole('radio', { name: '入门套餐' }).check()
  // The smaller plan brings 600 points, and 1030 - 600 = 430 are still missing. That is why the
  // plan with 1400 was chosen beforehand.
  await expect(page.getByText('仍差 430 积分')).toBeVisible()
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await buy(page)
  await expect(paymentPage(page).getByRole('heading')).toHaveText('¥12')
  await choose(page, '确认支付')
  const paid = page.getByRole('dialog', { name: '充值成功' })
  await expect(paid).toContainText('到账积分1400')
  await paid.getByRole('button', { name: '知道了' }).click()

  await expect(prompt).toHaveValue('海边的猫')
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
  // 5 + 1400 - 10 = 1395: the account is charged 10 points, not the 1035 of the prepared answer.
  expect(await account.points()).toBe(1395)
  expect(await account.requests('TenantPointPackage.CreateOrder')).toHaveLength(1)
})

test('who becomes a member for a template finds it again at once', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/')
  const template = page.getByRole('button', { name: '做同款：把自己做成盲盒手办' })
  await template.click()
  await page.getByRole('button', { name: '去开通会员' }).click()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await page.getByRole('button', { name: /开通月卡$/ }).click()
  await choose(page, '确认支付')
  await page.getByRole('button', { name: '知道了' }).click()

  // Checked without scrolling first, so the page must have returned to the place where the
  // template was tapped.
  await expect(template).toBeInViewport()
  await template.click()
  await expect(page.getByRole('textbox', { name: '图片描述' })).toHaveValue(/盲盒手办/)
})

test('who has paid already waits for the points, and is not sent to pay again', async ({ page, account }) => {
  await account.signIn({ points: 5 })
  // Keeps the points away until the value is set to 0 further down; up to then the order is paid
  // but not credited.
  await account.payments({ creditsAfter: 3_600_000 })
  await page.clock.install()
  await page.goto('/h5/#/pages/image/banana')
  await page.getByRole('textbox', { name: '图片描述' }).fill('海边的猫')
  const submit = page.getByRole('button', { name: '立即生成' })
  await submit.click()
  await page.getByRole('button', { name: '立即充值' }).click()
  await buy(page)
  await choose(page, '确认支付')
  await page.getByRole('button', { name: '知道了' }).click()

  await submit.click()
  const sheet = page.getByRole('dialog', { name: '支付已完成，积分稍后到账' })
  await expect(sheet).toContainText('还差 5 积分')
  // The first button offers to wait, so a hasty tap does not lead to a second payment.
  await expect(sheet.getByRole('button').first()).toHaveText('等待到账')
  await account.payments({ creditsAfter: 0 })
  // The expectation is handed over while still pending, without an await of its own, so that time
  // can move on while it waits.
  await runAhead(page, expect(sheet).toBeHidden())
  await submit.click()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
  // 5 points, 600 bought and 10 spent on the picture make 595.
  expect(await account.points()).toBe(595)
})

test('a payment whose answer never comes is found after a new start, and no second one is made unasked', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 0 })
  await account.payments({ creditsAfter: 3_600_000 })
  await page.clock.install()
  await page.goto('/h5/#/pages/plans/index')
  // Has to happen before the purchase, so that the order is made when the storage has no room
  // left.
  await page.evaluate(fillStorage)
  await buy(page)
  await choose(page, '支付后不通知应用')
  await page.reload()

  await buy(page)
  await page
    .getByRole('dialog', { name: '上一笔订单待确认' })
    .getByRole('button', { name: '暂不支付' })
    .click()
  // The second attempt led to a question instead of an order, and declining it leaves the count at
  // one.
  expect(await account.requests('TenantPointPackage.CreateOrder')).toHaveLength(1)

  await account.payments({ creditsAfter: 0 })
  const paid = page.getByRole('dialog', { name: '充值成功' })
  await runAhead(page, expect(paid).toContainText('到账积分600'))
  await page.getByRole('button', { name: '知道了' }).click()
  await expect(page).toHaveURL(/user\/index/)
  await expect(page.getByText('600', { exact: true })).toBeVisible()
  expect(await account.points()).toBe(600)
})

test.describe('on an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15' })

  test('a receipt that did not arrive is sent again at the next start, and the points come', async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 0 })
    await page.clock.install()
    // The receipt is stopped in the browser and never reaches the server, so the payment is made
    // but the points stay at 0.
    await page.route(/VerifyIapReceipt/, (route) => route.abort())
    await page.goto('/h5/#/pages/plans/index')
    await buy(page)
    await choose(page, '确认支付')
    const late = page.getByRole('dialog', { name: '支付已完成，积分稍后到账' })
    await runAhead(page, expect(late).toBeVisible())
    expect(await account.points()).toBe(0)

    // Leaves the document altogether. Going straight to the next address would change only the
    // part behind the "#" and would not be a new start.
    await page.goto('about:blank')
    // Lifted while no page of the app is open, so it is the new start that must send the receipt.
    await page.unroute(/VerifyIapReceipt/)
    await page.goto('/h5/#/pages/user/index')
    await expect(page.getByText('积分已到账，可立即使用')).toBeVisible()
    await expect(page.getByText('600', { exact: true })).toBeVisible()
    expect(await account.points()).toBe(600)
  })
})
