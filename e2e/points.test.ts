/*
 * Checks that points are booked once and shown truthfully when answers are lost or late, the day
 * changes, or a second page acts for the same account. The account fixture prepares the balance,
 * ledger and answers before the page opens; the tests then act as a user and compare the screen
 * with the number of requests or the balance. Second pages come from the same browser context and
 * so share its storage with the first.
 */
import { expect, test } from './fixtures'
import { comeBack, order } from './steps'

test('a sign-in and a claimed task are paid once, whatever happens to their answers, and stand in the ledger', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 0, bills: 'samples', works: 2 })
  await account.order('Signin.DoSignin', { drop: 'answer' })
  // The delay keeps the claim open long enough for the second click of the double click below to
  // fall into the wait.
  await account.order('Signin.ClaimTaskReward', { delay: 500, html: 'answer' })
  await page.goto('/h5/#/pages/signin/index')
  await page.getByRole('button', { name: '立即签到领积分' }).dblclick()
  await expect(page.getByRole('heading', { name: '连续签到第 4 天' })).toBeVisible()
  await page.getByRole('button', { name: '知道了' }).click()
  // The button stays usable after the sign-in, but a tap on it only brings the hint; the count
  // below proves that no second request went out.
  await page.getByRole('button', { name: '今日已签到 +10' }).click()
  await expect(page.getByText('今天已经签到过了')).toBeVisible()

  const task = page.getByRole('listitem').filter({ hasText: '创作视频' })
  await task.getByRole('button', { name: '领取' }).dblclick()
  await expect(page.getByText('领取成功！获得 20 积分')).toBeVisible()
  await expect(task.getByText('已完成')).toBeVisible()
  // The two rewards add 10 + 20 = 30, so 1286 points were there before them.
  await expect(page.getByText('1316 积分')).toBeVisible()
  expect(await account.requests('Signin.DoSignin')).toHaveLength(1)
  expect(await account.requests('Signin.ClaimTaskReward')).toHaveLength(1)

  const invitation = page.getByRole('listitem').filter({ hasText: '邀请好友' })
  await invitation.getByRole('button', { name: '去做' }).click()
  await expect(page).toHaveURL(/dealer\/poster/)
  await page.goto('/h5/#/pages/bill/point')
  const rows = page.getByRole('list').getByRole('listitem')
  // The ledger has the newest entry on top, so the task claimed last comes before the sign-in.
  await expect(rows.nth(0)).toContainText(/创作视频.*\+20/)
  await expect(rows.nth(1)).toContainText(/每日签到.*\+10/)
  await expect(page.getByText('1316积分')).toBeVisible()
})

test('who has signed in yesterday signs in again on a page that was open over midnight', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 0 })
  const yesterday = { today_signed: 1, streak: 1, today_points: 5 }
  // The page is told that today is signed, while no sign-in has been made through it. What it
  // shows at first is thus yesterday's state.
  await account.order('Signin.GetSigninStatus', { answer: yesterday })
  // The clock must be in place before the page loads, so that the page takes its time from it from
  // the start.
  await page.clock.install()
  await page.goto('/h5/#/pages/signin/index')
  const signed = page.getByRole('button', { name: '今日已签到 +5' })
  await signed.click()
  await expect(page.getByText('今天已经签到过了')).toBeVisible()
  // On the same day the tap is answered from what the page already knows, without asking again.
  expect(await account.requests('Signin.GetSigninStatus')).toHaveLength(1)

  // These are the milliseconds of 24 hours, so the date changes whatever the time of day at which
  // the test runs.
  await page.clock.fastForward(86_400_000)
  await signed.click()
  await expect(page.getByRole('heading', { name: '连续签到第 1 天' })).toBeVisible()
  expect(await account.requests('Signin.DoSignin')).toHaveLength(1)
})

test('points that another phone has fetched are not promised again', async ({ page, context, account }) => {
  await account.signIn({ points: 0, works: 2 })
  const other = await context.newPage()
  const claim = (phone: typeof page) =>
    phone.getByRole('listitem').filter({ hasText: '创作视频' }).getByRole('button', { name: '领取' })
  // Both pages must show the reward before either claims it; otherwise the second would load the
  // new state and have nothing outdated to offer.
  for (const phone of [page, other]) {
    await phone.goto('/h5/#/pages/signin/index')
    await expect(claim(phone)).toBeVisible()
  }
  await claim(other).click()
  await expect(other.getByText('领取成功！获得 20 积分')).toBeVisible()
  await claim(page).click()
  await expect(page.getByText('已领取', { exact: true })).toBeVisible()

  const sign = (phone: typeof page) => phone.getByRole('button', { name: '立即签到领积分' }).click()
  await sign(other)
  await expect(other.getByRole('heading', { name: '连续签到第 1 天' })).toBeVisible()
  await sign(page)
  await expect(page.getByText('今天已经签到过了')).toBeVisible()
  // The task gives 20 points and the first sign-in 5, each once, although both pages tried for
  // both.
  expect(await account.points()).toBe(25)
})

test('whoever has spent points elsewhere finds them right beside the daily sign-in', async ({
  page,
  context,
  account,
}) => {
  await account.signIn({ points: 30 })
  await page.goto('/h5/#/pages/signin/index')
  await expect(page.getByText('30 积分')).toBeVisible()
  await order(await context.newPage(), 'ToolboxBilling.Charge', { tool_id: 'compress' })
  // The page is not loaded again; coming back to it must be enough to turn 30 into 28, the price
  // of one compression.
  await comeBack(page)
  await expect(page.getByText('28 积分')).toBeVisible()
})

test('a filter that is changed during a slow load shows its own rows, page after page', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 0, bills: 'samples' })
  // The first list is still on its way when the tab is changed, which leaves two answers competing
  // for the same rows.
  await account.order('Tenant.tenantPointsLog', { delay: 1500 })
  await page.goto('/h5/#/pages/bill/point')
  await page.getByRole('tab', { name: '充值记录' }).click()
  const rows = page.getByRole('list').getByRole('listitem')
  // An array here checks number and order as well as text: exactly these two rows, in this order.
  await expect(rows).toHaveText([/兑换码 DEMO100.*\+100/, /积分充值.*\+1400/])
  // The first answer comes now, and nobody waits for it any more.
  await page.waitForTimeout(1500)
  // Still two rows after the wait means that the late answer was neither added nor put in their
  // place.
  await expect(rows).toHaveCount(2)

  await page.getByRole('tab', { name: '消费记录' }).click()
  await expect(rows.filter({ hasText: /今日对话 12 条\s*朗读 3 条/ })).toContainText('其中朗读消耗 6 积分')
  // Bringing the last row into view is what asks for more rows, until the end is announced.
  await rows.last().scrollIntoViewIfNeeded()
  await expect(page.getByText('没有更多了')).toBeVisible()
  expect(await rows.count()).toBeGreaterThan(20)
})
