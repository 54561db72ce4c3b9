/*
 * Follows generated videos from the list and the product video page while their tasks change on
 * the service. The pace of the tasks is set through account.speed, so a test can look at a waiting
 * or failed state before letting it move on.
 */
import { expect, test } from './fixtures'
import { onTop, tap } from './steps'

test('whoever waits in the list sees a video for sale being finished', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/agent/product-video')
  await onTop(page).getByRole('textbox', { name: '商品链接' }).fill('https://item.example.com/1')
  await tap(page, /^开始智能生成/)
  await tap(page, '查看历史记录')
  await expect(onTop(page).getByText('等待中')).toBeVisible()
  // Raised only after 等待中 was seen, since a fast task could be finished before the list showed it
  // waiting.
  await account.speed(100)
  await expect(onTop(page).getByText('已完成')).toBeVisible()
})

test('a failed task that another tab has restarted is followed here, too', async ({
  page,
  account,
  context,
}) => {
  await account.signIn()
  await account.speed(100)
  await page.goto('/h5/#/pages/agent/product-video')
  await onTop(page).getByRole('textbox', { name: '商品链接' }).fill('https://item.example.com/生成失败')
  await tap(page, /^开始智能生成/)
  await expect(onTop(page).getByText('视频生成失败')).toBeVisible()
  const other = await context.newPage()
  await other.goto(`/h5/#/pages/agent/workflow-detail?workflow_id=${(await account.works())[0]}`)
  await account.speed(10)
  await tap(other, /^重新生成/)
  await expect(other.getByText('失败原因')).toHaveCount(0)
  // The first page was not reloaded and still offers to restart the failed work. Its tap brings
  // the notice that the work was updated, after which the video must appear here as well.
  await tap(page, /^重新生成/)
  await expect(page.getByText('作品已更新，请确认后再提交')).toBeVisible()
  await expect(onTop(page).locator('video')).toBeVisible()
})
