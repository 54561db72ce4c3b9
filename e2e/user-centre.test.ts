/*
 * Walks through the user centre as a visitor and as a signed-in user: login, account deletion,
 * consent, code redemption, profile and watermark. The tests get there through openTab, which
 * loads the app at its root and presses the 我的 tab, and then tap their way to the page in
 * question. Lost, refused and late answers are arranged on the account before the tap that
 * triggers the request. What the screen says is then compared with the requests the account has
 * recorded, which tell whether something was sent once, repeated or not sent.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, holdBack, onTop, tab, tap } from './steps'

const openTab = async (page: Page) => {
  await page.goto('/h5/')
  await tab(page, '我的').click()
}

test('a visitor declines the login and is left alone in the user centre', async ({ page, account }) => {
  await page.goto('/h5/')
  // Playwright matches names by substring unless exact is set, so this keeps out buttons that
  // merely contain 同意.
  await page.getByRole('button', { name: '同意', exact: true }).click()
  await openTab(page)
  await expect(page).toHaveURL(/user\/login$/)
  await page.goBack()
  await expect(onTop(page).getByText('点击登录后查看账号信息')).toBeVisible()

  // After declining once, moving between the tabs must not open the login again. The wait gives a
  // late redirect or request time to happen before both are ruled out.
  for (const name of ['首页', '我的', '首页', '我的']) await tab(page, name).click()
  await page.waitForTimeout(1000)
  await expect(page).toHaveURL(/user\/index$/)
  for (const method of ['Tenant.Info', 'Video.GetBalance', 'Tenant.messageUnreadTotal'])
    expect(await account.requests(method)).toHaveLength(0)

  // Tapping something that needs an account is what brings the login back.
  await tap(page, '我的积分')
  await expect(page).toHaveURL(/user\/login$/)
  await page.goBack()
  await onTop(page).getByText('点击登录后查看账号信息').click()
  await expect(page).toHaveURL(/user\/login$/)
})

test('a deletion names the money that it takes, shows in the user centre, and is withdrawn', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1316, dealer: 'samples' })
  await openTab(page)
  await tap(page, '账号管理')
  const deletion = onTop(page).getByRole('button', { name: /^注销账号/ })
  await deletion.click()
  // The commission may be any amount that does not start with 0, so ¥0.00 fails, while the points
  // must be exactly 1316. \s also accepts a non-breaking space.
  const money = /¥[1-9][\d.]+\s未提现佣金、1316\s积分/
  await expect(onTop(page).getByText(money)).toBeVisible()
  // Without current account data the amounts at stake cannot be confirmed, so the page reports the
  // network instead of opening the dialog.
  await page.route(/Tenant\.Info/, (route) => route.abort())
  await tap(page, '申请注销')
  await expect(page.getByText('网络异常，请检查网络后重试')).toBeVisible()
  await page.unroute(/Tenant\.Info/)
  await tap(page, '申请注销')
  await expect(page.getByRole('dialog', { name: '申请注销账号' })).toContainText(money)
  await tap(page, '再想想')
  // One attempt failed and one was declined, so no deletion may have been sent yet.
  expect(await account.requests('Tenant.DeleteAccount')).toHaveLength(0)
  // The reply to the deletion is HTML, yet the page has to arrive at the submitted state, and the
  // reload checks that this state lasts.
  await account.order('Tenant.DeleteAccount', { html: 'answer' })
  await tap(page, '申请注销')
  await tap(page, '确定')
  await expect(page.getByText('已提交', { exact: true })).toBeVisible()
  await expect(page.getByText('您的账号处于 7 天冷静期中')).toBeVisible()

  await page.reload()
  await expect(page.getByText('您的账号处于 7 天冷静期中')).toBeVisible()
  await expect(onTop(page).getByText(money)).toBeVisible()
  await tap(page, '先提现佣金')
  await expect(page).toHaveURL(/dealer\/withdrawal/)
  // Two steps: from the withdrawal back to the deletion page, then to account management, where
  // the deletion button is.
  await page.goBack()
  await page.goBack()
  await expect(deletion).toContainText('冷静期中…')
  await openTab(page)
  await tap(page, /^账号正在注销.*7 天内可撤销/)
  await expect(page).toHaveURL(/delete-account/)
  // Paying during the cooling-off period is stopped by a dialog, whose button leads to the page
  // where the deletion can be withdrawn.
  await page.goto('/h5/#/pages/plans/index')
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await page
    .getByRole('dialog', { name: '付款前请先撤销注销' })
    .getByRole('button', { name: '去撤销' })
    .click()
  // The first withdrawal is lost, so the same two taps must work a second time.
  await account.order('Tenant.CancelDeleteAccount', { drop: true })
  await tap(page, '撤销注销申请')
  await tap(page, '确定撤销')
  await expect(page.getByText(/网络|超时/)).toBeVisible()
  await tap(page, '撤销注销申请')
  await tap(page, '确定撤销')
  await expect(onTop(page).getByText('注销账号须知')).toBeVisible()
  await openTab(page)
  await expect(onTop(page).getByRole('button', { name: '账号管理' })).toBeVisible()
  await expect(onTop(page).getByText('账号正在注销')).toBeHidden()
})

test('a consent withdrawn without network stays withdrawn', async ({ page, account }) => {
  const save = 'Tenant.userSaveConsentConfig'
  await account.signIn()
  await openTab(page)
  await tap(page, '信息授权')
  await tap(page, '同意并授权')
  await expect(page.getByText('授权时间：')).toBeVisible()
  // Polled because the page shows the consent without a guarantee that the request has been
  // recorded yet.
  await expect.poll(() => account.requests(save)).toHaveLength(1)

  // Two saves are lost: the withdrawal itself, request 2, and its repeat after the first reload,
  // request 3. The repeat after the second reload, request 4, gets through.
  await account.order(save, { drop: true, times: 2 })
  await tap(page, '撤回授权')
  await tap(page, '确定撤回')
  await expect(page.getByRole('heading', { name: '未授权' })).toBeVisible()
  await expect.poll(() => account.requests(save)).toHaveLength(2)

  // The network is still away after the first reload, and back after the second.
  for (const count of [3, 4]) {
    await page.reload()
    // A lower bound, since one page load may send the save more than once.
    await expect.poll(async () => (await account.requests(save)).length).toBeGreaterThanOrEqual(count)
    await expect(page.getByRole('heading', { name: '未授权' })).toBeVisible()
  }
  // Reading the stored setting from the service must not bring the consent back.
  await page.reload()
  await expect.poll(() => account.requests('Tenant.userConsentConfig')).not.toHaveLength(0)
  await expect(page.getByRole('heading', { name: '未授权' })).toBeVisible()
})

test('a code is paid out once, and the new name stands in the user centre', async ({ page, account }) => {
  await account.signIn({ points: 20 })
  await openTab(page)
  await tap(page, '卡密激活')
  const code = page.getByRole('textbox', { name: '卡密兑换' })
  await code.fill(' DEMO50 ')
  // The code is redeemed but its answer is lost, so the app cannot name the result and asks the
  // user to check the balance. The double click must still send one request: 20 + 50 = 70, and the
  // next code makes it 100.
  await account.order('Tenant.RedeemCode', { drop: 'answer' })
  await page.getByRole('button', { name: '确认兑换' }).dblclick()
  await expect(page.getByText('请先核对积分')).toBeVisible()
  await tap(page, '我知道了')
  expect(await account.requests('Tenant.RedeemCode')).toHaveLength(1)
  await expect(page.getByText('70', { exact: true })).toBeVisible()
  await code.fill('DEMO30')
  await page.getByRole('button', { name: '确认兑换' }).click()
  await expect(page.getByText('恭喜您获得 30 积分')).toBeVisible()
  await tap(page, '我知道了')
  await expect(page.getByText('100', { exact: true })).toBeVisible()

  await tap(page, '编辑资料')
  await page.getByLabel('昵称').fill('Anna 林😀')
  await chooseFiles(page.getByRole('button', { name: '更换头像' }), 'stand-in/media/panda.webp')
  // The first save is refused after the picture was chosen. The second must reuse the uploaded
  // avatar, hence the single upload expected at the end, and the name is shown without its emoji.
  await account.order('Tenant.UpdateProfile', { refuse: { code: 400, text: '昵称已被使用' } })
  await page.getByRole('button', { name: '保存信息' }).click()
  await expect(page.getByText('昵称已被使用')).toBeVisible()
  await page.getByRole('button', { name: '保存信息' }).click()
  await expect(page.getByRole('heading', { name: 'Anna 林', exact: true })).toBeVisible()
  expect(await account.requests('Asset.Upload')).toHaveLength(1)
})

test('a late answer does not turn the watermark switch back', async ({ page, account }) => {
  await account.signIn()
  await openTab(page)
  await account.order('Tenant.userWatermarkConfig', { answer: { ret: 200, data: { user_enabled: 1 } } })
  const answer = await holdBack(page, /userWatermarkConfig/)
  // Waiting starts before the tap so that the response cannot be missed, and it is awaited after
  // the release so that the switch is checked once the old setting has arrived.
  const late = page.waitForResponse(/userWatermarkConfig/)
  await tap(page, '水印设置')
  const mark = page.getByRole('switch', { name: '去除 AI 水印标识' })
  await mark.click()
  await tap(page, '确认去除')
  await expect(page.getByText('已去除 AI 水印')).toBeVisible()
  answer()
  await late
  await expect(mark).toBeChecked()

  // A refused save has to put the switch back to where it was.
  await account.order('Tenant.userSaveWatermarkConfig', { refuse: { code: 400, text: '暂不支持修改' } })
  await mark.click()
  await expect(page.getByText('暂不支持修改')).toBeVisible()
  await expect(mark).toBeChecked()
})
