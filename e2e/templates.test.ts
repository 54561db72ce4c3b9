/*
 * Buys a template from the strip on a demo page and checks that the purchase is made once and
 * remembered, whatever happens on the way: a lost session, a failed answer or a user who leaves.
 * The prompt field shows whether the template was filled in, the strip whether it counts as
 * bought, and the account what was paid.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack, onTop, signInByPhone, tap } from './steps'

const title = '清新人像写真'
const checkUse = 'TemplateLevel.checkUse'
const demo = '/h5/#/pages/demo/templates'

const prompt = (page: Page) => onTop(page).getByRole('textbox').first()
/** The template in the strip of the page on top. */
const inStrip = (page: Page) => onTop(page).getByRole('button', { name: title }).first()

/**
 * Stops where the app may ask about the price: the caller taps 确定 for a template not yet bought,
 * and nothing more for one that is.
 */
async function useFromStrip(page: Page) {
  await inStrip(page).click()
  await tap(page, '使用')
}

test('a template bought once is used everywhere, also after a login on the way', async ({
  page,
  account,
}) => {
  // Kept in a constant because the later login must reach the same account, and with it the
  // purchase.
  const phone = '13700000001'
  await account.signIn({ points: 30, phone })
  await page.goto(demo)
  await expect(page.getByText('30 积分')).toBeVisible()
  await useFromStrip(page)
  await tap(page, '确定')
  await expect(page.getByText('已扣除 15 积分，已填入模板内容')).toBeVisible()
  await expect(prompt(page)).toHaveValue(/^自然光人像写真/)
  // Exact, since the notice 已扣除 15 积分 contains the same words and would match as well.
  await expect(page.getByText('15 积分', { exact: true })).toBeVisible()
  await expect(inStrip(page)).toContainText('已购')

  await page.goto('/h5/#/pages/index/index')
  const card = page.getByRole('article').filter({ hasText: title })
  await expect(card).toContainText('已购')
  await card.getByRole('button', { name: '做同款' }).click()
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(prompt(page)).toHaveValue(/^自然光人像写真/)

  await page.goto(demo)
  await page.reload()
  await expect(inStrip(page)).toContainText('已购')
  await account.order('Video.GetBalance', { expire: true })
  await page.reload()
  // With the session expired the strip shows the price again, although the template was bought.
  // After the login the use goes on by itself, without a second 确定.
  await expect(inStrip(page)).toContainText('15积分')
  await useFromStrip(page)
  await signInByPhone(page, account, phone)
  await expect(prompt(page)).toHaveValue(/^自然光人像写真/)
  await expect(inStrip(page)).toContainText('已购')

  // Three uses, two from the strip and one from the card, but a single purchase: 30 − 15 = 15.
  expect(await account.requests(checkUse)).toHaveLength(1)
  expect(await account.points()).toBe(15)
})

test('a purchase whose answer the gateway swallows is found in the list, not paid for again', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 30 })
  await page.route(/TemplateLevel\.checkUse/, async (route) => {
    // The request really reaches the service, so the points are spent; just the answer is
    // exchanged for a 502. A route that failed without this fetch would test a purchase that never
    // took place.
    await route.fetch()
    await route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>502 Bad Gateway</h1>' })
  })
  await page.goto(demo)
  await useFromStrip(page)
  await tap(page, '确定')
  await expect(prompt(page)).toHaveValue(/^自然光人像写真/)
  await expect(inStrip(page)).toContainText('已购')
  expect(await account.points()).toBe(15)
})

test('a slow purchase can be left: what was typed meanwhile stays', async ({ page, account }) => {
  await account.signIn({ points: 30 })
  const answer = await holdBack(page, /TemplateLevel\.checkUse/)
  await page.goto(demo)
  await useFromStrip(page)
  await tap(page, '确定')
  await expect(page.getByText('请稍候...')).toBeVisible()
  // Going back ends the waiting, not the page: the prompt field below is still the one on the demo
  // page.
  await page.goBack()
  await expect(page.getByText('购买仍在进行，完成后可直接使用')).toBeVisible()
  await prompt(page).fill('海边的猫')
  answer()
  await expect(page.getByText('已扣除 15 积分')).toBeVisible()
  await expect(inStrip(page)).toContainText('已购')
  // The held answer has arrived by now and marks the template as bought, but must not overwrite
  // what was typed.
  await expect(prompt(page)).toHaveValue('海边的猫')
})
