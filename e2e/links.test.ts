/*
 * Follows a pasted link to a video without watermark, to its text, to saved files and to the
 * history. What was paid for must survive a reload, a closed page, a slow answer and a lost one,
 * so the tests interrupt the work at those points and then look for the result. The number of
 * requests and the balance show that no interruption leads to a second payment.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack } from './steps'

const link = (page: Page) => page.getByRole('textbox', { name: '视频链接' })
/**
 * The address stands in the middle of other words, as in a text copied from an app, so the page
 * has to pick it out itself.
 */
const shared = '3.14 复制打开看看 https://v.test/sea/ 海边日落'
const speech = '第一，提前半小时到'

test('a share link becomes a clean video and then a text, and neither is lost', async ({ page, account }) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/video/removeWatermark')
  await link(page).fill(shared)
  // The second click of the pair must not order again, which the single request below confirms.
  await page.getByRole('button', { name: /立即去除水印.*消耗 2 积分/ }).dblclick()
  await expect(page.getByRole('heading', { name: '去水印结果' })).toBeVisible()
  expect(await account.requests('Generate.removeWatermark')).toHaveLength(1)

  // Nothing else knows the address of the video.
  await page.reload()
  const video = page.locator('video')
  // A value above 0 means that the browser has at least loaded the metadata, so the address works
  // after the reload and is not merely present.
  await expect.poll(() => video.evaluate((player: HTMLVideoElement) => player.readyState)).toBeGreaterThan(0)
  // A tall video hides nothing of its controls.
  const frame = page.locator('.ui-shown')
  expect((await video.boundingBox())!.height).toBeLessThanOrEqual((await frame.boundingBox())!.height)

  // Its host lets it be played, but not read.
  const saved = page.waitForEvent('download')
  // The wait for the download has begun before this click; started afterwards, it could miss the
  // event.
  await page.getByRole('button', { name: '保存视频' }).click()
  expect((await saved).suggestedFilename()).toMatch(/\.mp4$/)
  await expect(page.getByText('保存成功')).toBeVisible()
  expect(await account.requests('Generate.transferToOss')).toHaveLength(1)

  await page.getByRole('button', { name: /^文案提取/ }).click()
  // The page for the text opens with the address of the clean video already in its field, so
  // nothing is pasted a second time.
  await expect(link(page)).toHaveValue(/clip-sea\.mp4/)
  await page.getByRole('button', { name: /提取视频文案.*消耗 2 积分/ }).click()
  await expect(page.getByText(speech)).toBeVisible()
  // Two steps at 2 points each take 10 to 6. Saving the video and reloading the page add nothing.
  expect(await account.points()).toBe(6)

  await page.reload()
  await expect(page.getByText(speech)).toBeVisible()
  await page.getByRole('button', { name: '历史记录' }).click()
  await expect(page.getByRole('listitem').getByText(speech)).toBeVisible()
})

test('a clean video whose page was closed plays from the history', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/video/removeWatermark')
  await link(page).fill(shared)
  await page.getByRole('button', { name: /立即去除水印.*消耗/ }).click()
  await expect(page.getByRole('heading', { name: '去水印结果' })).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '历史记录' }).click()
  await page.getByRole('button', { name: '播放' }).click()
  await expect(page.locator('video')).toHaveAttribute('src', /clip-sea\.mp4/)
})

test('the pictures of a post are saved one by one', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/video/removeWatermark')
  // A bare address this time, with no words around it. It leads to a set of three pictures in
  // place of a video.
  await link(page).fill('https://v.test/图集')
  await page.getByRole('button', { name: /立即去除水印.*消耗/ }).click()
  await expect(page.getByText('3张图片')).toBeVisible()
  await page.getByRole('button', { name: '保存全部图片' }).click()
  await expect(page.getByText('已保存 3/3 张')).toBeVisible()
})

test.describe('a result that takes long', () => {
  // The home page is opened first and waited for, so that there is a page of the app to go back to
  // from the tool.
  test.beforeEach(async ({ page, account }) => {
    await account.signIn({ points: 10 })
    await page.goto('/h5/')
    await expect(page.getByRole('navigation', { name: '主导航' })).toBeVisible()
    await page.goto('/h5/#/pages/video/removeWatermark')
    await link(page).fill(shared)
  })
  const start = (page: Page) => page.getByRole('button', { name: /立即去除水印.*消耗/ }).click()

  test('finds a user who has left the page', async ({ page, account }) => {
    // Has to stand before the click, or the answer could slip through. Calling the function it
    // returns lets the answer go.
    const answer = await holdBack(page, /Generate\.removeWatermark/)
    await start(page)
    // Going back before the request has arrived would test an order that was never sent.
    await expect.poll(() => account.requests('Generate.removeWatermark')).toHaveLength(1)
    await page.goBack()
    await expect(page.getByRole('navigation', { name: '主导航' })).toBeVisible()
    // The answer comes only now, with the user on the home page, so the notice with "查看结果" has to
    // appear there.
    answer()
    await page.getByRole('button', { name: '查看结果' }).click()
    await expect(page.getByRole('button', { name: '保存视频' })).toBeVisible()
  })

  test('may have been paid for when its answer is lost, and then stands in the history', async ({
    page,
    account,
  }) => {
    // Only the answer is lost while the order itself is carried out. That is why the history has
    // an entry and 8 of the 10 points remain.
    await account.order('Generate.removeWatermark', { drop: 'answer' })
    await start(page)
    await expect(page.getByText(/没有收到结果，但积分可能已扣除/)).toBeVisible()
    await page.getByRole('button', { name: '查看历史记录' }).click()
    await expect(page.getByRole('button', { name: '播放' })).toBeVisible()
    await page.goBack()
    await expect(link(page)).toHaveValue(shared)
    expect(await account.points()).toBe(8)
  })
})
