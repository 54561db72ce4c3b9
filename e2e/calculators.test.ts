/*
 * Two browser tests sign in and work the small tools under /pages/minitools: the calculator, the
 * unit converter and the colour tool. They use the pages' own buttons and fields and compare what
 * the pages then show.
 */
import { expect, test } from './fixtures'

test('a calculation goes on with its result, also when that is negative', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/calc')
  // Each character is the whole label of a button. Without exact, '2' would also match the entry
  // '2−5 -3' that is tapped below.
  const press = async (keys: string) => {
    for (const key of keys) await page.getByRole('button', { name: key, exact: true }).click()
  }
  // The square is taken of the result: 2−5 gives -3, and -3 squared is 9.
  await press('2−5=^2')
  await expect(page.locator('output')).toContainText('9')
  await press('=7＋1')
  await expect(page.locator('output')).toContainText('8')
  await page.getByRole('button', { name: '2−5 -3' }).click()
  await expect(page.locator('output')).toContainText('-3')
})

test('units are exchanged with their values, and a colour follows what is typed', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/unit')
  await page.getByRole('radio', { name: '面积' }).check()
  const [from, to] = [page.getByRole('radiogroup', { name: '原始单位' }), page.locator('output')]
  await from.getByText('亩').click()
  await page.getByRole('radiogroup', { name: '目标单位' }).getByText('平方米', { exact: true }).click()
  // One 亩 is 2000/3 square metres. The output is cut to five decimals, but the exchange puts nine
  // into the field, so that converting back gives 1 again.
  await expect(to).toContainText('666.66667')
  await page.getByRole('button', { name: '交换单位' }).click()
  await expect(page.getByRole('textbox', { name: '原始值' })).toHaveValue('666.666666667')
  await expect(to).toContainText('1亩')

  await page.goto('/h5/#/pages/minitools/color')
  const hex = page.getByRole('textbox', { name: 'HEX' })
  await hex.fill('#12345')
  await hex.blur()
  await expect(page.getByRole('alert')).toBeVisible()
  // Three digits are a short form in which each one is doubled: abc becomes AABBCC, and AA, BB, CC
  // are 170, 187, 204. The five digits before are no colour.
  await hex.fill('abc')
  await hex.blur()
  await expect(hex).toHaveValue('#AABBCC')
  await expect(page.getByText('rgb(170, 187, 204)')).toBeVisible()
})
