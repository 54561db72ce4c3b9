/*
 * Guards the payment for a tool's use, with the text converter as the example, when prices cannot
 * be read, answers are slow, pages reload or a second tab joins in. The tests delay or drop the
 * quote, the charge or the conversion, then compare the number of charges with the points left. A
 * use costs 0.5 here, so 9.5 of 10 points means that it was paid exactly once.
 */
import { expect, test } from './fixtures'
import { onTop, openAnew, tap } from './steps'

const converter = '/h5/#/pages/minitools/texttool'
/**
 * Fits the button whatever follows its name: a price, 限时免费 or 上次已扣费. Tapping by this pattern
 * therefore does not wait for the price.
 */
const convert = /^开始转换/
/** Tapped before its price is there, it asks. */
const priced = /^开始转换.*消耗/

test('a price that could not be read is asked about first, and a double tap does not say yes', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await account.order('ToolboxBilling.Quote', { drop: true })
  await page.goto(converter)
  await onTop(page).getByRole('textbox').fill('头发')
  const button = page.getByRole('button', { name: convert })
  await expect(button).toContainText('限时免费')
  // Measured before the first tap, because the second has to land on the same spot of the screen
  // even if the question covers the button by then. A tap on the locator would aim at the button
  // again.
  const { x, y, width, height } = (await button.boundingBox())!
  const touch = () => page.touchscreen.tap(x + width / 2, y + height / 2)
  await touch()
  await page.waitForTimeout(120)
  await touch()

  const question = page.getByRole('dialog', { name: '确认积分' })
  await expect(question).toContainText('本次需要消耗 0.5 积分')
  // Leaves a charge set off by the second tap time to arrive; counting at once could miss it.
  await page.waitForTimeout(500)
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(0)
  await question.getByRole('button', { name: '确定使用' }).click()
  await expect(page.getByRole('region', { name: '转换结果' })).toContainText('頭髮')
  expect(await account.points()).toBe(9.5)

  // It may have risen since.
  await onTop(page).getByRole('textbox').fill('发票')
  await expect(button).toContainText('0.5')
  await account.order('ToolboxBilling.Quote', { drop: true, times: 3 })
  await tap(page, convert)
  await expect(question).toContainText('暂时查不到本次价格')
  await tap(page, '取消')
  await page.context().setOffline(true)
  await tap(page, convert)
  await expect(page.getByText('设备未连接网络')).toBeVisible()
  await page.context().setOffline(false)
  // Still the one charge from the confirmed use: neither the cancelled question nor the tap
  // without a network has added another.
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(1)
})

// Makes two tests of one body, since the reload can interrupt a use at two points: while the
// charge is unanswered, or when it is paid and the result is on its way.
for (const { what, method } of [
  { what: 'charge', method: 'ToolboxBilling.Charge' },
  { what: 'result', method: 'Tool.TextTool' },
])
  test(`a use whose ${what} was on its way when the phone reloaded the page is not paid again`, async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 10 })
    await page.goto(converter)
    const text = onTop(page).getByRole('textbox')
    await text.fill('头发')
    await account.order(method, { delay: 2500 })
    await tap(page, priced)
    // The reload has to wait until the service has the request; earlier, there might be nothing
    // paid to remember.
    await expect.poll(() => account.requests(method)).toHaveLength(1)
    await page.reload()

    await expect(text).toHaveValue('头发')
    await expect(page.getByRole('button', { name: convert })).toContainText('上次已扣费，本次免费')
    await tap(page, convert)
    await expect(page.getByRole('region', { name: '转换结果' })).toContainText('頭髮')
    expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(1)
    expect(await account.points()).toBe(9.5)
  })

test('who leaves a tool at work and comes back waits for it, and a second tab takes no result away', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 10 })
  await page.goto(converter)
  await onTop(page).getByRole('textbox').fill('头发')
  await account.order('Tool.TextTool', { delay: 3000 })
  await tap(page, priced)
  await expect.poll(() => account.requests('Tool.TextTool')).toHaveLength(1)
  // The page is left while the conversion still has up to three seconds to go. Coming back finds
  // it at work, shows its result and pays nothing more.
  await openAnew(page, converter)
  await onTop(page).getByRole('button', { name: '处理中…' }).click()
  const result = onTop(page).getByRole('region', { name: '转换结果' })
  await expect(result).toContainText('頭髮')
  expect(await account.points()).toBe(9.5)

  // Tabs of one context share their storage, so a result kept there could show up under the other
  // tab's text or be replaced by its result. Both are ruled out here.
  const other = await context.newPage()
  await other.goto(converter)
  await onTop(other).getByRole('textbox').fill('发票')
  await expect(onTop(other).getByRole('region', { name: '转换结果' })).toHaveCount(0)
  await tap(other, priced)
  await expect(onTop(other).getByRole('region', { name: '转换结果' })).toContainText('發票')
  await expect(result).toContainText('頭髮')

  // An old result does not stand under a new text.
  await onTop(page).getByRole('textbox').fill('头')
  await expect(result).toHaveCount(0)
  await tap(page, '上次结果')
  await expect(result).toContainText('頭髮')
})

test('a tap on the points opens the ledger at once, however slow the service is', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto(converter)
  const points = onTop(page).getByRole('button', { name: '10 积分' })
  await expect(points).toBeVisible()
  // Ordered after the points are on display, so it slows the later reads alone. The 15 seconds
  // exceed the 10 allowed for the ledger, which therefore must open without waiting for the
  // balance.
  await account.order('Video.GetBalance', { delay: 15_000, times: 9 })
  await points.click()
  await expect(page).toHaveURL(/bill\/point/, { timeout: 10_000 })
})
