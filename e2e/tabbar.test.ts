/*
 * Drives the bottom tab bar in a browser and checks which entries it shows, with which icons and
 * badges. Each test signs in and orders how the service answers a method before the load or tap
 * that sends the request. Counting the requests then shows whether a list or total was fetched
 * again or kept.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack, onTop, tab } from './steps'

const tabs = (page: Page) => onTop(page).getByRole('navigation', { name: '主导航' }).getByRole('button')

const lists = 'Tenant.GetBottomNavs'
/**
 * The spread comes last, so { status: 0 } replaces the default 1, while icon_url is there just for
 * entries that pass it.
 */
const entry = (name: string, target: string, sort: number, other = {}) => ({
  name,
  target,
  sort,
  status: 1,
  ...other,
})

test('the tenant’s entries come with their icons, lead to its pages, and none stands there without one', async ({
  page,
  account,
}) => {
  // Given out of order on purpose: by sort the bar must read 发现 (1), AI 助手 (2), 个人中心 (3). 活动
  // shares sort 2 but drops out through status 0. The first target lacks its leading slash and
  // must still open user/index.
  const data = [
    entry('个人中心', 'pages/user/index', 3, { icon_url: '/uploads/missing.png' }),
    entry('活动', '/pages/plans/index', 2, { status: 0 }),
    entry('AI 助手', '/pages/assistant/index', 2),
    entry('发现', '/pages/index/index', 1, { icon_url: '/uploads/sample/logo.svg' }),
  ]
  await account.signIn()
  await account.order(lists, { answer: { data, version: 7 }, times: 9 })
  const letGo = await holdBack(page, /logo\.svg/)
  // Listening starts before the load, or the request could pass unnoticed. Once missing.png is
  // asked for, the list has arrived, so the built-in labels checked next are still there because
  // the pictures are not settled.
  const hasList = page.waitForRequest(/missing\.png/)
  await page.goto('/h5/')
  await hasList
  await expect(tabs(page)).toHaveText(['首页', '工具箱', 'AI助手', '作品', '我的'])
  // Not for ever: our own icon stands in for a picture that takes long.
  await expect(tabs(page)).toHaveText(['发现', 'AI 助手', '个人中心'], { timeout: 10_000 })
  // While logo.svg is held back the entry shows an i element; its release swaps in the img. The
  // picture that cannot be loaded keeps its i for good.
  await expect(tab(page, '发现').locator('i')).toBeVisible()
  letGo()
  await expect(tab(page, '发现').locator('img')).toBeVisible()
  await expect(tab(page, '发现').locator('i')).toHaveCount(0)
  await expect(tab(page, '个人中心').locator('i')).toBeVisible()

  await tab(page, '个人中心').click()
  await expect(page).toHaveURL(/user\/index$/)
  await expect(tab(page, '个人中心')).toHaveAttribute('aria-current', 'page')
  await tab(page, 'AI 助手').click()
  await expect(page).toHaveURL(/assistant\/index$/)
  await page.goBack()
  await expect(page).toHaveURL(/user\/index$/)
})

test('without an answer the bar keeps the last list, and at first our own', async ({ page, account }) => {
  await account.signIn()
  await account.order(lists, { drop: true })
  await page.goto('/h5/')
  // Without this wait the built-in labels could be seen before the list was even asked for, and
  // would prove nothing.
  await expect.poll(async () => (await account.requests(lists)).length).toBe(1)
  await expect(tabs(page)).toHaveText(['首页', '工具箱', 'AI助手', '作品', '我的'])

  await account.order(lists, { answer: { data: [entry('主页', '/pages/index/index', 1)], version: 2 } })
  await page.reload()
  await expect(tabs(page)).toHaveText(['主页'])
  await account.order(lists, { html: true, times: 9 })
  await page.reload()
  // One request per load: dropped, answered, then HTML. The third must have gone out before 主页
  // counts as kept.
  await expect.poll(async () => (await account.requests(lists)).length).toBe(3)
  await expect(tabs(page)).toHaveText(['主页'])
})

test('one count of unread messages serves all tabs and the studios’ menu', async ({ page, account }) => {
  await account.signIn()
  await account.order('Tenant.messageUnreadTotal', { answer: { total: 120 } })
  await page.goto('/h5/')
  await expect(tab(page, '我的')).toContainText('99+')
  await tab(page, '作品').click()
  await expect(tab(page, '我的')).toContainText('99+')
  // Both tabs show 99+ for 120, yet the total was fetched once.
  expect(await account.requests('Tenant.messageUnreadTotal')).toHaveLength(1)

  await page.goto('/h5/#/pages/demo/bars')
  await account.order('Tenant.messageUnreadTotal', { answer: { total: 2 } })
  await page.getByRole('button', { name: '菜单' }).click()
  // The end anchor matters: 消息 12 or 消息 120 would not match.
  await expect(page.getByRole('button', { name: '我的消息' })).toContainText(/消息\s*2$/)
  await expect(tab(page, '我的')).toContainText(/我的\s*2$/)
  await page.getByRole('button', { name: '我的作品' }).click()
  await expect(page).toHaveURL(/works\/index$/)
})
