/*
 * Refuses the consent to the use of a face, then orders a picture from the same form, all with the
 * user agent of an OPPO phone. The refusal must leave mode and text as they were, since the order
 * is made from them.
 */
import { expect, test } from './fixtures'

// Its maker demands a consent before a face is used.
test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 13; OPPO R11) Chrome/140.0 Mobile' })

test('who does not agree to the use of a face keeps the form, and finds the picture made instead', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 5 })
  await page.goto('/h5/#/pages/video/wanxiang?mode=text2image')
  const [words, mode] = [page.getByRole('textbox'), page.getByRole('radio', { name: '文生图片' })]
  await words.fill('海边的猫')
  await page.getByRole('radio', { name: '图生动作' }).check()
  await page.getByRole('button', { name: '不同意' }).click()
  await expect(page.getByText('需同意人脸信息使用授权后才能上传参考视频')).toBeVisible()
  await expect(mode).toBeChecked()
  await expect(words).toHaveValue('海边的猫')

  await page.getByRole('button', { name: /立即生成.*消耗 1 积分/ }).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByRole('tab', { name: '图文', selected: true })).toBeVisible()
  await expect(page.getByText('海边的猫')).toBeVisible()
  // 5 points less the 1 named on the button: the refusal cost nothing.
  expect(await account.points()).toBe(4)
})
