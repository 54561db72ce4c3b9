import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

const templates = 'PromptTemplate.GetPublicList'
const onTop = (page: Page) => page.locator('.shell-page:not([inert])')
const card = (page: Page, title: string) => onTop(page).getByRole('article').filter({ hasText: title })
const tap = (page: Page, name: string) => onTop(page).getByRole('button', { name, exact: true }).click()
const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).click()

test('on a slow network the newest category wins, and only a paid template fills a studio', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 30 })
  await page.goto('/h5/')
  await tap(page, '提示词广场')
  await expect(card(page, '水墨山水壁纸')).toBeVisible()
  await account.order(templates, { delay: 1500 })
  await page.getByRole('tab', { name: '国风' }).click()
  await page.getByRole('tab', { name: '写真' }).click()
  await expect(card(page, '霓虹雨夜街头')).toBeVisible()
  await page.waitForTimeout(1600)
  await expect(card(page, '水墨山水壁纸')).toBeHidden()

  const ask = async () => {
    await tap(page, '清新人像写真')
    await answer(page, '一键生成同款')
    await expect(page.getByRole('dialog')).toContainText('本创作者模板消耗 15 积分')
  }
  await ask()
  await answer(page, '取消')
  await page.goto('/h5/#/pages/image/banana')
  await expect(onTop(page).getByRole('textbox')).toHaveValue('')
  await page.goBack()
  expect(await account.points()).toBe(30)

  await ask()
  await answer(page, '确定')
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(onTop(page).getByRole('textbox')).toHaveValue(/^自然光人像写真/)
  expect(await account.points()).toBe(15)
  await page.goBack()
  await expect(card(page, '清新人像写真')).toContainText('已购')
})
