/*
 * Follows a film from the ways into it, a share message, an upload, an idea, a template or an
 * address with a task, to its order and its workbench. The tests act on the forms as a user would
 * and then compare the requests received and the points left with what the page had promised. Much
 * of the care goes to what must survive: a form that is left for the shop, a closed page, a reload
 * or a failed plan.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFromAlbum, onTop, openAbove, openAnew, order, runAhead, tab, tap } from './steps'

const pressed = (page: Page, name: RegExp) => onTop(page).getByRole('button', { name })

test('a share message becomes an analysis, which is paid once and opens on its workbench', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  // Installed before the page opens, so that the page's timers are made on a clock that can be
  // moved on later.
  await page.clock.install()
  await page.goto('/h5/#/pages/video/hotcopy')
  await page.getByRole('checkbox', { name: '不再提示' }).check()
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).last().click()
  // Just the link may be taken from the message. It ends before the ，, although it contains a
  // Chinese character itself, and 3.14 must not pass for an address.
  await page.getByRole('textbox').fill('3.14 看看【橘猫】https://v.douyin.com/猫/，复制打开')
  // Both clicks fall on the same button, yet one order of 5 points may result, which leaves 95.
  await pressed(page, /^立即复刻.*消耗 5 积分/).dblclick()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
  await page.reload()
  await expect(page.getByText('正在拆解中…')).toBeVisible()
  await tap(page, '查看作品')
  // The app takes a moment to go there, and would leave any page that is opened meanwhile.
  await expect(page).toHaveURL(/works\/index$/)
  await openAnew(page, '/h5/#/pages/video/hotcopy')
  await expect(onTop(page).getByRole('textbox')).toHaveValue('')
  await page.goto('/h5/#/pages/works/index')

  await account.speed(100)
  await runAhead(page, expect(page.getByText('待制作')).toBeVisible())
  await page.getByRole('listitem').filter({ hasText: '待制作' }).getByRole('button').first().click()
  await expect(onTop(page).getByRole('textbox', { name: '画面描述' }).first()).toHaveValue(/小猫/)
  expect(await account.points()).toBe(95)
  // toMatchObject compares the length of arrays as well, so this also rules out a second order.
  expect((await account.requests('Generate.SubmitHotcopy')).map(({ body }) => body)).toMatchObject([
    { video_url: 'https://v.douyin.com/猫/' },
  ])
})

test('a clean video goes on to be copied, a refused one costs nothing, and the user begins anew', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/removeWatermark')
  await page.getByRole('textbox').fill('https://v.test/cat')
  await tap(page, /立即去除水印.*消耗/)
  // The cleaned video is handed on by the link to the result, not by the address that was typed
  // in.
  await tap(page, /爆款复刻/)
  const link = onTop(page).getByRole('textbox')
  await expect(link).toHaveValue(/^http.*clip-cat/)

  await link.fill('https://a.test/blocked.mp4')
  await tap(page, /^立即复刻/)
  await expect(page.getByText(/不符合平台规则/)).toBeVisible()
  // The refusal comes before the order, so nothing was sent that could have cost points.
  expect(await account.requests('Generate.SubmitHotcopy')).toHaveLength(0)

  // The link stays where nobody sees it.
  await page.getByText('上传视频', { exact: true }).click()
  await chooseFromAlbum(pressed(page, /选择视频/), 'stand-in/media/clip-sea.mp4')
  await expect(page.getByText('视频已就绪')).toBeVisible()
  await tap(page, /^立即复刻/)
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
  const [order] = await account.requests('Generate.SubmitHotcopy')
  // The upload has to be sent, and not the blocked link that still stands in the hidden field.
  expect(order!.body).toMatchObject({ video_url: expect.stringContaining('clip-sea') })
  await page.reload()
  // And nothing explains the page again.
  await expect(page.getByRole('dialog')).toHaveCount(1)
  await tap(page, '继续生成')
  await expect(pressed(page, /选择视频/)).toBeVisible()
  await expect(page.getByText('正在拆解中…')).toBeHidden()
})

test('a video that could not be taken apart is copied again by its link', async ({ page, account }) => {
  await account.signIn()
  await account.speed(100)
  const link = 'https://v.test/已删除'
  // The order is placed without the form, so the form has not seen this link. The workbench must
  // hand it over when the user asks to copy again.
  const task_id = await order(page, 'Generate.SubmitHotcopy', { video_url: link })
  await page.goto(`/h5/#/pages/video/hotcopyWorkspace?task_id=${task_id}`)
  await expect(page.getByText('视频不存在或已被删除')).toBeVisible()
  await tap(page, '重新复刻')
  await expect(onTop(page).getByRole('textbox')).toHaveValue(link)
})

test('an idea waits while its user looks for points, and becomes a storyboard', async ({ page, account }) => {
  // 9.5 points against a price of 10 leave a gap of 0.5, which the shop shows rounded up as 1.
  await account.signIn({ points: 9.5 })
  await page.goto('/h5/#/pages/video/allround')
  await tap(page, '快捷模板')
  await page.getByRole('button', { name: /^都市雨夜/ }).click()
  await page.getByText('1 分钟').click()
  await page.getByRole('textbox', { name: '人物' }).fill('长发，米白针织衫')
  await tap(page, /^生成分镜.*消耗 10 积分/)
  await tap(page, '立即充值')
  await tap(page, /充值/)
  await expect(onTop(page).getByText('还差 1 积分')).toBeVisible()
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await page.frameLocator('iframe[title="支付"]').getByRole('button', { name: '确认支付' }).click()
  await tap(page, '知道了')
  await expect(onTop(page)).toContainText('剩余积分')
  await tap(page, '返回')

  // At this pace the planning does not get beyond its start, so 0/12 can still be read at the end.
  // One minute at five seconds a shot makes the 12.
  await account.speed(0.01)
  const scene = page.getByRole('textbox', { name: '场景' })
  await scene.fill('违禁的河岸')
  await tap(page, /^生成分镜/)
  await expect(page.getByText('素材事实：该内容不符合平台规则')).toBeVisible()
  // The message speaks of the facts as a whole; the focus has to show which of the fields holds
  // the refused word.
  await expect(scene).toBeFocused()
  await scene.fill('')
  await tap(page, /^生成分镜/)
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
  await tap(page, '再写一条')
  // Just the idea is cleared for the next film. The person described for the last one stays, as a
  // series may need the same one.
  await expect(page.getByRole('textbox', { name: '创作需求' })).toHaveValue('')
  await expect(page.getByRole('textbox', { name: '人物' })).toHaveValue('长发，米白针织衫')
  // In this test the name order stands for the request and hides the imported helper.
  const [order] = await account.requests('Generate.CreateWorkDraft')
  expect(order!.body).toMatchObject({ duration: 60, facts: expect.stringContaining('米白针织衫') })

  await tap(page, '返回')
  await tab(page, '作品').click()
  await expect(page.getByText('排分镜中 0/12').first()).toBeVisible()
})

test('an idea outlives an app that its phone has ended', async ({ page, account, context }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/video/allround')
  await page.getByRole('textbox', { name: '创作需求' }).fill('小镇的一天')
  await page.evaluate(() => {
    // visibilityState cannot be assigned, so a property on the document itself covers it. Being
    // hidden is the last sign the app gets here, and the idea must be stored by then.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await page.close()
  // A new page of the same context shares its storage, in which the idea has to be found.
  const next = await context.newPage()
  await next.goto('/h5/#/pages/video/allround')
  await expect(next.getByRole('textbox', { name: '创作需求' })).toHaveValue('小镇的一天')
})

test('an idea that could not be planned is changed, with all that belongs to it', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await account.speed(100)
  await page.goto('/h5/#/pages/video/allround')
  const idea = page.getByRole('textbox', { name: '创作需求' })
  // The words 生成失败 in the idea make the planning fail.
  await idea.fill('小镇的一天，生成失败')
  await page.getByText('3 分钟').click()
  await page.getByRole('textbox', { name: '人物' }).fill('长发，米白针织衫')
  await tap(page, /^生成分镜/)
  await tap(page, '查看作品')
  await expect(page.getByText('排分镜失败')).toBeVisible()
  await page.getByRole('button', { name: /^小镇的一天/ }).click()
  await tap(page, '进入制作台')
  // The form is filled again from the failed work, with its length and facts and not just the
  // idea.
  await tap(page, '修改创作需求')

  await expect(idea).toHaveValue('小镇的一天，生成失败')
  await expect(page.getByRole('radio', { name: '3 分钟' })).toBeChecked()
  await expect(page.getByRole('textbox', { name: '人物' })).toHaveValue('长发，米白针织衫')
})

test('whatever the service offers can be ordered, but not before its fields are there', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  // The first request for the fields fails. Until 重新加载 has brought them, the page must not send an
  // order, since it cannot know what the service needs.
  await page.goto('/h5/#/pages/upstream/create?model=quick-sketch')
  await expect(page.getByText('服务繁忙，请稍后重试')).toBeVisible()
  await tap(page, /^立即生成/)
  await expect(page.getByText('参数还没有加载好，请稍候')).toBeVisible()
  await tap(page, '重新加载')
  await page.getByRole('textbox', { name: '画面描述' }).fill('海边的猫')
  // A tap on the chosen one changes nothing.
  await page.getByText('秒出草图').last().click()
  await tap(page, /^立即生成.*消耗 1 积分/)
  await expect(onTop(page).getByRole('listitem').filter({ hasText: '海边的猫' })).toContainText('已完成')

  await page.getByText('照片动起来').click()
  await expect(pressed(page, /添加图片/)).toBeVisible()
  await tap(page, /^立即生成/)
  await expect(page.getByText('请填写「照片」')).toBeVisible()
  await chooseFromAlbum(pressed(page, /添加图片/), 'stand-in/media/girl.webp')
  await page.getByText('10 秒').click()
  const dearer = { model_code: 'photo-motion', model_name: '照片动起来', points_cost: 4 }
  // Raises the price for one answer: 4 points a second make 40 for 10 seconds, while the button
  // still says 25. The page asks for the price again before it submits, and stops when it has
  // changed.
  await account.order('Upstream.GetModels', { answer: [{ ...dearer, billing_unit: 'per_second' }] })
  await tap(page, /^立即生成.*消耗 25 积分/)
  await expect(page.getByText('可选项已更新，请确认后再提交')).toBeVisible()
  // The service names the former price again by now, so this tap is stopped too, and the next one,
  // at 25, is carried out.
  await tap(page, /^立即生成.*消耗 40 积分/)
  await tap(page, /^立即生成.*消耗 25 积分/)
  await expect(onTop(page).getByRole('listitem').first()).toContainText('生成中')
  // The sketch took 1 point and the moving photo 25, so 74 of 100 are left. The two taps that were
  // stopped took nothing.
  expect(await account.points()).toBe(74)
  const [, order] = await account.requests('Upstream.Submit')
  expect(JSON.parse((order!.body as { params: string }).params)).toEqual({
    image: expect.stringMatching(/^http.*girl/),
    prompt: '',
    duration: 10,
    music: [],
  })
})

test('an address with a film leads to its workbench, and the way back to where its user came from', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'samples' })
  // Finds the task id of a film in the service's history. The code runs inside the page and uses
  // the token from its storage, so the app must be open before this is called.
  const filmOf = (model: string) =>
    page.evaluate(async (model) => {
      const token = JSON.parse(localStorage.getItem('KEY_BOT_TOKEN')!).data
      const reply = await fetch(`/?s=App.Video.History&project=${model}&token=${token}`)
      const { list } = (await reply.json()).data
      return list.find(({ model_code }: { model_code: string }) => model_code === model).task_id
    }, model)
  await page.goto('/h5/')
  const copied = await filmOf('hotcopy')
  await page.goto(`/h5/#/pages/video/hotcopy?task_id=${copied}`)
  await expect(page).toHaveURL(/hotcopyWorkspace/)
  await expect(onTop(page).getByRole('textbox', { name: '画面描述' }).first()).toHaveValue(/帆船/)
  await tap(page, '返回')
  // The address with the task would lead forward to the workbench again. The way back must
  // therefore end at the plain form, and a reload must stay there.
  await expect(pressed(page, /^立即复刻/)).toBeVisible()
  await page.reload()
  await expect(pressed(page, /^立即复刻/)).toBeVisible()

  await page.goto('/h5/')
  // Opened on top of the start page, so that closing the workbench has somewhere to return to.
  await openAbove(page, `/h5/#/pages/video/allround?task_id=${await filmOf('hotcopy_work')}`)
  await expect(page.getByText('成片已生成')).toBeVisible()
  await tap(page, '关闭')
  await expect(onTop(page).getByRole('navigation', { name: '主导航' })).toBeVisible()
})
