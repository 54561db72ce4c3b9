/*
 * Drives the hot-topic lists in a browser and checks where an analysis ends up and what it costs.
 * The tests sign in with a known balance, arrange refused, lost or expired answers through
 * account.order, and then press the button that sends the request. holdBack keeps a matching
 * answer waiting until the function it returned is called, which leaves time to close sheets,
 * switch topics or open a second tab. The balance read afterwards shows whether the price of 3 was
 * taken once or given back.
 */
import { expect, test } from './fixtures'
import { holdBack, onTop, openAbove, signInByPhone, tap } from './steps'

test('an analysis that fails is given back, succeeds at the second try and stays with its topic', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/minitools/hot')
  const topic = (title: string) => page.getByRole('button', { name: title })
  await topic('一碗热汤面').click()
  const analyse = page.getByRole('button', { name: '可拍选题' })

  await account.order('Tool.AnalyzeHot', { refuse: { code: 500, text: '模型繁忙，请稍后再试' } })
  // With the refund request lost as well, the failed analysis leaves the account 3 points short
  // for the moment.
  await account.order('ToolboxBilling.Refund', { drop: true })
  await analyse.click()
  await expect(page.getByText('模型繁忙，请稍后再试')).toBeVisible()
  // 10 - 3 = 7 while the refund is missing. After the second try it is 7 again, because the late
  // refund of 3 and the new charge of 3 cancel out.
  expect(await account.points()).toBe(7)

  // The next one takes long, and its sheet is closed meanwhile.
  const answer = await holdBack(page, /Tool\.AnalyzeHot/)
  await expect(analyse).not.toHaveClass(/is-busy/)
  await analyse.click()
  await expect(page.getByText('正在判断题材风险')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await topic('阳台种菜').click()
  // Another topic must not look as if it were the one being analysed, so its button names the
  // other job.
  await expect(page.getByRole('button', { name: '正在拆解另一条' })).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await topic('一碗热汤面').click()
  answer()
  const outline = page.getByText('30 秒口播框架')
  await expect(outline).toBeVisible()
  // The refund that was lost has arrived by now.
  expect(await account.points()).toBe(7)

  // What was paid for stays while a new analysis fails, and when the phone reloads the page.
  await account.order('Tool.AnalyzeHot', { delay: 500, drop: 'answer' })
  const again = page.getByRole('button', { name: '重新拆解' })
  await expect(again).not.toHaveClass(/is-busy/)
  await again.click()
  await expect(page.getByText('正在判断题材风险')).toBeVisible()
  await expect(outline).toBeVisible()
  await expect(page.getByText('网络异常')).toBeVisible()
  await expect(outline).toBeVisible()
  // Polled because the balance may settle after the error message has appeared.
  await expect.poll(() => account.points()).toBe(7)
  // The list served after the reload lacks the old topic, so its row can only be there if the page
  // kept it with its paid outline.
  await account.order('Tool.HotList', { answer: { list: [{ title: '新的话题' }] }, times: 2 })
  await page.reload()
  await expect(topic('新的话题')).toBeVisible()
  await topic('一碗热汤面').click()
  await expect(outline).toBeVisible()
})

test('topics of another platform are never opened as its own', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/hot')
  const rows = page.locator('ol').getByRole('button')
  // Rows of the first platform have to be loaded before the switch, otherwise there would be
  // nothing stale to open by mistake.
  await expect(rows.first()).toBeEnabled()
  await account.order('Tool.HotList', { refuse: { code: 500, text: '榜单维护中' } })
  const answer = await holdBack(page, /Tool\.HotList/)
  await page.getByRole('tab', { name: '微博' }).click()
  // Old rows may remain in view while the new list is awaited, but they are disabled, and they go
  // once that list fails.
  await expect(rows.first()).toBeDisabled()
  answer()
  await expect(page.getByText('榜单维护中')).toBeVisible()
  await expect(rows).toHaveCount(0)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(rows.first()).toBeEnabled()
})

test('an analysis whose page was left goes on at the next visit and in a second tab, paid once at the price on its button', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/toolbox/index')
  // Opening the list above another page gives 返回 somewhere to go, so the analysis loses its page
  // while it runs.
  await openAbove(page, '/h5/#/pages/minitools/hot')
  const topic = onTop(page).getByRole('button', { name: '一碗热汤面' })
  await topic.click()
  const answer = await holdBack(page, /Tool\.AnalyzeHot/)
  await page.getByRole('button', { name: /可拍选题.*消耗 3 积分/ }).click()
  await expect(page.getByText('正在判断题材风险')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await tap(page, '返回')
  await expect(topic).toHaveCount(0)

  // Pages of one browser context share storage, so the second tab has the same login.
  const other = await context.newPage()
  for (const tab of [page, other]) {
    await tab.goto('/h5/#/pages/minitools/hot')
    await onTop(tab).getByRole('button', { name: '一碗热汤面' }).click()
    await tab.getByRole('button', { name: '正在拆解…' }).click()
  }
  answer()
  for (const tab of [page, other]) {
    await expect(tab.getByText('30 秒口播框架')).toBeVisible()
    await expect(tab.getByRole('button', { name: /重新拆解.*消耗 3 积分/ })).toBeVisible()
  }
  // One charge of 3 for two tabs; a second charge would have left 4.
  expect(await account.points()).toBe(7)
})

test('a login that has ended during an analysis is asked for, and the points come back', async ({
  page,
  account,
}) => {
  // The phone number is fixed so that the later login reaches the same account and its balance.
  await account.signIn({ points: 10, phone: '13800138000' })
  await page.goto('/h5/#/pages/minitools/news')
  await onTop(page).locator('ol').getByRole('button').first().click()
  await account.order('Tool.AnalyzeHot', { expire: true })
  await page.getByRole('button', { name: /可拍选题/ }).click()
  await signInByPhone(page, account, '13800138000')
  await expect(page.getByRole('button', { name: /可拍选题.*消耗 3 积分/ })).toBeVisible()
  await expect.poll(() => account.points()).toBe(10)
})
