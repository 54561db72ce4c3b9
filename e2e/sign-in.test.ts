/*
 * Covers the ways into an account: registration by name, phone or e-mail, login by link, WeChat,
 * scanned code, Apple and the carrier, and the questions asked before an account could be lost.
 * Tenant settings and delayed or dropped answers are arranged first, then a route is opened and
 * the form filled in by its placeholders. The outcome is read from the address, the recorded
 * requests and the login kept in localStorage. That stored login is the state the tests share with
 * the app: some compare it before and after, others alter or remove it and load the page anew.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { fetchCode, openAbove, signInByPhone, tap } from './steps'

/**
 * Routes live in the hash, so going from one to another does not reload the document. Tests that
 * need a fresh start of the app reload, or pass through about:blank first.
 */
const open = (page: Page, route: string) => page.goto(`/h5/#/pages/user/${route}`)
const agree = (page: Page) => page.getByRole('checkbox').check()
/**
 * The closing $ means that an address with something behind the route does not count as arrived.
 */
const home = /pages\/index\/index$/
const userCentre = /pages\/user\/index$/

/**
 * Keys are placeholder texts and are filled in the order written. A placeholder matches in part
 * too, and a hint that fits two fields makes fill fail.
 */
async function fillIn(page: Page, texts: Record<string, string>) {
  for (const [hint, text] of Object.entries(texts)) await page.getByPlaceholder(hint).fill(text)
}
/**
 * Gives the raw stored text, or null if nobody is signed in. The text is JSON with the token under
 * data and its end under expiresAt.
 */
const token = (page: Page) => page.evaluate(() => localStorage.getItem('KEY_BOT_TOKEN'))

test('an invited user registers by name and is told, whenever it matters, that only a phone leads back', async ({
  page,
  account,
}) => {
  await account.tenant({ invite_required: 1 })
  await open(page, 'register')
  await agree(page)
  // Typed in small letters with a hyphen; the page shows DEMO2026, and the registration request
  // must carry that form too.
  await fillIn(page, { 请输入邀请码: 'demo-2026' })
  await tap(page, '即刻解锁')
  await expect(page.getByText('邀请码有效 · DEMO2026')).toBeVisible()

  await fillIn(page, {
    '请输入用户名（3-20位）': '安娜',
    '请输入密码（至少6位）': 'secret1',
    请确认密码: 'secret2',
  })
  // Two characters are too few for a name of 3 to 20, and this keeps the button disabled. Unequal
  // passwords are handled differently: the button works, and the message comes after the tap.
  await expect(page.getByRole('button', { name: '完成注册' })).toBeDisabled()
  await fillIn(page, { '请输入用户名（3-20位）': 'anna' })
  await tap(page, '完成注册')
  await expect(page.getByText('两次密码不一致')).toBeVisible()
  await fillIn(page, { 请确认密码: 'secret1' })
  await tap(page, '完成注册')
  await tap(page, '同意')

  await expect(page.getByText('否则退出或登录过期后，积分和作品将无法找回')).toBeVisible()
  await tap(page, '稍后再说')
  await expect(page).toHaveURL(home)
  const [request] = await account.requests('Tenant.RegisterByUsername')
  expect(request?.body).toMatchObject({ username: 'anna', invite_code: 'DEMO2026', pid: 0 })

  await open(page, 'index')
  await tap(page, '卡密激活')
  await page.getByRole('textbox', { name: '卡密兑换' }).fill('DEMO100')
  await tap(page, '确认兑换')
  await expect(page.getByRole('dialog', { name: '使用前请先绑定手机号' })).toBeVisible()
  await tap(page, '仍要使用')
  await expect(page.getByText('恭喜您获得 100 积分')).toBeVisible()

  // Moves the end of the login to 24 hours from now, 86,400,000 ms, and keeps its other fields.
  // The reload makes the app read it again.
  await page.evaluate(() => {
    const login = JSON.parse(localStorage.getItem('KEY_BOT_TOKEN')!)
    const tomorrow = Date.now() + 86_400_000
    localStorage.setItem('KEY_BOT_TOKEN', JSON.stringify({ ...login, expiresAt: tomorrow }))
  })
  await page.reload()
  await expect(page.getByRole('dialog', { name: '登录即将过期' })).toBeVisible()
  await tap(page, '以后再说')

  await open(page, 'account-manage')
  await tap(page, '退出登录')
  // Looked up inside the dialog, so a button of the same name elsewhere on the page is not taken.
  await page.getByRole('dialog', { name: '退出后无法再登录' }).getByRole('button', { name: '去绑定' }).click()
  await fillIn(page, { 请输入手机号: '13700000001' })
  await fetchCode(page, account, '13700000001')
  await tap(page, '完成绑定')
  await expect(page).toHaveURL(/account-manage$/)
  await page.waitForTimeout(500) // A second tap in a hurry would belong to the page before.
  await tap(page, '退出登录')
  await expect(page.getByText('确定要退出登录吗？')).toBeVisible()
  // The question has only been asked, not answered, so the login must still be there.
  expect(await token(page)).not.toBeNull()
})

test('nobody signs in over an account that has no way back without a question', async ({ page, account }) => {
  // An empty phone gives the account nothing to sign in with again, which is what the warning
  // depends on.
  await account.signIn({ phone: '' })
  await open(page, 'index')
  await openAbove(page, '/h5/#/pages/user/login')
  // Read before the attempt, so that the last line can show that the old login was not replaced.
  const before = await token(page)
  await signInByPhone(page, account, '13700000002')
  await page
    .getByRole('dialog', { name: '登录会退出当前账号' })
    .getByRole('button', { name: '去绑定' })
    .click()
  await expect(page).toHaveURL(/bind-phone/)
  expect(await token(page)).toBe(before)
})

test('a registration that turns out to need an invitation keeps what was typed', async ({
  page,
  account,
}) => {
  const phone = '13700008888'
  await open(page, 'register')
  await agree(page)
  await page.getByRole('tab', { name: '手机号注册' }).click()
  await fillIn(page, { 请输入手机号: phone, '请输入密码（至少6位）': 'secret1', 请确认密码: 'secret1' })
  await fetchCode(page, account, phone)
  await tap(page, '注册并登录')
  // The invitation field appears only after the form was sent. The registration is then finished
  // without entering phone, password or code again.
  await fillIn(page, { '请输入邀请码（必填）': 'DEMO2026' })
  await tap(page, '即刻解锁')
  await tap(page, '完成注册')
  await expect(page).toHaveURL(home)
})

test('an e-mail address without an account is led to the registration, and signs in from then on', async ({
  page,
  account,
}) => {
  await account.tenant({ email_login_enabled: 1 })
  await open(page, 'login')
  // Somebody else has used the phone before.
  await page.evaluate(() => localStorage.setItem('KEY_BOT_OWNER', '{"data":"999","expiresAt":null}'))
  await page.reload()
  await agree(page)
  await fillIn(page, { 请输入邮箱地址: 'anna@example.com', 请输入密码: 'secret1' })
  await tap(page, '登录')
  await expect(page.getByText('该邮箱未注册，请先注册')).toBeVisible()
  await fetchCode(page, account, 'anna@example.com')
  await tap(page, '注册')
  await expect(page).toHaveURL(userCentre)

  await page.evaluate(() => localStorage.removeItem('KEY_BOT_TOKEN'))
  // The page is already in the app, so opening the login route would change only the hash. Leaving
  // first forces a full start.
  await page.goto('about:blank')
  // The form stands there before the service says again which one it is.
  await account.order('Tenant.GetEmailLoginStatus', { delay: 60_000 })
  await open(page, 'login')
  await agree(page)
  await fillIn(page, { 请输入邮箱地址: 'anna@example.com', 请输入密码: 'secret1' })
  await tap(page, '登录')
  await expect(page).toHaveURL(userCentre)
})

test('the tenant decides which form it is, however late: what was typed waits in the other one', async ({
  page,
  account,
}) => {
  const status = 'Tenant.GetEmailLoginStatus'
  // Locators are looked up when used, so they can be made before the page is open. The exclamation
  // marks below are for the type checker, which cannot tell that the array has two entries.
  const [phone, address] = ['请输入手机号', '请输入邮箱地址'].map((hint) => page.getByPlaceholder(hint))
  await account.tenant({ email_login_enabled: 1 })
  // For one second the phone form is there and takes the 137. When the answer comes, the e-mail
  // form replaces it and receives the focus.
  await account.order(status, { delay: 1000 })
  await open(page, 'login')
  await phone!.fill('137')
  await expect(address!).toBeFocused()
  await address!.fill('anna@example.com')

  // Each reload turns the setting round, and each form must come back with its own text.
  await account.tenant({ email_login_enabled: 0 })
  await page.reload()
  await expect(phone!).toHaveValue('137')
  await account.tenant({ email_login_enabled: 1 })
  await page.reload()
  await expect(address!).toHaveValue('anna@example.com')
})

test('who signs in by phone before the tenant has said that accounts have e-mail addresses gets no second one', async ({
  page,
  account,
}) => {
  await account.tenant({ email_login_enabled: 1 })
  // The first status answer is lost, so the phone form is used although the tenant has e-mail
  // login. The address is asked for after the phone login, and no registration may be sent by
  // then.
  await account.order('Tenant.GetEmailLoginStatus', { drop: true })
  await open(page, 'login')
  await signInByPhone(page, account, '13700000001')
  await expect(page.getByPlaceholder('请输入邮箱地址')).toBeVisible()
  expect(await account.requests('Tenant.Register')).toHaveLength(0)
})

test.describe('the phone drops the page while its user reads the code:', () => {
  const phone = { 请输入手机号: '13700000001' }
  // One test is made for each entry. Where a tab is given it has to be opened first, because the
  // fields belong to it.
  for (const { route, tab, typed } of [
    { route: 'forget', typed: phone },
    { route: 'bind-phone', typed: phone },
    { route: 'register', tab: '手机号注册', typed: phone },
    { route: 'login', tab: '注册', typed: { 请输入邮箱地址: 'anna@example.com' } },
  ])
    test(`${route} comes back as it was, and with its number when the whole app was ended`, async ({
      page,
      account,
      context,
    }) => {
      // Number turns the comparison into 1 for login and 0 for the others, as only login is tried
      // with an e-mail address.
      await account.tenant({ email_login_enabled: Number(route === 'login') })
      await open(page, route)
      if (tab) await page.getByRole('tab', { name: tab }).click()
      await fillIn(page, typed)
      // Takes the single pair apart: the placeholder to find the field again, and the value that
      // must still be in it.
      const [[hint, address]] = Object.entries(typed) as [[string, string]]
      await fetchCode(page, account, address)
      // Within the same page both the number and the six-digit code survive a reload.
      await page.reload()
      await expect(page.getByPlaceholder(hint)).toHaveValue(address)
      await expect(page.getByPlaceholder(/验证码$/)).toHaveValue(/^\d{6}$/)

      // A new page in the same context keeps what is stored for the site but not what belonged to
      // the closed one. The number returns, the code must not.
      await page.close()
      const next = await context.newPage()
      await open(next, route)
      await expect(next.getByPlaceholder(hint)).toHaveValue(address)
      await expect(next.getByPlaceholder(/验证码$/)).toHaveValue('')
    })
})

test('a forgotten password is replaced', async ({ page, account }) => {
  const phone = '13700000001'
  await account.signIn({ phone })
  await open(page, 'forget?type=2')
  await agree(page)
  await fillIn(page, { 请输入手机号: phone, 请输入密码: 'secret2' })
  await fetchCode(page, account, phone)
  await tap(page, '确认修改')
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(page).toHaveURL(home)
  const [request] = await account.requests('User/changePassword')
  // The type in the route's query comes back as loginType in the request, as a string.
  expect(request).toMatchObject({ status: 200, body: { mobile: phone, source: 'app', loginType: '2' } })
})

test('a browser signs in through WeChat, and asks before somebody else’s login comes back from there', async ({
  page,
  account,
}) => {
  await account.tenant({ login_type: 'oa_only' })
  await account.signIn()
  // Anyone can send the address that WeChat leads back to.
  await page.goto('/h5/?code=1&state=official#/pages/user/mobile-auth')
  // After this refusal the address still carries its code. The reload must neither ask again nor
  // change the login.
  await tap(page, '保持当前账号')
  const first = await token(page)
  await page.reload()
  await expect(page).toHaveURL(home)
  expect(await token(page)).toBe(first)

  await open(page, 'mobile-auth')
  await tap(page, '微信授权登录')
  await expect(page).toHaveURL(home)
  expect(await token(page)).not.toBe(first)
  // Counted over the whole test: the address with the code, its reload and the real login together
  // may cause just two checks.
  expect(await account.requests('Tenant.WxOaCheckLogin')).toHaveLength(2)
})

test('a web login by link asks once about the account that would be lost, and not about the user’s own', async ({
  page,
  account,
  baseURL,
  request,
}) => {
  // The other account is made through the request fixture, outside the page, so the page's own
  // login is left alone.
  const sender = await request.post(`${baseURL}/stand-in/account`, { data: {} })
  const { token: sent, user } = await sender.json()
  await account.signIn({ phone: '' })
  await open(page, 'index')
  // The link carries the bare token, so it is taken out of the stored JSON. With the user's own
  // token the page must move on without a question.
  const own = JSON.parse((await token(page))!).data
  await open(page, `mobile-auth?token=${own}`)
  await expect(page).not.toHaveURL(/mobile-auth/)
  await page.waitForFunction(() => localStorage.getItem('KEY_BOT_USERINFO'))
  // Forces the next link to start the app anew instead of only changing the hash.
  await page.goto('about:blank')

  await open(page, `mobile-auth?token=${sent}`)
  const question = page.getByRole('dialog', { name: `此链接会登录账号“${user.nickname}”` })
  await expect(question).toBeVisible()
  // A reload must not answer the question or lose it. The same locator finds the dialog again.
  await page.reload()
  await question.getByRole('button', { name: '仍要登录' }).click()
  // The app starts anew meanwhile.
  await expect(async () => expect(await token(page)).toContain(sent)).toPass()
})

test('a scanned code signs in once somebody has confirmed it', async ({ page, account }) => {
  await account.tenant({ login_type: 'miniapp_only' })
  await open(page, 'mobile-auth')
  await tap(page, '微信小程序扫码登录')
  await expect(page.getByText('正在等待扫码确认...')).toBeVisible()
  // Showing the code must not sign anybody in. Only after the pace is raised does the confirmation
  // arrive.
  expect(await token(page)).toBeNull()
  await account.speed(20)
  await expect(page).toHaveURL(home)
  expect(await token(page)).not.toBeNull()
})

test.describe('on a phone with the app', () => {
  test.beforeEach(({ page }) => page.goto('/h5/#/pages/demo/login'))

  test('an Apple user joins their phone once, and needs no code after that', async ({ page, account }) => {
    const phone = '13700000001'
    // Used twice. The first round ends at a request for the phone number, the second has to return
    // straight to the starting page.
    const signInWithApple = async () => {
      await tap(page, '手机登录')
      await agree(page)
      for (const name of ['苹果登录', '有苹果登录', '同意']) await tap(page, name)
    }
    await signInWithApple()
    await tap(page, '去填写')
    await fillIn(page, { 请输入手机号: phone })
    await fetchCode(page, account, phone)
    await tap(page, '登录')
    await expect(page).toHaveURL(/demo\/login$/)
    await signInWithApple()
    await expect(page).toHaveURL(/demo\/login$/)
    expect(await account.requests('Tenant.Register')).toHaveLength(0)
  })

  test('the carrier’s page opens by itself, and closing it leaves the phone form', async ({
    page,
    account,
  }) => {
    await tap(page, '手机一键登录')
    // Closing the carrier's page must send nothing: the single request counted at the end belongs
    // to the second attempt, which is confirmed.
    await tap(page, '其他登录方式')
    await expect(page.getByPlaceholder('请输入手机号')).toBeVisible()
    await page.goBack()
    await tap(page, '手机一键登录')
    await tap(page, '138 0013 8000 登录')
    await expect(page).toHaveURL(/demo\/login$/)
    expect(await account.requests('Tenant.AliyunMobileAuth')).toHaveLength(1)
    expect(await token(page)).not.toBeNull()
  })
})

test('a plain browser offers no other app to sign in with', async ({ page, account }) => {
  // All three are switched on, so it is the plain browser that has to keep them off the page.
  await account.tenant({ wechat_login_enabled: 1, apple_login_enabled: 1, aliyun_auth_enabled: 1 })
  await open(page, 'login')
  await expect(page.getByRole('button', { name: '登录', exact: true })).toBeVisible()
  // Something not yet drawn also counts as hidden. Waiting until the settings have been requested
  // keeps the last check from passing too early.
  await expect.poll(() => account.requests('Tenant.GetPublicInfo')).not.toHaveLength(0)
  await expect(page.getByText('其他登录方式')).toBeHidden()
})
