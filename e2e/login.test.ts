/*
 * Tests the login page and what surrounds it: the way there from an order, the way back with the
 * form as it was, and whose data a shared phone shows. Work in progress belongs to a person, so it
 * returns after a reload or a fresh login of the same user, but stays hidden from the next one.
 * The tests break in between fetching the code and logging in, or let a session expire during an
 * order. Afterwards they compare the address, the fields and the recorded requests.
 */
import type { Page } from '@playwright/test'
import type { TestAccount } from './account'
import { expect, test } from './fixtures'
import { fetchCode, holdBack, openAbove, signInByPhone, tap, untilOn } from './steps'

const loginPage = '/h5/#/pages/user/login'

/**
 * Stops short of the login itself, so that a test can reload, close the page or decline the
 * agreement while the code is already there.
 */
async function fillIn(page: Page, account: TestAccount, phone: string) {
  await page.getByPlaceholder('请输入手机号').fill(phone)
  await fetchCode(page, account, phone)
}
const binds = (account: TestAccount) => account.requests('Tenant.BindWechatIdentity')

test('a visitor signs in on the way and finds their prompt as they wrote it', async ({ page, account }) => {
  await page.goto('/h5/#/pages/image/banana')
  await page.getByRole('textbox').fill('海边的猫')
  await page.getByRole('button', { name: '立即生成' }).click()
  // Typed with a country code and spaces; the login has to cope with both.
  await signInByPhone(page, account, '+86 137 0000 0001')

  await expect(page).toHaveURL(/image\/banana$/)
  await expect(page.getByRole('textbox')).toHaveValue('海边的猫')
  expect(await account.requests('Tenant.Register')).toHaveLength(1)
})

test('a phone that drops the login page while its user reads the code brings their order back', async ({
  page,
  account,
}) => {
  const phone = '13912345678'
  await account.signIn({ points: 45, phone })
  await page.goto('/h5/#/pages/image/banana')
  await page.getByRole('textbox').fill('海边的猫')
  await page.getByRole('radio', { name: '2张' }).check()
  // The session runs out just when the order is sent, which leads a user who was signed in to the
  // login page with a form half done.
  await account.order('Video.Create', { expire: true, times: 2 })
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page).toHaveURL(/user\/login$/)
  await page.getByRole('checkbox').check()
  await fillIn(page, account, phone)
  await page.reload()
  // Nothing is filled in again after the reload, so the number, the code and the tick for the
  // agreement must all have been kept for this tap to succeed.
  await tap(page, '登录')
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(page.getByRole('textbox')).toHaveValue('海边的猫')
  await expect(page.getByRole('radio', { name: '2张' })).toBeChecked()
})

test('an app that its phone has ended while the code was fetched still knows the number', async ({
  page,
  account,
}) => {
  await page.goto(loginPage)
  await page.getByRole('checkbox').check()
  await fillIn(page, account, '13912345678')
  // A second tab of the same context has the local storage of the first but a session storage of
  // its own. The number therefore has to be kept where both can read it.
  const next = await page.context().newPage()
  await page.close()
  // Another page comes first, so that going back from the login page stays inside the app.
  await next.goto('/h5/#/pages/user/customer')
  await openAbove(next, loginPage)
  const number = next.getByPlaceholder('请输入手机号')
  await expect(number).toHaveValue('13912345678')

  // Whoever leaves the page may lend the phone to somebody else.
  await untilOn(next, 2)
  await next.goBack()
  await untilOn(next, 1)
  await expect(number).toBeHidden()
  await next.goto(loginPage)
  await expect(number).toHaveValue('')
})

test('a new user agrees, is asked for an invitation and lands in the user centre', async ({
  page,
  account,
}) => {
  await page.goto(loginPage)
  await fillIn(page, account, '13700008888')
  await tap(page, '登录')
  // Declining sends nothing, as the next check shows, and the second tap on the login has to ask
  // again.
  await tap(page, '暂不')
  expect(await account.requests('Tenant.Register')).toHaveLength(0)
  await tap(page, '登录')
  await tap(page, '同意并继续')

  await page.getByPlaceholder('请输入邀请码（必填）').fill('wrong-123')
  await tap(page, '登录')
  // The message takes the place of the placeholder, which can be read only because the wrong code
  // was cleared. The number has to stay.
  await expect(page.getByPlaceholder('邀请码无效，请重新输入')).toHaveValue('')
  await expect(page.getByPlaceholder('请输入手机号')).toHaveValue('13700008888')
  // Found by its label now, since the placeholder has just changed.
  await page.getByLabel('邀请码').fill('demo-2026')
  await tap(page, '登录')
  await expect(page).toHaveURL(/pages\/user\/index$/)
})

test('the notice about invitations comes late, moves no field and leads to one', async ({
  page,
  account,
}) => {
  await account.tenant({ invite_required: 1 })
  // Set up before the page opens, so the field can be measured while the notice is still missing.
  const letGo = await holdBack(page, /getRegisterPolicy/i)
  await page.goto(loginPage)
  const field = page.getByPlaceholder('请输入手机号')
  const place = await field.boundingBox()
  letGo()
  await expect(page.getByText('本站已开启邀请注册')).toBeVisible()
  // Compares position and size, so the room for the notice must have been kept free before it
  // came.
  expect(await field.boundingBox()).toEqual(place)
  await tap(page, '填写')
  await expect(page.getByLabel('邀请码')).toBeFocused()
})

test('an account that was never activated is led to the registration', async ({ page, account }) => {
  // The right code for the phone is not enough here: the server refuses the account itself, and
  // the page has to offer a way on instead of a mere error.
  await account.order('Tenant.Register', { refuse: { code: 3005, text: '账号未通过邀请码激活' } })
  await page.goto(loginPage)
  await signInByPhone(page, account, '13700000001')
  await tap(page, '去激活')
  await expect(page).toHaveURL(/pages\/user\/register$/)
})

test.describe('a link that names a WeChat user', () => {
  test.beforeEach(({ page }) => page.goto(`${loginPage}?bind_token=wechat`))

  // One row makes one test. With "绑定" the login goes through the binding, which gives one such
  // request and no Tenant.Register; with "不绑定" it is the other way round. Hence 1 - count below.
  for (const { answer, count } of [
    { answer: '绑定', count: 1 },
    { answer: '不绑定', count: 0 },
  ])
    test(`after "${answer}" the login binds ${count}`, async ({ page, account }) => {
      await tap(page, answer)
      // The reload comes between the answer and the login, so the answer has to be stored and not
      // merely held by the page.
      await page.reload()
      await signInByPhone(page, account, '13700000001')
      await expect(page).toHaveURL(/pages\/user\/index$/)
      expect(await binds(account)).toHaveLength(count)
      expect(await account.requests('Tenant.Register')).toHaveLength(1 - count)
    })
})

test('the agreement can be read, and loaded again after a failure', async ({ page, account }) => {
  // Has to be ordered before the page opens. The article then fails to load at first, and the
  // reader gets a button to try again.
  await account.order('Tenant.GetPublicArticle', { drop: true, times: 2 })
  await page.goto(loginPage)
  await page.getByPlaceholder('请输入手机号').fill('13700000001')
  await page.getByRole('link', { name: '用户协议' }).click()
  await tap(page, '重试')
  await expect(page.getByRole('heading', { name: '用户协议' })).toBeVisible()
  await expect(page.getByText('任务失败时，积分自动退回您的账号')).toBeVisible()
  await page.goBack()
  // Reading the agreement must not cost the user the number already typed.
  await expect(page.getByPlaceholder('请输入手机号')).toHaveValue('13700000001')
})

test.describe('on a phone that several people use', () => {
  const studio = '/h5/#/pages/demo/video-studio'
  const [anna, ben] = ['13700000001', '13700000002']
  const prompt = (page: Page) => page.getByRole('textbox')
  // Ends the session by way of the demo page and closes the popup which that tap brings up, so
  // that the next step finds the page free.
  async function signOut(page: Page) {
    await page.goto('/h5/#/pages/demo/login')
    await tap(page, '只登录')
    await tap(page, '关闭')
  }
  const generate = (page: Page) => page.getByRole('button', { name: /立即生成/ })

  test('a half-filled studio waits for its user, and another one finds it empty', async ({
    page,
    account,
  }) => {
    await account.signIn({ phone: anna, points: 1000 })
    await page.goto('/h5/')
    await openAbove(page, studio)
    await prompt(page).fill('安娜的婚礼')
    await page.getByRole('radio', { name: '10秒' }).check()
    // In each round the session expires on an order and somebody signs in. First the same user
    // comes back and finds the text; then another one takes over and must find the field empty.
    for (const { phone, text } of [
      { phone: anna, text: '安娜的婚礼' },
      { phone: ben, text: '' },
    ]) {
      await account.order('Video.Create', { expire: true })
      // Before the price is there, a tap asks about it.
      await expect(generate(page)).toContainText('消耗 120 积分')
      await generate(page).click()
      await signInByPhone(page, account, phone)
      await expect(page).toHaveURL(/video-studio$/)
      await expect(prompt(page)).toHaveValue(text)
    }
    // Only the words are withheld from the second user; the length of 10 seconds may stay.
    await expect(page.getByRole('radio', { name: '10秒' })).toBeChecked()

    // Joins both storages into one string. An empty field would not be enough, since the words of
    // the first user could still lie on the phone.
    const stored = () => page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]))
    expect(await stored()).not.toContain('安娜')
  })

  test('a visitor who signs in keeps their words, whoever was there before', async ({ page, account }) => {
    await account.signIn({ phone: anna })
    await signOut(page)
    // The app may still be starting anew, and then loses the address.
    await expect(async () => {
      await page.goto(studio)
      // The short limit ends a failed try after two seconds, so that opening the page and typing
      // are repeated together while there is still time.
      await prompt(page).fill('本的生日', { timeout: 2000 })
    }).toPass()
    await generate(page).click()
    await signInByPhone(page, account, ben)
    await expect(page).toHaveURL(/video-studio$/)
    // The words were typed after the first user had left, so they belong to whoever signs in next.
    await expect(prompt(page)).toHaveValue('本的生日')
  })

  test('nobody pays in one browser tab for who has signed in in another', async ({
    page,
    context,
    account,
  }) => {
    await account.signIn({ phone: anna, points: 1000 })
    await page.goto(studio)
    await prompt(page).fill('安娜的婚礼')

    // Tabs of one context share their local storage, so the login here changes the account
    // underneath the first tab, which still shows the form of the other user.
    const other = await context.newPage()
    await signOut(other)
    await other.goto(loginPage)
    await signInByPhone(other, account, ben)
    await expect(other).toHaveURL(/demo\/login$/)

    // Once in front again, the first tab has to show 100 points and no longer the 1000 of the user
    // it was opened for.
    await page.bringToFront()
    await expect(page.getByText('100 积分')).toBeVisible()
    await expect(prompt(page)).toHaveValue('')
    // The first tab must adopt the new user and not write the old one back into the storage.
    const user = await page.evaluate(() => localStorage.getItem('KEY_BOT_USERINFO'))
    expect(user).toContain(ben)
  })
})
