/*
 * Runs the home page in its designed and its default form, and sets through `account` what the
 * service has to offer. Pages are reloaded while scripts or answers are held back, so that what
 * shows meanwhile can come from the first HTML or from the phone's own storage. Failures are
 * brought about by routes or by an ordered answer, and then lifted before the user tries again.
 */
import type { Route } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack, tab } from './steps'

test('a tenant designs the home page, and users follow it there and back', async ({ page, account }) => {
  await account.signIn()
  await account.design({ enabled: true })
  await page.goto('/h5/')
  await expect(page.getByRole('heading', { name: '本周精选 第 1 期' })).toBeVisible()

  // The first frame, before any code is there.
  const code: Route[] = []
  // The routes are collected and left unanswered, so the page stays as its HTML alone draws it.
  await page.route(/assets\/.*\.js/, (route) => void code.push(route))
  // With scripts held back the load event would not come, so the reload waits for the commit
  // alone.
  await page.reload({ waitUntil: 'commit' })
  await expect(page.locator('.ui-brandbar')).toBeVisible()
  await expect(page.locator('.ui-hero')).toHaveCount(0)
  // Otherwise this page would begin now, and find the next version.
  for (const route of code) await route.abort()
  await page.unroute(/assets\/.*\.js/)

  // The next start shows it before the service has answered, and then its next version.
  await account.design({ version: 2 })
  const answer = await holdBack(page, /PageDesign\.GetVersion/)
  await page.reload({ waitUntil: 'commit' })
  await expect(page.getByRole('heading', { name: '本周精选 第 1 期' })).toBeVisible()
  answer()
  await expect(page.getByRole('heading', { name: '本周精选 第 2 期' })).toBeVisible()

  await page.getByRole('button', { name: '水墨山水壁纸', exact: true }).click()
  await page.getByRole('button', { name: '一键生成同款' }).click()
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(page.getByRole('textbox')).toHaveValue(/^水墨山水，红日/)

  await account.design({ enabled: false })
  await page.goto('/h5/')
  await page.reload()
  await expect(page.getByRole('button', { name: 'AI 生图' })).toBeVisible()
  // A heading that is not drawn yet counts as hidden, too, hence the wait for the default button
  // first.
  await expect(page.getByRole('heading', { name: /本周精选/ })).toBeHidden()
})

test('sections that could not be loaded come when the user returns', async ({ page, account }) => {
  await account.signIn()
  await account.design({ enabled: true })
  const lists = /Tenant\.GetBannerList|PromptTemplate\.GetPublicList/
  await page.route(lists, (route) => route.fulfill({ status: 502 }))
  await page.goto('/h5/')
  await expect(page.getByText('暂无轮播图')).toBeVisible()
  await expect(page.getByRole('heading', { name: '加载失败，请重试' })).toBeVisible()

  // Lifted before the tabs are changed, for the return to the home tab is what asks for both lists
  // again.
  await page.unroute(lists)
  for (const name of ['作品', '首页']) await tab(page, name).click()
  await expect(page.getByRole('button', { name: '轮播图 1' })).toBeVisible()
  await expect(page.getByRole('article').filter({ hasText: '水墨山水壁纸' })).toBeVisible()
})

test('the design also stands on a page of its own, which can be loaded again', async ({ page, account }) => {
  await account.design({ enabled: true })
  await account.order('PageDesign.GetDesign', { html: true })
  await page.goto('/h5/#/pages/index/design-home')
  await expect(page.getByText('加载失败')).toBeVisible()
  await page.getByRole('button', { name: '点击重试' }).click()
  await expect(page.getByRole('heading', { name: '本周精选 第 1 期' })).toBeVisible()
})
