/*
 * One test follows an example from the list of cases through its video into the creator. The
 * creator has to open with the example's mode, text and first item already filled in.
 */
import { expect, test } from './fixtures'
import { onTop, tap } from './steps'

test('an example is found by its category and copied into the creator', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/works/case')
  await expect(page.getByRole('button', { name: /盲盒手办/ })).toBeVisible()
  await page.getByRole('tab', { name: '节日祝福' }).click()
  // A category without examples has to show its notice, not the examples of the category before.
  await expect(page.getByText('暂无案例')).toBeVisible()
  await page.getByRole('tab', { name: '短剧故事' }).click()
  await page.getByRole('button', { name: /小猫在湖边醒来/ }).click()
  await expect(onTop(page).locator('video')).toBeVisible()
  await tap(page, '一键复刻')
  await expect(onTop(page).getByRole('radio', { name: '短剧模式' })).toBeChecked()
  await expect(onTop(page).getByRole('textbox').nth(1)).toHaveValue('小猫在湖边醒来，发现自己变小了')
  await expect(onTop(page).getByRole('button', { name: '查看第 1 个' })).toBeVisible()
})
