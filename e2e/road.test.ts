/*
 * Walks one new user through the whole app in a single test: consent, a template, the login it
 * asks for, an order of four pictures and the download of one. Each step depends on the state that
 * the one before it left.
 */
import { expect, test } from './fixtures'
import { onTop, runAhead, signInByPhone } from './steps'

test('from the first start to a saved picture', async ({ page, account }) => {
  await account.speed(20)
  await page.clock.install()
  // The tenant's notices come when they come.
  await page.addLocatorHandler(page.getByRole('button', { name: '我知道了' }), (button) => button.click())
  await page.goto('/h5/')
  await page.getByRole('button', { name: '同意', exact: true }).click()

  // A template asks for a login, and goes on after it.
  const template = page.getByRole('article').filter({ hasText: '水墨山水壁纸' })
  await template.getByRole('button', { name: '做同款' }).click()
  await signInByPhone(page, account, '13712345678')

  await expect(page).toHaveURL(/image\/banana$/)
  await expect(page.getByRole('textbox', { name: '图片描述' })).toHaveValue(/^水墨山水，红日/)
  await page.getByText('4张').click()
  await page.getByRole('button', { name: '立即生成' }).click()
  await page.getByRole('button', { name: '查看作品' }).click()

  await expect(page.getByRole('tab', { name: '图文' })).toHaveAttribute('aria-selected', 'true')
  const works = onTop(page).locator('.works-card')
  await expect(works).toHaveCount(4)
  const save = works.getByRole('button', { name: '下载' })
  // The expectation is handed over while still pending, so it can come true as the page's clock is
  // moved ahead.
  await runAhead(page, expect(save).toHaveCount(4))

  // Listening starts before the click, or a quick download could be missed.
  const download = page.waitForEvent('download')
  await save.first().click()
  expect((await download).suggestedFilename()).toMatch(/\.(webp|png|jpe?g)$/)
  await expect(page.getByText('保存成功')).toBeVisible()
  expect(await account.points()).toBe(60)
})
