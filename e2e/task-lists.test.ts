import { expect, test } from './fixtures'
import { onTop, tap } from './steps'

test('whoever waits in the list sees a video for sale being finished', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/agent/product-video')
  await onTop(page).getByRole('textbox', { name: '商品链接' }).fill('https://item.example.com/1')
  await tap(page, /^开始智能生成/)
  await tap(page, '查看历史记录')
  await expect(onTop(page).getByText('等待中')).toBeVisible()
  await account.speed(100)
  await expect(onTop(page).getByText('已完成')).toBeVisible()
})
