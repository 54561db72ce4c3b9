/*
 * These tests pay out a dealer's commission and, at the end, save a poster that invites others.
 * They follow a withdrawal through lost answers, refusals, reloads, a second phone and a page that
 * was left too early. The sum must go out once, with the newest code, and a sum that wasn't sent
 * must be kept. The requests recorded by the service decide this, together with the balance and
 * the daily count on the page.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { accountFor } from './account'
import { expect, test } from './fixtures'
import { readCode } from './readCode'
import { chooseFiles, comeBack, onTop, picture, signInByPhone, tap } from './steps'

/**
 * This one earned commission is the whole balance of ¥328.50 from which the sums below are
 * subtracted.
 */
const earned = { commissions: [{ id: 1, at: 0, yuan: 328.5, notes: '充值算力分成', isEarned: true }] }

/**
 * The button has another label once a code was chosen, and the pattern finds it in both states.
 */
const chooseCode = (page: Page, name: string) =>
  chooseFiles(onTop(page).getByRole('button', { name: /点击上传微信收款码|重新上传/ }), picture(name))

test('a withdrawal goes out once and to the newest code, whatever the taps and the network do', async ({
  page,
  account,
}) => {
  await account.signIn(earned)
  await page.goto('/h5/#/pages/dealer/index')
  await expect(page.getByText('¥328.50')).toBeVisible()
  await tap(page, '立即提现')
  await page.getByRole('textbox', { name: '提现金额' }).fill('100.5')
  // The old code takes 3 seconds and the new one 1, so the old upload ends last. The withdrawal
  // must still carry new.png.
  await account.order('Asset.Upload', { delay: 3000 })
  await chooseCode(page, 'old')
  await account.order('Asset.Upload', { delay: 1000 })
  await chooseCode(page, 'new')
  // The withdrawal is booked, but its answer is lost. The page has to find out by itself that it
  // succeeded, and the double click must not send a second one.
  await account.order('Dealer.Withdrawal', { drop: 'answer' })
  await onTop(page).getByRole('button', { name: '立即提现' }).dblclick()

  await expect(page.getByText('提现申请已提交')).toBeVisible()
  await expect(page).toHaveURL(/dealer\/index/)
  // What is left is 328.50 − 100.50 = 228.00.
  await expect(page.getByText('¥228.00')).toBeVisible()
  expect(await account.requests('Dealer.Withdrawal')).toMatchObject([
    { body: { method: 1, price: '100.5', qrcode: expect.stringMatching(/new\.png$/) } },
  ])

  await tap(page, '立即提现')
  // One withdrawal a day is allowed here, and it is used up. The form can still be filled in, but
  // sending it ends in a message.
  await expect(page.getByText('1/1')).toBeVisible()
  await tap(page, '全部提现')
  await chooseCode(page, 'new')
  await tap(page, '立即提现')
  await expect(page.getByText('今日提现次数已用完，请明天再试')).toBeVisible()
})

test('a withdrawal whose fate nobody can tell is looked for before the next one', async ({
  page,
  account,
}) => {
  await account.signIn(earned)
  // With three withdrawals a day, the limit can't be what stops the second tap.
  await account.tenant({ daily_withdrawal_limit: 3 })
  await page.goto('/h5/#/pages/dealer/index')
  await tap(page, '立即提现')
  await expect(page.getByText('0/3')).toBeVisible()
  await page.getByRole('textbox', { name: '提现金额' }).fill('100')
  await chooseCode(page, 'code')
  await account.order('Dealer.Withdrawal', { drop: 'answer' })
  // Either of them would tell.
  const news = /GetTodayWithdrawalCount|Tenant\.Info/
  // Both requests that could reveal the fate of the withdrawal are cut off. The page then knows
  // nothing and must not send another one.
  await page.route(news, (route) => route.abort())
  await tap(page, '立即提现')
  await expect(page.getByText('没有收到提现结果')).toBeVisible()
  await tap(page, '立即提现')
  await expect(page.getByText('暂时无法确认上一笔提现的结果')).toBeVisible()
  // Once the questions get through again, the next tap learns that the first withdrawal was
  // booked. It doesn't send a new one, so one request remains.
  await page.unroute(news)
  await tap(page, '立即提现')
  await expect(page.getByText('上一笔提现申请已提交')).toBeVisible()
  expect(await account.requests('Dealer.Withdrawal')).toHaveLength(1)
})

test('a withdrawal on another phone is seen in the balance', async ({ page, context, account }) => {
  await account.signIn(earned)
  const other = await context.newPage()
  // Both pages have to read the full balance before either withdraws. Otherwise the first page
  // would not be out of date.
  for (const phone of [page, other]) {
    await phone.goto('/h5/#/pages/dealer/withdrawal')
    await expect(phone.getByText('¥328.50')).toBeVisible()
    await tap(phone, '全部提现')
    await chooseCode(phone, 'new')
  }
  await tap(other, '立即提现')
  await expect(other.getByText('提现申请已提交')).toBeVisible()
  // The money is gone already, so this tap has to bring the balance up to date.
  await tap(page, '立即提现')
  await expect(page.getByText('¥0.00')).toBeVisible()
})

test('a withdrawal that never arrived is kept and can be sent again', async ({ page, account }) => {
  await account.signIn(earned)
  await page.goto('/h5/#/pages/dealer/withdrawal')
  await tap(page, '全部提现')
  await chooseCode(page, 'code')
  // Here the request itself is lost, not just its answer, so nothing is booked and the same sum
  // can go out later.
  await account.order('Dealer.Withdrawal', { drop: true })
  await tap(page, '立即提现')
  await expect(page.getByText('没有收到提现结果')).toBeVisible()
  await page.reload()
  await expect(page.getByRole('textbox', { name: '提现金额' })).toHaveValue('328.5')
  await account.order('Dealer.Withdrawal', { refuse: { code: 400, text: '收款码已失效' } })
  // The fate of the first try is unknown, so the page asks before it sends. A refusal is a clear
  // answer, and the tap after it goes out without a question.
  await tap(page, '立即提现')
  await tap(page, '仍要提现')
  await expect(page.getByText('收款码已失效')).toBeVisible()
  await tap(page, '立即提现')
  await expect(page.getByText('提现申请已提交')).toBeVisible()
  // The code was uploaded once and served all tries, even across the reload.
  expect(await account.requests('Asset.Upload')).toHaveLength(1)
})

test('a withdrawal waits for the next visit until it was sent', async ({ page, account }) => {
  await account.signIn(earned)
  await page.goto('/h5/#/pages/dealer/index')
  const sum = onTop(page).getByRole('textbox', { name: '提现金额' })
  // The form is left and opened anew, so whatever it shows then was kept outside of it.
  const comeAgain = async () => {
    await tap(page, '返回')
    await expect(page).toHaveURL(/dealer\/index/)
    await tap(page, '立即提现')
  }
  await tap(page, '立即提现')
  await sum.fill('100')
  await chooseCode(page, 'code')
  // The form may be left only when the upload is done. The request is awaited first, because 上传中
  // is also missing before an upload begins.
  await expect.poll(async () => (await account.requests('Asset.Upload')).length).toBe(1)
  await expect(page.getByText('上传中')).toHaveCount(0)
  await comeAgain()
  await expect(sum).toHaveValue('100')
  // A refused withdrawal has not been sent in the user's sense, so its sum has to survive the next
  // visit too.
  await account.order('Dealer.Withdrawal', { refuse: { code: 400, text: '收款码已失效' } })
  await tap(page, '立即提现')
  await expect(page.getByText('收款码已失效')).toBeVisible()
  await comeAgain()
  await expect(sum).toHaveValue('100')
  await tap(page, '立即提现')
  await expect(page.getByText('提现申请已提交')).toBeVisible()
  await expect(page).toHaveURL(/dealer\/index/)
  await tap(page, '立即提现')
  await expect(onTop(page).getByText('1/1')).toBeVisible()
  // After the success nothing is kept, and the form opens empty with the daily count at 1/1.
  await expect(sum).toHaveValue('')
  expect(await account.requests('Asset.Upload')).toHaveLength(1)
})

test('a withdrawal that is refused after its page was left comes back with its sum', async ({
  page,
  account,
}) => {
  await account.signIn(earned)
  await page.goto('/h5/#/pages/dealer/index')
  const sum = onTop(page).getByRole('textbox', { name: '提现金额' })
  await tap(page, '立即提现')
  await sum.fill('100')
  await chooseCode(page, 'code')
  // The refusal comes after 3 seconds, when the user has already left the form and opened it
  // again.
  await account.order('Dealer.Withdrawal', { delay: 3000, refuse: { code: 400, text: '收款码已失效' } })
  await tap(page, '立即提现')
  await expect.poll(async () => (await account.requests('Dealer.Withdrawal')).length).toBe(1)
  await page.goBack()
  await expect(page).toHaveURL(/dealer\/index/)
  await tap(page, '立即提现')
  // Until its answer comes, it can't be sent a second time.
  await expect(sum).toHaveValue('')
  await expect(page.getByText('收款码已失效')).toBeVisible()
  // The refusal sets the sum free, and it appears in the form that is now open.
  await expect(sum).toHaveValue('100')
})

test('a withdrawal during which the app is loaded anew goes out once', async ({ page, account }) => {
  await account.signIn(earned)
  // A limit of three keeps the daily count from stopping the second try. The open withdrawal has
  // to do that.
  await account.tenant({ daily_withdrawal_limit: 3 })
  await page.goto('/h5/#/pages/dealer/withdrawal')
  const sum = page.getByRole('textbox', { name: '提现金额' })
  await sum.fill('100')
  await chooseCode(page, 'code')
  // Six seconds cover the reload and the second tap, so the first withdrawal is still undecided at
  // that point.
  await account.order('Dealer.Withdrawal', { delay: 6000 })
  await tap(page, '立即提现')
  // The reload must come after the service has the request, or the withdrawal might never go out.
  await expect.poll(async () => (await account.requests('Dealer.Withdrawal')).length).toBe(1)
  await page.reload()
  await expect(sum).toHaveValue('100')
  await tap(page, '立即提现')
  await expect(page.getByText('上一笔 ¥100.00 的提现还没有收到结果')).toBeVisible()
  await tap(page, '暂不提现')

  // It arrives, and the page tells so when its user comes back.
  await expect.poll(async () => (await account.requests('Dealer.Withdrawal'))[0]!.status).toBe(200)
  await comeBack(page)
  await expect(page.getByText('上一笔提现申请已提交')).toBeVisible()
  // The balance is now 328.50 − 100 = 228.50, and the kept sum is cleared, since it has been paid
  // out.
  await expect(page.getByText('¥228.50')).toBeVisible()
  await expect(sum).toHaveValue('')
  expect(await account.requests('Dealer.Withdrawal')).toHaveLength(1)
})

test('a new day, new commission and a new fee are seen by a page that was left open', async ({
  page,
  account,
}) => {
  await account.signIn(earned)
  await page.goto('/h5/#/pages/dealer/withdrawal')
  await expect(page.getByText('0/1')).toBeVisible()
  // This answer is given once and shows a day on which the withdrawal is used up. The real count
  // is still 0, which is why the later withdrawal goes through as on a new day.
  await account.order('Dealer.GetTodayWithdrawalCount', { answer: { count: 1 } })
  await comeBack(page)
  await expect(page.getByText('1/1')).toBeVisible()
  await tap(page, '全部提现')
  await chooseCode(page, 'code')
  await expect(page.getByText('免手续费，全额到账')).toBeVisible()
  // The fee changes to 5 percent after the page has promised none. The first tap therefore only
  // shows the new sum, 328.50 × 0.95 = 312.075, as ¥312.07, and the second one sends it.
  await account.tenant({ withdrawal_fee: 5 })
  await tap(page, '立即提现')
  await expect(page.getByText('手续费已调整')).toBeVisible()
  await expect(page.getByText('¥312.07')).toBeVisible()
  await tap(page, '立即提现')
  await expect(page.getByText('提现申请已提交')).toBeVisible()
  // All of it is out.
  await page.goto('/h5/#/pages/dealer/index')
  // The label and the amount are separate elements, so the check looks at the parent that holds
  // both.
  await expect(onTop(page).getByText('累计提现(元)').locator('..')).toContainText('328.50')
})

test.describe('on a sharp screen', () => {
  test.use({ deviceScaleFactor: 3 })

  test('a poster with pictures of another host is saved sharp, and brings a friend into the team', async ({
    page,
    account,
    browser,
    baseURL,
  }) => {
    const elsewhere = baseURL!.replace('127.0.0.1', 'localhost')
    await account.signIn({ avatar: `${elsewhere}/uploads/sample/girl.webp` })
    const image_url = `${elsewhere}/uploads/sample/poster-night.svg`
    await account.order('Dealer.GetPosterList', { answer: { list: [{ image_url }] } })
    await account.order('Dealer.GetQrcode', { answer: { url: `${elsewhere}/uploads/lost.png` } })
    await page.goto('/h5/#/pages/dealer/poster')
    const code = page.getByAltText('邀请二维码')
    await expect(code).toBeAttached()
    // Back from another app, without a network.
    await page.context().setOffline(true)
    await comeBack(page)
    // Without this pause the next check would pass before a failed reload could have removed the
    // code.
    await page.waitForTimeout(500)
    await expect(code).toBeAttached()
    await page.context().setOffline(false)
    const download = page.waitForEvent('download')
    await tap(page, '保存图片')
    const poster = await readFile(await (await download).path())
    await expect(page.getByText('保存成功')).toBeVisible()

    const { width, height, text: link } = await readCode(page, poster)
    // At a scale of 3, 1170 pixels are 390 CSS pixels, so the poster is saved in the sharpness of
    // the screen.
    expect([width, height]).toEqual([1170, 2081])

    // The friend has a context with storage of its own and can know about the invitation only from
    // the link in the code.
    const friend = await browser.newContext({ baseURL })
    const friendsAccount = await accountFor(friend, baseURL!)
    const phone = await friend.newPage()
    await phone.goto(link)
    await phone.getByRole('button', { name: '同意', exact: true }).click()
    // The login is a separate visit after the link, so the app has to remember who sent the
    // invitation until then.
    await phone.goto('/h5/#/pages/user/login')
    await signInByPhone(phone, friendsAccount, '13712345678')
    await expect(phone.getByText('登录成功')).toBeVisible()
    await friend.close()

    await page.goto('/h5/#/pages/dealer/team')
    // The check accepts a single list item, so the friend has to be the one member of the team, at
    // the first level.
    await expect(onTop(page).getByRole('listitem')).toHaveText(/一级/)
  })
})
