/*
 * The tests look at what may stand between a user and the app: the privacy dialog, the phone
 * number asked of new accounts, the start-up overlay and the notice for restricted accounts. The
 * order in which these appear is part of what is checked. Most of it starts from the demo login
 * page, whose buttons bring up the dialog, the overlay and the restriction.
 */
import { expect, test } from './fixtures'
import { tap } from './steps'

test('nobody gets past the privacy policy without an answer', async ({ page }) => {
  await page.goto('/h5/#/pages/demo/login')
  // The answer is read from the browser's storage. It is null until the user has agreed.
  const consent = () => page.evaluate(() => localStorage.getItem('KEY_BOT_PRIVACY_POLICY_AGREED'))
  const popup = page.getByRole('dialog', { name: '隐私政策提示' })

  await tap(page, '隐私政策')
  // A click near the top edge must not close the dialog. The next tap needs its button and would
  // fail otherwise.
  await page.mouse.click(195, 20)
  await tap(page, '不同意')
  await tap(page, '退出')
  await expect(popup).toBeVisible()
  expect(await consent()).toBeNull()

  await tap(page, '不同意')
  // Without exact, 不同意 would match as well, since it contains 同意.
  await page.getByRole('button', { name: '同意', exact: true }).last().click()
  await expect(popup).toBeHidden()
  expect(await consent()).toContain('true')
})

test('a new account is asked about the privacy policy first, and then for a phone number', async ({
  page,
}) => {
  await page.goto('/h5/#/pages/user/register')
  await page.getByRole('textbox', { name: '用户名' }).fill('lake')
  // 密码 is also part of 确认密码, so only an exact name finds a single field.
  for (const name of ['密码', '确认密码'])
    await page.getByRole('textbox', { name, exact: true }).fill('secret1')
  await page.getByRole('checkbox').check()
  await tap(page, '注册并登录')

  await expect(page.getByRole('dialog', { name: '隐私政策提示' })).toBeVisible()
  // The new user is already on the home page while the dialog is open. The phone number is asked
  // for after the answer.
  await expect(page).toHaveURL(/index\/index/)
  await tap(page, '同意')
  await expect(page).toHaveURL(/bind-phone/)
  await tap(page, '稍后再说')
  await expect(page).toHaveURL(/index\/index/)
})

test('the start-up overlay tells when it takes long, anew each time', async ({ page }) => {
  await page.clock.install()
  await page.goto('/h5/#/pages/demo/login')
  // The second round proves that the waiting time starts at zero again: the first hint has to be
  // hidden once more. The hints are checked after 3 and after 3 + 7 = 10 seconds.
  for (let time = 0; time < 2; time++) {
    await page.getByRole('button', { name: '启动等待' }).click()
    await expect(page.getByText('今天想创作点什么？')).toBeVisible()
    await expect(page.getByText('正在加载，请稍候…')).toBeHidden()
    await page.clock.runFor(3000)
    await expect(page.getByText('正在加载，请稍候…')).toBeVisible()
    await page.clock.runFor(7000)
    await expect(page.getByText('网络似乎不太顺畅')).toBeVisible()
    await page.clock.runFor(2000)
  }
})

test('only a restricted account is led to its appeal', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/demo/login')
  // Before the service has been asked about a restriction, the button would be hidden for any
  // account. The check below has to wait for that request.
  await expect.poll(async () => (await account.requests('Tenant.banNotice')).length).toBe(1)
  // The demo page has a button with the same name, so the class tells the floating one apart. As
  // long as that one is hidden, the name alone finds the demo button.
  const restriction = page.getByRole('button', { name: '账号受限' }).and(page.locator('.ban-float-btn'))
  await expect(restriction).toBeHidden()
  await page.getByRole('button', { name: '账号受限' }).click()
  await restriction.click()
  await expect(page).toHaveURL(/ban-appeal$/)
})
