/*
 * Checks the list of finished video edits: playing one, refreshing the list and finding the way
 * back. The tests differ in what lies beneath the history, since 返回 leads to the editor if the
 * user came from there and to the toolbox otherwise.
 */
import { expect, test } from './fixtures'

const back = { name: '返回' }

test('a finished edit plays, and the way back leads to the editor', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.goto('/h5/#/pages/video/videoEdit')
  await page.getByRole('button', { name: /历史/ }).click()
  await page.getByRole('button', { name: '播放' }).click()
  const video = page.locator('video[autoplay]')
  // A readyState above 0 means that the metadata has been loaded, so the file was found and could
  // be read as a video.
  await expect.poll(() => video.evaluate((player: HTMLVideoElement) => player.readyState)).toBeGreaterThan(0)
  // The history beneath has a 返回 of its own, so the search is limited to the page that holds the
  // player.
  await page.locator('.shell-page', { has: video }).getByRole('button', back).click()
  await expect(video).toHaveCount(0)
  await page.waitForTimeout(500) // A second tap in a hurry would belong to the player.
  await page.getByRole('button', back).click()
  // The $ matters, as videoEditHistory begins with the same letters.
  await expect(page).toHaveURL(/videoEdit$/)
})

test('a refresh that fails says so and keeps the edits in sight', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.goto('/h5/#/pages/video/videoEditHistory')
  await page.getByRole('button', { name: '播放' }).click()
  await expect(page.locator('video[autoplay]')).toBeVisible()
  // Ordered while the player is open, the failure hits the refresh on return and not the first
  // load.
  await account.order('VideoEdit.History', { drop: true })
  await page.goBack()
  await expect(page.getByText('加载失败', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '播放' })).toBeVisible()
})

test('without an editor beneath, the history leads to the toolbox', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/video/videoEditHistory')
  await expect(page.getByText('暂无编辑记录')).toBeVisible()
  await page.getByRole('button', back).click()
  await expect(page).toHaveURL(/toolbox\/index$/)
})
