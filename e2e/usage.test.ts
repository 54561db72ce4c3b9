/*
 * Checks that a way of paying takes effect only if the sheet stays open, and that it is measured
 * against what the account holds.
 */
import { expect, test } from './fixtures'

test('a job is paid with what the user has, and not at all once the sheet is closed', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20, productions: 1 })
  await page.goto('/h5/#/pages/demo/bars')
  const open = () => page.getByRole('button', { name: '生成方式' }).click()
  const choice = page.locator('small[role=status]')

  await open()
  await expect(page.getByRole('dialog')).toContainText('可用算力 20 点')
  await page.getByRole('button', { name: '消耗算力' }).click()
  await page.getByRole('button', { name: '关闭' }).click()
  // A late result needs time to show up; checked at once, the empty field would prove nothing.
  await page.waitForTimeout(600)
  await expect(choice).toBeEmpty()

  await open()
  await page.getByRole('button', { name: '消耗算力' }).click()
  await expect(choice).toHaveText('用算力')
  await open()
  await page.getByRole('button', { name: '消耗次数' }).click()
  await expect(choice).toHaveText('次数不足')
})
