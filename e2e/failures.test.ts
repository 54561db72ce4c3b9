/*
 * Breaks something the app depends on, its own script, a feature of the browser, a part loaded
 * later or the rows of the service's lists, and checks that the user gets a message, a way to
 * retry or the rest of the page. The damage is set up before the page opens. Where a retry is
 * tested, the block is lifted first.
 */
import { expect, test } from './fixtures'
import { onTop } from './steps'

test('a start without the app’s own code offers a reload', async ({ page }) => {
  await page.route(/\/assets\/index-.*js$/, (route) => route.abort())
  await page.goto('/h5/')
  await expect(page.getByRole('alert')).toContainText('页面加载失败')
  await page.unroute(/\/assets\/index-.*js$/)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(page.getByRole('heading', { name: '拾光创作' })).toBeVisible()
})

test('a phone that is too old for the app says so', async ({ page }) => {
  // An init script runs before the scripts of the page, so the app already starts without
  // Object.hasOwn.
  await page.addInitScript(() => Object.assign(Object, { hasOwn: undefined }))
  await page.goto('/h5/')
  await expect(page.getByRole('heading', { name: '手机系统版本过低' })).toBeVisible()
})

test('an agreement whose cleaner did not come can be asked for again', async ({ page }) => {
  await page.route(/\/purify/, (route) => route.abort())
  await page.goto('/h5/#/pages/article/index?name=user')
  const retry = page.getByRole('button', { name: '重试' })
  await expect(retry).toBeVisible()
  await page.unroute(/\/purify/)
  await retry.click()
  await expect(onTop(page).getByText(/请您在注册前阅读本协议/)).toBeVisible()
})

test('a row that is none costs only itself', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  // The service sends one in each of its lists.
  const spoil = (value: unknown): unknown => {
    // Puts null before the first row of a list of objects, at any depth: {list: [{id: 1}]} becomes
    // {list: [null, {id: 1}]}. Empty lists and lists of plain values stay as they are.
    if (Array.isArray(value)) return typeof value[0] === 'object' ? [null, ...value.map(spoil)] : value
    if (typeof value !== 'object' || value === null) return value
    return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, spoil(part)]))
  }
  await page.route(/\/\?.*s=/, async (route) => {
    // The request really goes to the service, and just its JSON is altered on the way back.
    const response = await route.fetch()
    await route.fulfill({ response, json: spoil(await response.json()) })
  })

  await page.goto('/h5/')
  await expect(onTop(page).getByRole('button', { name: '证件照' })).toBeVisible()
  await expect(onTop(page).getByRole('tab')).not.toHaveCount(1)
  await page.goto('/h5/#/pages/plans/index')
  await expect(page.getByRole('radio', { name: '轻量套餐' })).toBeVisible()
  await page.goto('/h5/#/pages/level/index')
  await expect(page.getByRole('radio', { name: '年卡' })).toBeVisible()
  // An answer may still be on its way when the test ends; ignoreErrors keeps its handler from
  // failing the test.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
})
