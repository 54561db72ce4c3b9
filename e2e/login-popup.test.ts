/*
 * Tests the login popup over a demo page, where one button has something to do after the login and
 * another only logs in. A notice on the page shows whether that action has run. It has to run
 * after a login with its own popup, and must not be carried over from a popup that was closed.
 * Each test starts on this page without an account signed in.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { signInByPhone, tap } from './steps'

const phoneField = (page: Page) => page.getByPlaceholder('请输入手机号')
const outcome = (page: Page) => page.getByText('已登录，继续刚才的操作')

test.beforeEach(({ page }) => page.goto('/h5/#/pages/demo/login'))

test('an invited user registers with a code and goes on with what they wanted', async ({ page, account }) => {
  await account.order('Content.getRegisterPolicy', { answer: { invite_required: '1' }, times: 2 })
  await tap(page, '登录后继续')
  // Lower case, spaces and a hyphen on purpose: the request at the end has to carry the code as
  // DEMO2026.
  await page.getByPlaceholder('请输入邀请码').fill(' demo-20 26')
  await tap(page, '立刻进入')
  await expect(page.getByText('邀请码已验证，点击下方按钮即可完成注册')).toBeVisible()

  await phoneField(page).fill('13700000001')
  // Asking for a code before agreeing brings up a reminder. The number stays in its field.
  await tap(page, '获取验证码')
  await expect(page.getByText('请先阅读同意协议')).toBeVisible()
  await signInByPhone(page, account, '13700000001')

  await expect(outcome(page)).toBeVisible()
  await expect(phoneField(page)).toBeHidden()
  const [request] = await account.requests('Tenant.Register')
  expect(request?.body).toMatchObject({ phone: '13700000001', invite_code: 'DEMO2026', pid: 0 })
})

test('a new number that needs an invitation keeps what was typed', async ({ page, account }) => {
  await tap(page, '登录后继续')
  await signInByPhone(page, account, '13700008888')
  // Only the invitation is filled in here. The number and its code come from the attempt before,
  // so the popup must not have emptied them.
  await page.getByPlaceholder('请输入邀请码（必填）').fill('DEMO2026')
  await tap(page, '立刻进入')
  await tap(page, '登录')
  await expect(outcome(page)).toBeVisible()
})

test('agreeing goes on with the login that was tapped', async ({ page, account }) => {
  // The answer asks for an account to bind instead of signing in, so the popup has to go on to a
  // further step. The "&" in the token would cut it short in an address that carried it unescaped.
  await account.order('Tenant.WxLogin', { answer: { need_bind: 1, bind_token: 'a&b' } })
  // Also the tenant's settings offer it, whenever they arrive.
  await account.tenant({ wechat_login_enabled: 1 })
  await page.reload()
  await tap(page, '装有微信')
  await tap(page, '微信一键登录')
  await tap(page, '暂不')
  await expect(page.getByRole('checkbox')).not.toBeChecked()
  // Declining must neither send the login nor tick the box, as the next tap has to ask again.
  expect(await account.requests('Tenant.WxLogin')).toHaveLength(0)

  await tap(page, '微信一键登录')
  await tap(page, '同意并继续')
  await expect(page.getByText('登录后，刚才的授权会绑定到此账号，下次可直接登录')).toBeVisible()
  expect(await account.requests('Tenant.Register')).toHaveLength(0)
})

test('a login does not start what an earlier, closed popup was opened for', async ({ page, account }) => {
  await tap(page, '登录后继续')
  await tap(page, '关闭')
  await tap(page, '只登录')
  await signInByPhone(page, account, '13700000001')
  // The notice is hidden before the login as well, so the test first waits for the popup to close.
  // Otherwise the check below would pass too early.
  await expect(phoneField(page)).toBeHidden()
  await expect(outcome(page)).toBeHidden()
})

test('where accounts have e-mail addresses, the login page takes the place of the popup', async ({
  page,
  account,
}) => {
  await account.tenant({ email_login_enabled: 1 })
  await page.goto('/h5/#/pages/video/videoEdit')
  await tap(page, /开始处理/)
  await expect(page.getByPlaceholder('请输入邮箱地址')).toBeVisible()
  await expect(page).toHaveURL(/user\/login$/)
})
