/*
 * Signs in two accounts in turn, so that the number already belongs to the first when the second,
 * which has none, orders a picture and has to bind it.
 */
import { expect, test } from './fixtures'
import { fetchCode, tap } from './steps'

test('a user without a phone takes over the number of an old account and finds their studio as they left it', async ({
  page,
  account,
}) => {
  const number = '13700000001'
  await account.signIn({ phone: number })
  await account.signIn({ phone: '', points: 100 })
  const prompt = page.getByRole('textbox', { name: '图片描述' })

  await page.goto('/h5/#/pages/image/banana')
  await prompt.fill('海边的猫')
  await tap(page, /立即生成/)
  await page.getByPlaceholder('请输入手机号').fill(number)
  await fetchCode(page, account, number)

  await tap(page, '完成绑定')
  await expect(page.getByText('此手机号将无法再登录原账号')).toBeVisible()
  // Declining the warning must leave the form and its code usable for another try.
  await tap(page, '取消')
  await tap(page, '完成绑定')
  await tap(page, '确认')
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(prompt).toHaveValue('海边的猫')
  await tap(page, /立即生成/)
  await expect.poll(() => account.requests('Video.Create')).toHaveLength(1)
  // One picture costs 10 of the 100 points.
  expect(await account.points()).toBe(90)
})
