/*
 * Places paid orders, disturbs them and checks that nobody pays twice without being asked. The
 * disturbances are an ended app, a reload, a second tab, a way back or a late answer. The account
 * fixture speaks for the server: account.order sets how a method is answered, account.requests
 * lists what arrived and account.points gives the balance, so a charge is not judged by the page
 * alone. An answer has to be arranged before the tap that asks for it, and where a test interrupts
 * an order, it first waits until the request has arrived.
 */
import type { Browser, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFromAlbum, chooseFiles, onTop, openAnew, picture, tap } from './steps'

/** The phone ends the app, and its user opens it again: only what it keeps for good is left. */
async function endApp(page: Page, browser: Browser, baseURL?: string): Promise<Page> {
  // The page closes first, so that what it writes on leaving is part of the state, which the still
  // open context can hand out. That state holds cookies and localStorage but not sessionStorage.
  // The new context belongs to the caller.
  await page.close()
  const storageState = await page.context().storageState()
  return (await browser.newContext({ baseURL, storageState })).newPage()
}

test('an order without an answer is not paid again unasked, though the app has ended and its photos are new ones', async ({
  page,
  account,
  browser,
  baseURL,
}) => {
  const method = 'Tryon.Generate'
  await account.signIn({ points: 100 })
  // Serves both runs, so the second order matches the first except that its photos are picked
  // anew.
  async function order(page: Page) {
    await page.goto('/h5/#/pages/image/tryon')
    for (const title of ['模特图片', '服装图片']) {
      const card = onTop(page).getByRole('region', { name: title })
      await chooseFromAlbum(card.getByRole('button', { name: '添加图片' }), picture(title))
      // The remove button shows that the photo has arrived in its card, so the order is not tapped
      // with a card still empty.
      await expect(card.getByRole('button', { name: /^移除/ })).toBeVisible()
    }
    await tap(page, /^立即生成/)
  }
  // The long delay keeps the order unanswered while the app is ended.
  await account.order(method, { delay: 60_000 })
  await order(page)
  // Ending the app before the request has arrived would leave nothing that could be paid twice.
  await expect.poll(() => account.requests(method)).toHaveLength(1)

  const again = await endApp(page, browser, baseURL)
  await again.goto('/h5/#/pages/image/tryon')
  // The reopened page still shows both photos. The list shrinks with each removal, so the first
  // button is pressed each time and the count goes from 2 to 1 to 0.
  for (const left of [1, 0]) {
    await again.getByRole('button', { name: /^移除/ }).first().click()
    await expect(again.getByRole('button', { name: /^移除/ })).toHaveCount(left)
  }
  await order(again)
  await expect(again.getByText('可能重复扣费')).toBeVisible()
  await tap(again, '取消')
  expect(await account.requests(method)).toHaveLength(1)
  await again.context().close()
})

test('an episode gets more definition once, also from a second tab, and never without a question', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 20, works: 'series' })
  await account.speed(1000)
  await page.goto('/h5/')
  // Skips three works and takes the fourth.
  const [, , , episode] = await account.works()
  const shot = `/h5/#/pages/works/shot?id=${episode}`
  const other = await context.newPage()
  // Both tabs share one context and thus one localStorage. Each has its question open before
  // either confirms, so the second tab has to notice the order at the moment of confirming.
  for (const tab of [page, other]) {
    await tab.goto(shot)
    await tap(tab, '高清')
  }
  await account.speed(1)
  // The 1.5 seconds leave room for the other tab to confirm while the first order is still without
  // an answer.
  await account.order('Video.Create', { delay: 1500 })
  await tap(page, '确定提交')
  await expect.poll(() => account.requests('Video.Create')).toHaveLength(1)
  await tap(other, '确定提交')
  await expect(other.getByText('相同的内容正在处理中，请先等它的结果')).toBeVisible()
  await expect(page.getByText('创建任务成功')).toBeVisible()

  await other.reload()
  await tap(other, '高清')
  await expect(other.getByText('任务进行中或已完成')).toBeVisible()
  // From 20 points to 15: the order was charged once, at 5 points.
  expect(await account.points()).toBe(15)
})

test('who is short of points for a photo finds it again after buying some', async ({ page, account }) => {
  await account.signIn({ points: 2 })
  await page.goto('/h5/#/pages/certificate-photo/change-bg')
  await chooseFiles(page.getByRole('button', { name: '点击上传你的照片' }), picture('me'))
  await page.getByRole('radio', { name: '浅蓝' }).check()
  await tap(page, /^保存图片/)
  await tap(page, '去充值')
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  // The payment page sits in an iframe, which locators on the page itself do not look into.
  await page.frameLocator('iframe[title="支付"]').getByRole('button', { name: '确认支付' }).click()
  await tap(page, '知道了')
  // The choice has to outlive the trip to the plans and the payment, since the next tap saves
  // without picking photo or colour again.
  await expect(page.getByRole('radio', { name: '浅蓝' })).toBeChecked()
  await tap(page, /^保存图片/)
  await expect(page.getByRole('button', { name: '预览图片' })).toBeVisible()
})

test('a film whose price has risen since its page was opened, or can’t be read, is asked about', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  await account.speed(1000)
  await page.goto('/h5/')
  // Creates the draft by calling the server from inside the page, with the token that signing in
  // has left in localStorage. The page must already be on the app's own origin, because both the
  // storage and the relative address depend on it.
  const task = await page.evaluate(async () => {
    const token = JSON.parse(localStorage.getItem('KEY_BOT_TOKEN')!).data
    const body = JSON.stringify({ idea: '一只橘猫的一天', title: '橘猫', duration: 15 })
    const headers = { 'content-type': 'application/json' }
    const address = `/?s=App.Generate.CreateWorkDraft&token=${token}`
    return (await (await fetch(address, { method: 'POST', headers, body })).json()).data.task_id
  })
  // The page opens with this price: 15 seconds at 2 points make 30. The tap then meets a price of
  // 90, so the question names the new sum, and after cancelling the button shows it as well.
  await account.order('Generate.GetWorkPrice', { answer: { unit_points: { '720P': 2 } } })
  await page.goto(`/h5/#/pages/video/allroundWorkspace?task_id=${task}`)
  await tap(page, /^立即生成.*预计消耗 30 积分/)
  await expect(page.getByText('本次需要消耗 90 积分，确定提交吗？')).toBeVisible()
  await tap(page, '取消')
  const film = onTop(page).getByRole('button', { name: /^立即生成.*预计消耗 90 积分/ })
  await expect(film).toBeVisible()

  // Dropping four requests covers repeated attempts, so the tap ends without any price. The app
  // then has to ask instead of going by the 90 it showed last.
  await account.order('Generate.GetWorkPrice', { drop: true, times: 4 })
  await film.click()
  await expect(page.getByText('暂时查不到本次价格')).toBeVisible()
  await tap(page, '取消')
  // Neither of the two cancelled questions may have sent the film off.
  expect(await account.requests('Generate.SubmitWorkDraft')).toHaveLength(0)
})

test.describe('after an order that ends on its own page', () => {
  const asks = (page: Page) => expect(page.getByText('相同的内容已经提交过')).toBeVisible()

  test('its job is in sight, and only another one is paid for unasked', async ({ page, account }) => {
    await account.signIn({ points: 100 })
    await page.goto('/h5/#/pages/upstream/create')
    await page.getByRole('textbox', { name: '画面描述' }).fill('海边的猫')
    await tap(page, /^立即生成/)
    // A ratio of 1 asks for the whole entry to be in view, not just an edge of it.
    await expect(page.getByRole('listitem').filter({ hasText: '海边的猫' })).toBeInViewport({ ratio: 1 })
    await tap(page, /^立即生成/)
    await asks(page)
    await tap(page, '取消')
    await page.reload()
    await tap(page, /^立即生成/)
    await asks(page)
    await tap(page, '取消')
    // Three taps on the same order cost 3 points once, also across the reload. Another style makes
    // it a different order, which brings 97 down to 94 without a question.
    expect(await account.points()).toBe(97)

    await page.getByRole('radio', { name: '国潮' }).check()
    await tap(page, /^立即生成/)
    await expect.poll(account.points).toBe(94)
  })

  test('a link is read once, also when it is typed anew', async ({ page, account }) => {
    await account.signIn({ points: 10 })
    await page.goto('/h5/#/pages/video-text/extractText')
    async function read() {
      await page.getByRole('textbox').fill('https://v.douyin.com/abc/')
      await tap(page, /^提取视频文案.*消耗/)
    }
    await read()
    // Emptying the field and typing the same link must not turn it into new content. One reading
    // costs 2 of the 10 points.
    await page.getByRole('region').getByRole('button', { name: '清空' }).click()
    await read()
    await asks(page)
    expect(await account.points()).toBe(8)
  })

  test('whoever comes back from a result has paid for its link, which is gone at the next visit', async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 10 })
    // The const assertion keeps each entry a pair of string and pattern; without it both parts
    // would have the type of either.
    for (const [tool, go] of [
      ['video/removeWatermark', /^立即去除水印.*消耗/],
      ['video-text/extractText', /^提取视频文案.*消耗/],
    ] as const) {
      const address = `/h5/#/pages/${tool}`
      await openAnew(page, address)
      const link = onTop(page).getByRole('textbox')
      await link.fill('https://v.douyin.com/abc/')
      await tap(page, go)
      // One tool shows its result on a page of its own and needs the way back, while the other
      // shows it in place.
      if (tool === 'video/removeWatermark') {
        await expect(page).toHaveURL(/removeWatermarkSuccess/)
        await page.goBack()
        await expect(link).toHaveValue(/abc/)
      } else await expect(page.getByText('提取结果')).toBeVisible()
      // A reload keeps both the link and the knowledge that it was paid for. Opening the address
      // anew clears the field. Two tools at 2 points each leave 6 of 10.
      await page.reload()
      await tap(page, go)
      await asks(page)
      await tap(page, '取消')
      await openAnew(page, address)
      await expect(link).toHaveValue('')
    }
    expect(await account.points()).toBe(6)
  })

  test('what came to nothing is tried again unasked', async ({ page, account }) => {
    await account.signIn({ points: 100 })
    await account.speed(20)
    await page.goto('/h5/#/pages/upstream/create')
    await page.getByRole('textbox', { name: '画面描述' }).fill('生成失败的猫')
    const failed = page.getByRole('listitem').getByText('生成失败', { exact: true })
    // The round is also the expected count: a second failed entry can only appear if the second
    // tap was sent without waiting for a question.
    for (const times of [1, 2]) {
      await tap(page, /^立即生成/)
      await expect(failed).toHaveCount(times)
    }
    expect(await account.points()).toBe(100)

    const extract = 'Generate.extractVideoText'
    await page.goto('/h5/#/pages/video-text/extractText')
    await onTop(page).getByRole('textbox').fill('https://v.douyin.com/无声/')
    for (const times of [1, 2]) {
      await tap(page, /^提取视频文案.*消耗/)
      // The message of the first round may still be on screen in the second, so the count of
      // requests is what proves another attempt.
      await expect.poll(() => account.requests(extract)).toHaveLength(times)
      await expect(page.getByText('未提取到文案')).toBeVisible()
    }

    const clean = 'Generate.removeWatermark'
    await page.goto('/h5/#/pages/video/removeWatermark')
    await onTop(page).getByRole('textbox').fill('https://v.douyin.com/直播/')
    for (const times of [1, 2]) {
      await tap(page, /^立即去除水印.*消耗/)
      await expect.poll(() => account.requests(clean)).toHaveLength(times)
      await expect(page.getByText('暂不支持该视频格式')).toBeVisible()
    }
  })
})

test('whoever has reloaded while a paid answer was on its way reads where it would be that it is lost', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'samples' })
  // The reload has to fall between the arrival of the request and its answer 1.5 seconds later.
  // Expecting exactly one request means that each method can be used once per test.
  async function reloadDuring(method: string) {
    await expect.poll(() => account.requests(method)).toHaveLength(1)
    await page.reload()
  }
  const isTold = () => expect(page.getByText('网络中断')).toBeVisible()
  await page.goto('/h5/#/pages/creator/index')
  await onTop(page).getByRole('textbox').first().fill('海边的猫')
  await account.order('Tenant.DeepseekChat', { delay: 1500 })
  await tap(page, '提示词优化')
  await tap(page, /^立即优化/)
  await reloadDuring('Tenant.DeepseekChat')
  // The notice appears where the answer would have been, so the panel has to be opened again
  // before it can be read.
  await tap(page, '提示词优化')
  await isTold()

  await openAnew(page, '/h5/#/pages/music/history')
  await account.order('Music.create', { delay: 1500 })
  await tap(page, '重新生成')
  await tap(page, '确认')
  await reloadDuring('Music.create')
  await isTold()
  await expect(page.getByRole('listitem')).toHaveCount(3)
})

test('the words of an order that was taken do not come back as if they had not been sent', async ({
  page,
  account,
  browser,
  baseURL,
}) => {
  await account.signIn({ points: 500 })
  for (const studio of ['kling', 'jimeng', 'happyhorse']) {
    const address = `/h5/#/pages/video/${studio}`
    await page.goto(address)
    await onTop(page).getByRole('textbox').first().fill('海边的猫')
    await tap(page, /^立即生成.*消耗/)
    await expect(page.getByText('提交成功')).toBeVisible()
    const again = await endApp(page, browser, baseURL)
    await again.goto(address)
    await expect(onTop(again).getByRole('textbox').first()).toHaveValue('')
    // The next studio goes on in the reopened app, so the storage is carried from round to round.
    page = again
  }
})
