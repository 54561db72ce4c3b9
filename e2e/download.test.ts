/*
 * Saves pictures and videos from the results and the preview page, and looks at what the browser
 * is given as a download. Broken bodies and another host are tried as well, and last the popup
 * that tells how many points are missing.
 */
import { expect, test } from './fixtures'
import { tap } from './steps'

test('a cancelled download ends without a failure, and the next one is saved', async ({ page }) => {
  const card = page.getByRole('dialog', { name: '正在下载视频' })
  const progress = card.getByRole('progressbar')
  await page.goto('/h5/#/pages/demo/results')

  await tap(page, '视频')
  // A first digit from 1 to 9 means that some of the file has come: “7” or “42” pass, “0” does
  // not.
  await expect(progress).toHaveAttribute('aria-valuenow', /^[1-9]/)
  await tap(page, '取消下载')
  await tap(page, '确认')
  await expect(card).toBeHidden()

  // Listened for before the tap, or a quick download could be over before anyone waits for it.
  const saved = page.waitForEvent('download')
  await tap(page, '图片')
  expect((await saved).suggestedFilename()).toMatch(/^vesk_\d+\.webp$/)
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(page.getByText('保存失败')).toBeHidden()
})

for (const body of ['', '<html>服务暂时不可用</html>'])
  test(`“${body}” in place of a picture is not saved`, async ({ page }) => {
    await page.goto('/h5/#/pages/demo/results')
    // The status is 200 in both cases, so nothing but the body tells that this is no picture.
    await page.route(/sea\.webp/, (route) => route.fulfill({ status: 200, body }))
    await tap(page, '图片')
    await expect(page.getByText('下载失败，请稍后重试')).toBeVisible()
  })

test('a picture of another host can be saved after it was shown', async ({ page, baseURL }) => {
  // The same server under another name, which the browser takes for another origin.
  const url = `${baseURL!.replace('127.0.0.1', 'localhost')}/uploads/sample/cat-1.webp`
  const mediaList = encodeURIComponent(JSON.stringify([{ id: 1, type: 'image', url }]))
  await page.goto(`/h5/#/pages/asset/preview?mediaList=${mediaList}`)
  await page.waitForFunction(
    () => document.querySelector<HTMLImageElement>('.asset-preview img')?.naturalWidth,
  )
  const saved = page.waitForEvent('download')
  await tap(page, '下载')
  expect((await saved).suggestedFilename()).toMatch(/\.webp$/)
})

test('missing points are never shown too low, and a tap beside the popup closes it', async ({
  page,
  account,
}) => {
  // 26.7 is shown as 26, and what is missing is rounded up: at a price of 40 it is 13.3, shown as
  // 14.
  await account.signIn({ points: 26.7 })
  await page.goto('/h5/#/pages/demo/results')
  await page.getByRole('button', { name: '积分不足' }).click()
  const popup = page.getByRole('dialog', { name: '积分不足' })
  await expect(popup).toContainText('当前余额 26 积分')
  await expect(popup).toContainText('还差 14 积分')
  // A popup takes no tap before it has been seen.
  await expect(async () => {
    await page.mouse.click(195, 20)
    await expect(popup).toBeHidden({ timeout: 1000 })
  }).toPass()
})
