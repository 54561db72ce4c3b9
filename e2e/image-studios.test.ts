/*
 * Drives the picture pages from choosing photos to finding the finished works. A test signs in
 * first, because the balance given there is what the closing check of the points is measured
 * against; then it opens a page, fills in the form and submits. Pictures go in through one helper
 * that waits until they stand in their card, so nothing is submitted or switched while an upload
 * is under way.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFromAlbum, picture } from './steps'

/**
 * Searches for the buttons only inside the region with this title, so two upload cards on one page
 * are not mixed up. The pictures are named "0", "1" and so on by their index. The closing check
 * counts every picture in the card, not just the new ones, so the card has to be empty before the
 * call.
 */
async function add(page: Page, title: string, count = 1) {
  const card = page.getByRole('region', { name: title })
  const pictures = Array.from({ length: count }, (_, index) => picture(String(index)))
  await chooseFromAlbum(card.getByRole('button', { name: '添加图片' }), pictures)
  await expect(card.getByRole('button', { name: /^移除/ })).toHaveCount(count)
}

test('a room photo needs no words, and its designs lie in the works', async ({ page, account }) => {
  await account.signIn({ points: 45 })
  await page.goto('/h5/#/pages/image/design')
  await add(page, '房间照片')
  await page.getByRole('radio', { name: '2张' }).check()
  // The price is part of the pattern, so the click waits until the form shows 30 points for two
  // pictures. From 45 points that leaves the 15 checked at the end.
  await page.getByRole('button', { name: /生成设计.*消耗 30 积分/ }).click()
  await expect(page.getByText('已提交2 个生成任务')).toBeVisible()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByText('室内装修设计')).toHaveCount(2)
  expect(await account.points()).toBe(15)
})

test('a version that takes fewer pictures says which ones stay', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/image/seedream')
  await page.getByRole('radio', { name: '4.0' }).check()
  // Twelve pictures are accepted under 4.0 and are two more than 5.0 Pro takes, so the switch
  // below has to drop some and say so.
  await add(page, '参考图', 12)
  await page.getByRole('radio', { name: '5.0 Pro' }).check()
  await expect(page.getByText('该版本最多 10 张参考图，已保留前 10 张')).toBeVisible()
  await expect(page.getByRole('button', { name: /^移除第/ })).toHaveCount(10)
})

test('a local edit sends its mask along and lies among the pictures', async ({ page, account }) => {
  await account.signIn({ points: 45 })
  await page.goto('/h5/#/pages/image/inpaint')
  await add(page, '原始图片')
  await add(page, '蒙版图片')
  await page.getByRole('textbox').fill('把桌子换成沙发')
  await page.getByRole('button', { name: /立即生成/ }).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByText('把桌子换成沙发')).toBeVisible()
  const [edit] = await account.requests('Video.Create')
  expect(edit!.body).toMatchObject({ images: expect.stringContaining('0.png'), mask_url: /0\.png$/ })
  // The 45 points at the start less the 35 here make a price of 10 for the edit.
  expect(await account.points()).toBe(35)
})

test('clothes whose photo is refused are replaced before anything is paid', async ({ page, account }) => {
  await account.signIn({ points: 15 })
  await page.goto('/h5/#/pages/image/tryon')
  await add(page, '模特图片')
  await add(page, '服装图片')
  const refusal = '该图片不符合平台规则，请更换后重试'
  // Two refusals, as many as there are pictures on the page. They are ordered after the uploads
  // and before the click, so the first submission meets them and the second no longer does.
  await account.order('Content.CheckImage', { answer: { code: 2002, msg: refusal }, times: 2 })
  await page.getByRole('button', { name: /立即生成/ }).click()
  await expect(page.getByText(refusal)).toBeVisible()
  expect(await account.points()).toBe(15)

  // A card must lose its old picture first, or add would find two remove buttons where it expects
  // one.
  for (const title of ['模特图片', '服装图片']) {
    await page.getByRole('region', { name: title }).getByRole('button', { name: /^移除/ }).click()
    await add(page, title)
  }
  await page.getByRole('button', { name: /立即生成/ }).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByRole('button', { name: '一键换装' })).toBeVisible()
  // One run costs 10 of the 15 points, so the refused attempt has cost nothing.
  expect(await account.points()).toBe(5)
})

test('copies in the style of a picture are paid one by one', async ({ page, account }) => {
  await account.signIn({ points: 45 })
  await page.goto('/h5/#/pages/image/imitate')
  await add(page, '参考图')
  await page.getByRole('textbox').fill('海边日落')
  await page.getByRole('radio', { name: '4张' }).check()
  // Four copies at 10 points each make 40, which leaves 5 of the 45.
  await page.getByRole('button', { name: /立即生成.*消耗 40 积分/ }).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByText('海边日落')).toHaveCount(4)
  expect(await account.points()).toBe(5)
})

test('a better text that is too long is not ordered', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  // The sentence has 12 characters, so fifty of them make 600, well over the limit of 100.
  await account.order('Tenant.DeepseekChat', { answer: { reply: '海边的猫看着远处的帆船。'.repeat(50) } })
  await page.goto('/h5/#/pages/image/gpt-image')
  await page.getByRole('textbox').fill('海边的猫')
  await page.getByRole('button', { name: 'AI智能优化' }).click()
  await expect(page.getByRole('alert')).toHaveText('超出 100 字，删减后才能提交')
  await page.getByRole('button', { name: /^立即生成/ }).click()
  await expect(page.getByText('「图片描述」超出 100 字，请先删减')).toBeVisible()
  // The full balance covers both clicks, the one for the better text and the one that was turned
  // down.
  expect(await account.points()).toBe(100)
})
