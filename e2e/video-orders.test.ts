/*
 * Follows a video from the story form to the finished episode, watching what is paid and what is
 * sent. Each test signs in with the points, counts, works or actors it needs, drives the pages,
 * and checks the outcome on screen, in the balance or in the recorded requests. An order takes two
 * steps, the main button and then a sheet that asks for points or counts, and the request belongs
 * to the second. Around lost, late or unreadable answers the tests look at two things: that typed
 * text stays, and that nothing is ordered again unless the user asks for it.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, openAbove, runAhead, tap } from './steps'

/**
 * The pattern fits the story field of both the creator page and the video page, whose labels share
 * this beginning.
 */
const story = (page: Page) => onTop(page).getByRole('textbox', { name: /^描述你的/ })

test('a story with a picture of the earlier material is ordered after a recharge, with nothing typed twice', async ({
  page,
  account,
}) => {
  const picture = { id: 1, file_url: '/uploads/sample/lake.webp', file_type: 'image', file_name: '湖' }
  // Neither 5 points nor 0 counts pays for a job, so both ways of paying lead to a hint first and
  // the order has to wait for the recharge.
  await account.signIn({ points: 5, productions: 0, level: 2, assets: [picture] })
  await page.goto('/h5/#/pages/creator/index')
  await page.getByText('短剧模式').click()
  await page.getByRole('textbox', { name: '标题' }).fill('铃铛上的地址')
  await story(page).fill('黄昏的湖边，小满捡到一只橘猫')
  await tap(page, '历史素材')
  await tap(page, '湖')
  await tap(page, '立即使用')
  await expect(story(page)).toHaveValue('黄昏的湖边，小满捡到一只橘猫')

  await tap(page, /^立即生成/)
  await tap(page, /消耗次数/)
  await expect(page.getByText('当前创作次数不足')).toBeVisible()
  await tap(page, '我再看看')
  await tap(page, /^立即生成/)
  await tap(page, /消耗算力/)
  await tap(page, '立即前往')
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  // The payment page runs in an iframe, which ordinary page locators do not look into.
  await page.frameLocator('iframe[title="支付"]').getByRole('button', { name: '确认支付' }).click()
  await tap(page, '知道了')
  await expect(story(page)).toHaveValue('黄昏的湖边，小满捡到一只橘猫')
  await tap(page, /^立即生成/)
  await tap(page, /消耗算力/)
  await expect(page).toHaveURL(/pages\/works\/index/)
  await expect(onTop(page).getByRole('button', { name: '铃铛上的地址' })).toBeVisible()
  // Splitting off the first request shows that the failed attempts before the recharge sent no
  // order of their own.
  const [order, ...others] = await account.requests('Generate/generateSora')
  expect(others).toHaveLength(0)
  expect(order!.body).toMatchObject({ product_name: '铃铛上的地址', image: [expect.any(String)], usage: 1 })
})

test('nobody pays more creation counts than they have read unasked, and a service that is busy once stops nobody', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 5, productions: 9 })
  await page.goto('/h5/#/pages/creator/index')
  await story(page).fill('黄昏的湖边，小满捡到一只橘猫')
  await tap(page, /^立即生成/)
  const sheet = page.getByRole('dialog', { name: '选择生成方式' })
  await expect(sheet).toContainText('所需消耗1次')
  // The price rises from 1 to 5 after the sheet has shown 1, so the app has to ask again with the
  // new number before it orders.
  await account.tenant({ model_billing_pix_productions: 5 })
  await tap(page, /消耗次数/)
  const question = page.getByRole('dialog', { name: '确认创作次数' })
  await expect(question).toContainText('本次需要消耗 5 次创作次数')
  await tap(page, '取消')

  // The price lookup fails twice: the sheet shows the last known 5, and the question admits that
  // the price cannot be checked now.
  await account.order('Tenant.GetPublicInfo', { refuse: { code: 500, text: '系统繁忙' }, times: 2 })
  await tap(page, /^立即生成/)
  await expect(sheet).toContainText('所需消耗5次')
  await tap(page, /消耗次数/)
  await expect(question).toContainText('暂时查不到本次价格')
  await tap(page, '确定提交')
  await expect(page).toHaveURL(/pages\/works\/index/)
  // 9 - 5 = 4: the confirmed order is paid and the cancelled one is not.
  expect(await account.productions()).toBe(4)
})

test('an episode that is being made is followed until it can be seen', async ({ page, account }) => {
  await account.signIn({ works: 'series' })
  // The fake clock has to be in place before the page loads, so that the timers of the page run on
  // it and can be moved ahead.
  await page.clock.install()
  const [episode] = await account.works()
  await page.goto(`/h5/#/pages/works/shot?id=${episode}`)
  const state = page.getByRole('main').getByText('生成中').first()
  await expect(state).toBeVisible()
  // One lost lookup must not stop the page from following the episode.
  await account.order('Video.History', { drop: true })
  await account.speed(50)
  await runAhead(page, expect(page.locator('video')).toBeVisible())
  await expect(page.getByRole('button', { name: '查询结果' })).toBeHidden()
  await expect(page.getByRole('button', { name: '00:05 第6集' })).toBeVisible()

  // Nobody asks about what is done.
  const asked = (await account.requests('Video.Query')).length
  // Half a minute of page time passes at once; an unchanged number of queries shows that the
  // polling has ended.
  await page.clock.runFor(30_000)
  expect(await account.requests('Video.Query')).toHaveLength(asked)
})

test('an episode whose deletion is not answered is gone all the same', async ({ page, account }) => {
  await account.signIn({ works: 'series' })
  const episode = (await account.works()).at(-1)
  await page.goto('/h5/#/pages/works/index')
  // Opened above the list of works, so that the deleted episode has a page to return to.
  await openAbove(page, `/h5/#/pages/works/shot?id=${episode}`)
  // The deletion is answered with HTML, and the page still has to report success and leave.
  await account.order('Video.DeleteHistory', { html: 'answer' })
  await tap(page, '删除')
  await tap(page, '确认')
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(page).toHaveURL(/works\/index/)
})

test('a series gets more definition, though one episode is refused, and a next episode with its actor', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'series', actors: 'samples' })
  await account.speed(1000)
  await page.goto('/h5/')
  // Runs inside the page, where the stored token and the relative address of the service are
  // available; that is why the app is loaded first.
  const id = await page.evaluate(async () => {
    const token = JSON.parse(localStorage.getItem('KEY_BOT_TOKEN')!).data
    const works = await fetch(`/?s=App.Video.History&token=${token}&page=1`)
    return (await works.json()).data.list.at(-1).id
  })
  await page.goto(`/h5/#/pages/works/shot?id=${id}`)
  await tap(page, '编辑')
  await expect(page.getByRole('button', { name: /第4集$/ })).toBeDisabled()
  for (const episode of [3, 5, 6]) await tap(page, new RegExp(`第${episode}集$`))
  // One of the three orders is refused, hence 2 submitted and 1 failed. The selection stays at 3
  // for the retry.
  await account.order('Video.Create', { refuse: { code: 500, text: '排队已满' } })
  await tap(page, '一键高清(3)')
  await tap(page, '确定提交')
  await expect(page.getByText('2 集已提交，1 集未成功：排队已满')).toBeVisible()
  await tap(page, '一键高清(3)')
  await tap(page, '确定提交')
  await expect(page.getByText('高清任务创建成功')).toBeVisible()
  // Both rounds together cost 15 for the three episodes: 100 - 15 = 85.
  expect(await account.points()).toBe(85)

  await tap(page, '取消')
  await tap(page, '新增续集')
  const sequel = page.getByRole('textbox', { name: '续集提示词' })
  // Typed key by key, as a user would, so that the @ at the end opens the choice of actors.
  await sequel.pressSequentially('小猫遇到@')
  await page.getByRole('dialog', { name: '选择角色' }).locator('.ui-choice').first().click()
  await expect(sequel).toHaveValue(/^小猫遇到@.+/)
  await tap(page, /^立即创作/)
  // The order is carried out but its answer is unreadable, so the app calls the result unknown.
  // Episode 7 appears all the same, and a further order needs the explicit 再次提交.
  await account.order('Video.Create', { html: 'answer' })
  await tap(page, /消耗算力/)
  await page.getByRole('dialog', { name: '提交结果未知' }).getByRole('button', { name: '关闭' }).click()
  await expect(page.getByText('第7集')).toBeAttached()
  await tap(page, /^立即创作/)
  await tap(page, /消耗算力/)
  await tap(page, '再次提交')
  // 85 - 61 = 24, which is two orders at 12: the one with the unknown result and the one the user
  // repeated.
  await expect.poll(account.points).toBe(61)
  // The last request is the sequel; earlier ones under the same method raised the definition.
  const order = (await account.requests('Video.Create')).at(-1)
  expect(order!.body).toMatchObject({ type: 3, roleIds: [expect.any(String)], shot_id: expect.any(Number) })
})

test('the next episode that was written while its page was left stands in the form at the next visit', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'series' })
  await account.speed(1000)
  const id = (await account.works()).at(-1)
  await page.goto('/h5/#/pages/toolbox/index')
  await openAbove(page, `/h5/#/pages/works/shot?id=${id}`)
  await tap(page, '新增续集')
  const sequel = page.getByRole('textbox', { name: '续集提示词' })
  await sequel.fill('小猫遇到狗')
  // The delay leaves time to go back while the text is still being written.
  await account.order('Video.Create', { delay: 2000, answer: { prompt: '小猫遇到一只狗，一起去海边' } })
  await tap(page, /^AI续写/)
  await expect(page.getByText('请求中')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('完成后会保留在这里')).toBeVisible()
  await page.goto('/h5/#/pages/toolbox/index')
  // Together with the steps before it, this outlasts the delay of 2000 ms. The addresses differ
  // only after the #, so the app is not reloaded and its script can receive the answer.
  await page.waitForTimeout(2000)
  await page.goto(`/h5/#/pages/works/shot?id=${id}`)
  await tap(page, '新增续集')
  await expect(sequel).toHaveValue('小猫遇到一只狗，一起去海边')
  await tap(page, /^AI续写/)
  // The anchored pattern shows that a further continuation is added behind the kept text and does
  // not replace it.
  await expect(sequel).toHaveValue(/^小猫遇到一只狗，一起去海边。镜头一转/)
})

test('a story that is made again brings its actors', async ({ page, account }) => {
  await account.signIn({ points: 100, actors: 'samples' })
  // The story travels as JSON inside the address, so quotes, the @ and the Chinese text have to be
  // encoded.
  const data = encodeURIComponent(JSON.stringify({ prompt: '@小满 在湖边遇见一只猫' }))
  await page.goto(`/h5/#/pages/video/create?data=${data}`)
  // The name must be recognised as an actor again, since the order carries ids and not just the
  // text.
  await expect(onTop(page).locator('mark', { hasText: '@小满' })).toBeAttached()
  await tap(page, /^立即生成/)
  await tap(page, /消耗算力/)
  await expect.poll(async () => (await account.requests('Video.Create')).length).toBe(1)
  const [order] = await account.requests('Video.Create')
  expect(order!.body).toMatchObject({ roleIds: [expect.any(String)] })
})

test('a double tap on the main button asks how to pay, and does not give the answer', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, productions: 5 })
  await page.goto('/h5/#/pages/creator/index')
  await story(page).fill('湖边的猫')
  // The position is measured once, before the first touch. The second touch lands on the same
  // spot, whatever covers it by then, such as the sheet that has just opened.
  const { x, y, height } = (await page.getByRole('button', { name: /^立即生成/ }).boundingBox())!
  const touch = () => page.touchscreen.tap(x + 50, y + height / 2)
  await touch()
  await page.waitForTimeout(120)
  await touch()
  // Gives an order set off by the second touch time to be sent before its absence is checked.
  await page.waitForTimeout(500)
  await expect(page.getByRole('dialog', { name: '选择生成方式' })).toBeVisible()
  expect(await account.requests('Generate/generateSora')).toHaveLength(0)
})

test('a reload before the works have opened says that the order was taken', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/creator/index')
  await story(page).fill('湖边的猫')
  // Checks the page on every frame and reloads as soon as the success text appears, before the
  // works can open. It has to be started before the order, and its name lets it schedule itself
  // again.
  await page.evaluate(function reloadOnceTaken() {
    if (document.body.innerText.includes('任务创建成功')) location.reload()
    else requestAnimationFrame(reloadOnceTaken)
  })
  await tap(page, /^立即生成/)
  await tap(page, /消耗算力/)
  await expect(page.getByText('提交成功')).toBeVisible()
  await tap(page, '继续生成')
  // The order was taken, so the form must not offer the same story a second time.
  await expect(story(page)).toHaveValue('')
  expect(await account.requests('Generate/generateSora')).toHaveLength(1)
})

test('nobody is asked to pay while the prices are unknown', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await account.order('Tenant.GetPublicInfo', { html: true, times: 3 })
  await page.goto('/h5/#/pages/creator/index')
  await story(page).fill('湖边的猫')
  const order = page.getByRole('button', { name: /^立即生成/ })
  // A string is compared with the whole text, so the button may not carry a price yet.
  await expect(order).toHaveText('立即生成')
  // The click is repeated until the prices have arrived; the inner limit of one second keeps a
  // failed attempt short.
  await expect(async () => {
    await order.click()
    await expect(page.getByRole('button', { name: /消耗算力/ })).toContainText('所需消耗12点', {
      timeout: 1000,
    })
  }).toPass()
  await tap(page, /消耗算力/)
  await expect.poll(account.points).toBe(88)
})

test('a model that was withdrawn while the page was open gives way, and the story stays', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/create')
  await story(page).fill('湖边的猫')
  await page.getByText('轻快短片').click()
  // The one model that remains. It is served for up to nine lookups, so the withdrawn model does
  // not return during the test.
  const left = { id: 11, status: 1, alias: '灵动 2.0', deduct_point: 12, deduct_times: 1 }
  await account.order('Video.GetModels', { answer: [left], times: 9 })
  await tap(page, /^立即生成/)
  // The first press reports the change and orders nothing; the user has to press again with the
  // new model in view. 100 - 12 = 88 is then a single order.
  await expect(page.getByText('可选项已更新，请确认后再提交')).toBeVisible()
  await expect(page.getByText('轻快短片')).toHaveCount(0)
  await expect(page.getByRole('radio', { name: '灵动 2.0' })).toBeChecked()
  await expect(story(page)).toHaveValue('湖边的猫')
  await tap(page, /^立即生成/)
  await tap(page, /消耗算力/)
  await expect.poll(account.points).toBe(88)
})
