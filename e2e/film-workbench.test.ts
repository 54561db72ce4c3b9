/*
 * Drives the workbench on which a storyboard is edited and filmed, and checks that no words get
 * lost and no film is paid twice. The helper storyboard orders a plan straight from the service
 * and hands back its task, workbench turns that into an address, and scene and clip reach into one
 * shot. A second phone is mostly a browser context of its own with the same login, whereas another
 * page of the same context shares its storage. account.speed is raised to rush to a stage and
 * lowered to stay in it.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack, onTop, order, runAhead, signInByPhone, tab, tap } from './steps'

/**
 * The length decides the number of shots: 15 seconds give 3 and 30 give 6. In the sums below a
 * storyboard costs 10 points and a shot 30, so 500 points fall to 400 with a film of three shots.
 */
const storyboard = (page: Page, duration = 15) =>
  order(page, 'Generate.CreateWorkDraft', { idea: '一只橘猫的一天', title: '橘猫', duration })
const workbench = (task: string) => `/h5/#/pages/video/allroundWorkspace?task_id=${task}`

/**
 * Shots count from 1 here, as on the page, while nth counts from 0: place 2 looks into nth(1).
 */
const scene = (page: Page, place: number) =>
  onTop(page)
    .getByRole('listitem')
    .nth(place - 1)
    .getByRole('textbox', { name: '画面描述' })
/** The clip of a shot, by its picture. */
const clip = (page: Page, place: number) =>
  onTop(page)
    .getByRole('button', { name: `播放第 ${place} 镜` })
    .locator('img')
    .getAttribute('src')

test('what was changed in a copied film outlives a reload, an update and its failure', async ({
  page,
  account,
}) => {
  // The analysis costs 5 points and leaves 495. The first film fails and is refunded; the second
  // has four shots at 30 points, so 375 remain at the end.
  await account.signIn({ points: 500 })
  await account.speed(100)
  const task = await order(page, 'Generate.SubmitHotcopy', { video_url: 'https://v.test/cat' })
  await page.goto(`/h5/#/pages/video/hotcopyWorkspace?task_id=${task}`)
  // The words 拼接失败 in a scene make the joining of the film fail. They are taken out again before
  // the second order.
  await scene(page, 1).fill('橘猫在窗台上，拼接失败')
  await onTop(page).getByRole('textbox', { name: '口播文案' }).fill('')
  // Puts another version of the app's cache into storage, so that the reload behaves like the
  // first start after an update. The draft must not be cleared away with it.
  await page.evaluate(() =>
    localStorage.setItem('KEY_BOT_APP_CACHE_VERSION', '{"data":"4.0.0","expiresAt":null}'),
  )
  await page.reload()
  await expect(scene(page, 1)).toHaveValue('橘猫在窗台上，拼接失败')
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')

  await expect(page.getByText('成片拼接失败，积分已退回')).toBeVisible()
  await expect(onTop(page).getByRole('button', { name: /495/ })).toBeVisible()
  await expect(scene(page, 1)).toHaveValue('橘猫在窗台上，拼接失败')
  await scene(page, 1).fill('橘猫在窗台上')
  await tap(page, /^重新生成/)
  await expect(page.getByText('成片已生成 · 4 镜 · 20 秒')).toBeVisible()
  // The film opens as large as it can be, and leaves some of its page in reach.
  const { y, height } = (await onTop(page).locator('.film-bar .ui-shown').boundingBox())!
  const screen = page.viewportSize()!.height
  // The lower of two bounds applies. On a screen 844 high that is 55 percent, 464.2; on one of 568
  // it is the height less 301, which is 267. The second takes over below about 669.
  expect(height).toBeGreaterThan(Math.min(0.55 * screen, screen - 301))
  expect(y).toBeGreaterThan(150)
  await page.reload()
  await expect(scene(page, 1)).toHaveValue('橘猫在窗台上')
  const [, second] = await account.requests('Generate.CreateHotcopyShotFilm')
  expect(second!.body).toMatchObject({ script: '' })
  // The shots are sent as a string of JSON, so a piece of that text is looked for.
  expect(second!.body).toMatchObject({ shots: expect.stringContaining('"summary":"橘猫在窗台上"') })
  expect(await account.points()).toBe(375)
})

test('a storyboard that was left at once is saved, and two phones go on with it', async ({
  page,
  account,
  context,
  browser,
  baseURL,
}) => {
  await account.signIn({ points: 500 })
  // Carries the login to the other context, which has a storage of its own. What the other phone
  // shows of the first one's words must therefore have come through the service.
  const storageState = await context.storageState()
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  // The save takes 1.5 seconds and is still under way when the page is left. It has to arrive all
  // the same.
  await account.order('Generate.SaveWorkDraft', { delay: 1500 })
  await scene(page, 1).fill('海边')
  await tap(page, '返回')

  const other = await (await browser.newContext({ baseURL, storageState })).newPage()
  await other.goto(workbench(task))
  // Either text may be seen here, depending on whether the delayed save has been taken in yet.
  await expect(scene(other, 1)).toHaveValue(/一只橘猫|海边/)
  await expect
    .poll(async () => {
      // Each round loads the page anew, so that it reads what the service holds by then.
      await other.reload()
      return scene(other, 1).inputValue()
    })
    .toBe('海边')
  await scene(other, 1).fill('海边的橘猫')
  await tap(other, '返回')
  // One save came from each phone. The first phone opens the work again after the second save, as
  // it could otherwise still read the older text.
  await expect.poll(async () => (await account.requests('Generate.SaveWorkDraft')).length).toBe(2)
  await page.goto(workbench(task))
  await expect(scene(page, 1)).toHaveValue('海边的橘猫')
  await other.context().close()
})

test('two phones write into one storyboard while the network is dead, and each text stays or is asked about', async ({
  page,
  account,
  context,
  browser,
  baseURL,
}) => {
  await account.signIn({ points: 500 })
  const storageState = await context.storageState()
  const task = await storyboard(page)
  await account.speed(100)
  const other = await (await browser.newContext({ baseURL, storageState })).newPage()
  // Both phones must hold the same version before the network goes, so that each then writes
  // without knowing of the other.
  for (const phone of [page, other]) {
    await phone.goto(workbench(task))
    await expect(scene(phone, 3)).toBeVisible()
  }
  // Counts the saves that reached the service. An attempt made offline is not among them.
  const saves = async () => (await account.requests('Generate.SaveWorkDraft')).length

  await context.setOffline(true)
  await scene(page, 1).fill('海边')
  const lost = page.waitForEvent('requestfailed')
  await scene(other, 2).fill('山顶')
  await expect.poll(saves).toBe(1)
  // The offline save must have failed before the network returns, or it might simply go through
  // and test nothing.
  await lost
  await context.setOffline(false)
  // The phones changed different shots, so both texts are kept without a question: shot 1 from
  // this phone and shot 2 from the other.
  await expect(scene(page, 2)).toHaveValue('山顶')
  await expect.poll(saves).toBe(2)

  await context.setOffline(true)
  // Now both write into shot 1, and the two texts cannot be joined. The page has to ask, and
  // 保留本机修改 sends this phone's text as the fourth save, over the other one's.
  await scene(page, 1).fill('海边的橘猫')
  await other.reload()
  await scene(other, 1).fill('海边的白猫')
  await expect.poll(saves).toBe(3)
  await context.setOffline(false)
  await tap(page, '保留本机修改')
  await expect(scene(page, 1)).toHaveValue('海边的橘猫')
  await expect.poll(saves).toBe(4)
  await other.reload()
  await expect(scene(other, 1)).toHaveValue('海边的橘猫')
  // The choice concerned shot 1. The text of shot 2 must not be undone along with it.
  await expect(scene(other, 2)).toHaveValue('山顶')
  await other.context().close()
})

test('what another phone has written meanwhile is read before it is filmed', async ({
  page,
  account,
  context,
  browser,
  baseURL,
}) => {
  await account.signIn({ points: 500 })
  const storageState = await context.storageState()
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 1)).toHaveValue(/橘猫/)
  const other = await (await browser.newContext({ baseURL, storageState })).newPage()
  await other.goto(workbench(task))
  await scene(other, 1).fill('雪山下的橘猫')
  await expect.poll(async () => (await account.requests('Generate.SaveWorkDraft')).length).toBe(1)

  // The page still shows the old words when the film is ordered. It has to fetch the new ones,
  // show them and stop, so that the user sees what would be paid for.
  await tap(page, /^立即生成/)
  await expect(page.getByText('作品已更新，请确认后再提交')).toBeVisible()
  await expect(scene(page, 1)).toHaveValue('雪山下的橘猫')
  expect(await account.requests('Generate.SubmitWorkDraft')).toHaveLength(0)
  // Each goes on with a shot of its own.
  await scene(page, 2).fill('橘猫下山')
  await scene(other, 3).fill('橘猫回家')
  // The other phone's save arrives at an unknown moment. Each round reloads and waits one second
  // at most, so that toPass can try again and does not spend its time on one stale page.
  await expect(async () => {
    await page.reload()
    await expect(scene(page, 3)).toHaveValue('橘猫回家', { timeout: 1000 })
  }).toPass()
  await expect(scene(page, 2)).toHaveValue('橘猫下山')

  // The other one writes while this one's words are looked at.
  const checks = async () => (await account.requests('Content.CheckText')).length
  const before = await checks()
  // Holds the check of the words for three seconds, so that the other phone's change falls between
  // the look at the work and the order of the film.
  await account.order('Content.CheckText', { delay: 3000 })
  await tap(page, /^立即生成/)
  // The other phone writes after the check has gone out. Any earlier, the change might be noticed
  // before it, and the gap would go untested.
  await expect.poll(checks).toBe(before + 1)
  await scene(other, 3).fill('橘猫睡着了')
  await expect(page.getByText('作品已更新，请确认后再提交')).toBeVisible()
  await expect(scene(page, 3)).toHaveValue('橘猫睡着了')
  expect(await account.requests('Generate.SubmitWorkDraft')).toHaveLength(0)
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  expect(await account.points()).toBe(400)
  await other.context().close()
})

test('a film whose answer got lost, and then the network, is paid once', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  // The slower pace keeps the film unfinished, so that 取消生成 can still be found at the end.
  await account.speed(1)
  await page.route(/App\.Generate\.SubmitWorkDraft/, async (route) => {
    // route.fetch lets the order reach the service, and abort then hides the answer from the page.
    // The film exists and is paid for, but the page has not heard of it.
    await route.fetch()
    await context.setOffline(true)
    await route.abort()
  })
  await tap(page, /^立即生成/)
  await expect(page.getByText(/网络中断，正在确认|设备未连接网络/)).toBeVisible()
  // A second tap while the network is down must not turn into a second order. Once the network is
  // back, the page has to find the film that is already running.
  await tap(page, /^立即生成/)
  await context.setOffline(false)
  await expect(page.getByRole('button', { name: '取消生成' })).toBeVisible()
  expect(await account.requests('Generate.SubmitWorkDraft')).toHaveLength(1)
  expect(await account.points()).toBe(400)
})

test('whoever reloads while a film is ordered is asked before it is paid again', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  await account.speed(1)
  // The answer takes five seconds, and the reload comes as soon as the request is out. The new
  // page can know of the order just by what was stored before the answer.
  await account.order('Generate.SubmitWorkDraft', { delay: 5000 })
  const isSent = page.waitForRequest(/App\.Generate\.SubmitWorkDraft/)
  await tap(page, /^立即生成/)
  await isSent
  await page.reload()
  await tap(page, /^立即生成/)
  await expect(page.getByText('可能重复扣费')).toBeVisible()
  // Declining to pay again does not drop the matter. The page goes on to look for the first order,
  // finds its film and shows the balance of 400.
  await tap(page, '取消')
  await expect(page.getByText('没有收到上次提交的结果，正在确认')).toBeVisible()
  await expect(page.getByText('正在生成镜头')).toBeVisible()
  await expect(onTop(page).getByRole('button', { name: /400/ })).toBeVisible()
})

test('a film that two browser tabs order at once is paid once', async ({ page, account, context }) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  // Two pages of one context share their storage, as the tabs of one browser do.
  const tabs = [page, await context.newPage()]
  for (const tab of tabs) {
    await tab.goto(workbench(task))
    await expect(scene(tab, 3)).toBeVisible()
  }
  await account.speed(1)
  // With half a second on the way, the first order is still unanswered when the second tab is
  // tapped, so the tabs cannot rely on the answer to keep from paying twice.
  await account.order('Generate.SubmitWorkDraft', { delay: 500 })
  await Promise.all(tabs.map((tab) => tap(tab, /^立即生成/)))
  for (const tab of tabs) await expect(tab.getByText('正在生成镜头')).toBeVisible()
  expect(await account.points()).toBe(400)
})

test('a login that ends while its user writes leads to the next one, and not back there', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500, phone: '13900001234' })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  // The login ends with the answer to the automatic save, in the midst of writing.
  await account.order('Generate.SaveWorkDraft', { expire: true })
  await scene(page, 1).fill('海边')
  await expect(page).toHaveURL(/user\/login/)
  // The way back has to stay on the workbench and still show the words, although the service did
  // not take them. They must also outlast the reload and the sign-in that follow.
  await page.goBack()
  await expect(scene(page, 1)).toHaveValue('海边')
  await page.reload()
  await tap(page, '去登录')
  // This is the number of the first sign-in, so the words come back to the account that wrote
  // them.
  await signInByPhone(page, account, '13900001234')
  await expect(scene(page, 1)).toHaveValue('海边')
  // The text in the field could still be on this phone alone. A last save with status 200 shows
  // that the service has taken it too.
  await expect.poll(async () => (await account.requests('Generate.SaveWorkDraft')).at(-1)?.status).toBe(200)
})

test('the works learn on return what another phone has made of a storyboard', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto('/h5/#/pages/works/index')
  await expect(page.getByText('待制作')).toBeVisible()
  // Orders the film without the page that shows the list. That page was loaded before and has to
  // ask again when its tab is opened a second time.
  await order(await context.newPage(), 'Generate.SubmitWorkDraft', { task_id: task })
  await tab(page, '我的').click()
  await tab(page, '作品').click()
  await expect(page.getByRole('button', { name: '下载成片' })).toBeVisible()
})

test('a film that was deleted elsewhere is not waited for', async ({ page, account, context }) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  // At this pace the film cannot be ready before it is deleted, so the page is still waiting for
  // it at that moment.
  await account.speed(0.1)
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  await expect(page.getByText('正在生成镜头')).toBeVisible()
  // The history knows a work by its task id without the prefix: task_12 would be deleted as 12.
  await order(await context.newPage(), 'Video.DeleteHistory', { id: task.replace('task_', '') })
  await expect(page.getByText('任务不存在')).toBeVisible()
  await expect(page.getByRole('button', { name: '取消生成' })).toBeHidden()
})

test('what was written into a storyboard that is gone by now goes into a new one', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  await order(await context.newPage(), 'Video.DeleteHistory', { id: task.replace('task_', '') })
  // The work is gone, so the service can no longer keep these words. They are set aside by 带到新作品
  // and stay out of the newly planned storyboard until 换成它 puts them in.
  await scene(page, 1).fill('海边')
  await tap(page, /^立即生成/)
  await tap(page, '带到新作品')
  await tap(page, '去新建')
  await tap(page, /^生成分镜/)
  await tap(page, '查看作品')
  await page.getByRole('button', { name: '橘猫' }).click()
  await tap(page, '进入制作台')
  await tap(page, '换成它')
  await expect(scene(page, 1)).toHaveValue('海边')
})

test('after a cancelled film each clip goes with its shot, also to the next film', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page, 30)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  // Slow enough that the film can be cancelled after its first clip. The drop to 0.1 then keeps
  // the film from being finished in the meantime.
  await account.speed(2)
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  await expect(page.getByRole('button', { name: '播放第 1 镜' })).toBeVisible()
  await account.speed(0.1)
  // The film is cancelled, but the answer comes as html that the app cannot read. The page still
  // has to find out and tell what became of the order.
  await account.order('Generate.CancelWorkTask', { html: 'answer' })
  await tap(page, '取消生成')
  // The button on the page and the one in the question share a name, so the search is limited to
  // the dialog.
  await page.getByRole('dialog').getByRole('button', { name: '取消生成' }).click()
  await expect(page.getByText('已取消，未生成部分已退款')).toBeVisible()
  await expect(page.getByRole('button', { name: '立即生成' })).toBeVisible()
  // The address of the picture identifies the clip, so that it can be found again after its shot
  // has moved from place 1 to place 2.
  const first = await clip(page, 1)

  await onTop(page).getByRole('button', { name: '下移' }).first().click()
  expect(await clip(page, 2)).toBe(first)
  // The new order of the shots must have reached the service before the reload, which then shows
  // whether shot and clip stayed together.
  await expect.poll(async () => (await account.requests('Generate.SaveWorkDraft')).length).toBe(1)
  await page.reload()
  await expect.poll(() => clip(page, 2)).toBe(first)

  // It was paid for, and goes with its work. The next film has none of it either.
  await page.goto('/h5/#/pages/works/index')
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByText('删除记录').click()
  await expect(page.getByRole('dialog', { name: '确认删除' })).toContainText(
    /已生成的 \d 个镜头会一起删除，积分不会退回/,
  )
  await tap(page, '取消')
  await page.goto(workbench(task))
  await account.speed(100)
  await tap(page, /^立即生成/)
  // A new film makes the finished clips again and charges for them. Declining must leave the clips
  // in place, with the first order still the single one.
  await expect(page.getByRole('dialog')).toContainText(/已生成的 \d 个镜头会重新制作并计费，现有片段不再保留/)
  await tap(page, '取消')
  expect(await account.requests('Generate.SubmitWorkDraft')).toHaveLength(1)
  await expect(page.getByRole('button', { name: /^打包下载分镜/ })).toBeVisible()
  await tap(page, /^立即生成/)
  await tap(page, '重新制作')
  await expect(page.getByText('成片已生成 · 6 镜 · 30 秒')).toBeVisible()
  // It shows a cat, and stands second now.
  expect(await clip(page, 2)).toBe(first)
  await page.reload()
  await expect.poll(() => clip(page, 2)).toBe(first)
})

test('whoever cancels a film while it is joined hears that nothing comes back, and saves its shots', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  await account.speed(5)
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  // Asks the service itself with the token from the page's storage, because the test has to catch
  // a stage that passes quickly.
  const state = () =>
    page.evaluate(async (task) => {
      const token = JSON.parse(localStorage.getItem('KEY_BOT_TOKEN')!).data
      const reply = await fetch(`/?s=App.Generate.QueryHotcopyFilm&task_id=${task}&token=${token}`)
      return (await reply.json()).data.film_status
    }, task)
  // A look every 100 ms catches the joining at speed 5. The pace then drops to 0.01, so that this
  // stage lasts while the film is cancelled.
  await expect.poll(state, { intervals: [100] }).toBe('rendering')
  await account.speed(0.01)
  await expect(page.getByText('镜头已全部出片，取消不退积分')).toBeVisible()
  await tap(page, '取消生成')
  await expect(page.getByRole('dialog')).toContainText('取消不退积分')
  await page.getByRole('dialog').getByRole('button', { name: '取消生成' }).click()
  await expect(page.getByText('已取消，镜头已全部出片，没有退款')).toBeVisible()
  // The three shots were finished, so the 90 points for them stay spent, and 400 remain after the
  // storyboard and the film.
  expect(await account.points()).toBe(400)
  await tap(page, '打包下载分镜(3)')
  await expect(page.getByText(/保存完成|正在保存/).first()).toBeVisible()
})

test('whoever is short of points buys some, returns and films what was written', async ({
  page,
  account,
}) => {
  // The storyboard takes 10 of the 30 points. The 20 that are left do not pay for three shots at
  // 30.
  await account.signIn({ points: 30 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await scene(page, 1).fill('海边')
  await tap(page, /^立即生成/)
  await tap(page, '立即充值')
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await page.frameLocator('iframe[title="支付"]').getByRole('button', { name: '确认支付' }).click()
  await tap(page, '知道了')
  // The words have to last through the shop, the payment and the way back. The single order at the
  // end shows that the attempt without enough points sent none.
  await expect(scene(page, 1)).toHaveValue('海边')
  await tap(page, /^立即生成/)
  await expect(page.getByText('成片已生成 · 3 镜 · 15 秒')).toBeVisible()
  expect(await account.requests('Generate.SubmitWorkDraft')).toHaveLength(1)
})

test('a storyboard that never came is planned again, also after a refusal', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  // The page's clock can be moved by the test, so the minutes of waiting below pass at once.
  await page.clock.install()
  const task = await order(page, 'Generate.CreateWorkDraft', { idea: '橘猫，慢慢排', duration: 15 })
  await page.goto(workbench(task))
  const again = onTop(page).getByRole('button', { name: '重新排分镜' })
  await expect(page.getByText('AI 正在排分镜…')).toBeVisible()
  await expect(again).toHaveCount(0)
  // After 185 seconds without a plan the page offers to plan again, which it did not do at the
  // start.
  await page.clock.fastForward(185_000)
  // A refused order has begun nothing, so the offer must remain, also after a reload.
  await account.order('Generate.ReplanWorkDraft', { refuse: { code: 500, text: '排队已满' } })
  await again.click()
  await tap(page, '重新排')
  await expect(page.getByText('排队已满')).toBeVisible()
  await expect(again).toBeVisible()
  await page.reload()
  await expect(again).toBeVisible()

  // The page is gone before it hears what became of the next order.
  const isSent = page.waitForRequest(/App\.Generate\.ReplanWorkDraft/)
  // This answer is not let go in the test, so the reload falls into a time when the outcome is
  // unknown. The button is gone for that time. It returns after another 185 seconds, and the next
  // order is preceded by a warning that points may have been taken.
  await holdBack(page, /App\.Generate\.ReplanWorkDraft/)
  await again.click()
  await tap(page, '重新排')
  await isSent
  await page.reload()
  await expect(page.getByText('没有收到上次重排的结果，正在确认')).toBeVisible()
  await expect(again).toHaveCount(0)
  await page.clock.fastForward(185_000)
  await again.click()
  await tap(page, '重新排')
  await expect(page.getByText('上次提交没有收到结果，可能已扣除积分')).toBeVisible()
})

test('a shot that would be refused costs nothing, and a film that was refused gives its storyboard to the next', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 300 })
  // Thirty seconds give six shots, so there is a fifth one to refuse. The plan takes 10 of the 300
  // points, and the 290 left must be untouched after both refusals.
  const task = await storyboard(page, 30)
  await account.speed(100)
  await page.goto(workbench(task))
  await scene(page, 5).fill('违禁的猫')
  await tap(page, /^立即生成/)
  await expect(page.getByText('第 5 个镜头：该内容不符合平台规则，请修改提示词后重试')).toBeVisible()
  await expect(scene(page, 5)).toBeFocused()
  await scene(page, 5).fill('猫')
  // This heading opens and closes its section. It is closed again with the refused word inside, so
  // the page has to unfold it before the field can take the focus.
  await onTop(page).getByRole('heading', { name: '参考素材' }).click()
  const product = page.getByRole('textbox', { name: '产品' })
  await product.fill('违禁的杯子')
  await onTop(page).getByRole('heading', { name: '参考素材' }).click()
  await expect(product).toBeHidden()
  await tap(page, /^立即生成/)
  await expect(product).toBeFocused()
  await product.fill('')
  expect(await account.points()).toBe(290)

  // What passes the first look may still be refused once it is filmed.
  await account.order('Content.CheckText', { answer: { code: 200 }, times: 9 })
  await scene(page, 5).fill('违禁的小猫')
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  await expect(page.getByText('内容不符合平台规范')).toBeVisible()
  await page.goto('/h5/#/pages/works/index')
  // The refused film still shows its storyboard as it was ordered. From here the words travel with
  // 带到新作品, wait while a new work is planned, and replace its shots with 换成它.
  await tap(page, '查看分镜')
  await expect(scene(page, 5)).toHaveValue('违禁的小猫')
  await tap(page, '带到新作品')
  await tap(page, '去新建')
  await tap(page, /^生成分镜/)
  await tap(page, '查看作品')
  await page.getByRole('button', { name: '一只橘猫的一天' }).click()
  await tap(page, '进入制作台')
  await tap(page, '换成它')
  await expect(scene(page, 5)).toHaveValue('违禁的小猫')
})

test('what is written while another phone films the work is no part of it, and waits for the next', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await expect(scene(page, 3)).toBeVisible()
  // The order takes the storyboard as the service has it. What is typed afterwards comes too late
  // for this film, and the page has to set it aside.
  await order(await context.newPage(), 'Generate.SubmitWorkDraft', { task_id: task })
  await scene(page, 1).fill('海边的新句子')
  await expect(page.getByText('这里新写的分镜没有用上，已为你保留')).toBeVisible()
  await expect(scene(page, 1)).toHaveValue(/橘猫/)
  await expect(page.getByText('成片已生成 · 3 镜 · 15 秒')).toBeVisible()

  await page.goto(workbench(await storyboard(page)))
  await expect(page.getByText('「海边的新句子」有一份没有用上的分镜（3 镜）')).toBeVisible()
  // After the swap the same button stands for the storyboard that was replaced. Were the second
  // click taken as well, it would swap the two back at once.
  await page.getByRole('button', { name: '换成它' }).dblclick()
  await expect(scene(page, 1)).toHaveValue('海边的新句子')
  // The storyboard that was here waits in its place.
  await tap(page, '换成它')
  await expect(scene(page, 1)).toHaveValue(/橘猫/)
  // What was set aside is deleted after a question of its own, and the offer goes with it.
  await tap(page, '删除这份分镜')
  await tap(page, '确认')
  await expect(page.getByText('没有用上的分镜')).toBeHidden()
})

test('a copied film that another phone has ordered shows no words that are not in it', async ({
  page,
  account,
  context,
  browser,
  baseURL,
}) => {
  await account.signIn({ points: 900 })
  await account.speed(100)
  const storageState = await context.storageState()
  // Orders a fresh analysis of the same video, so that words set aside in one work can be taken
  // into another.
  const copy = () => order(page, 'Generate.SubmitHotcopy', { video_url: 'https://v.test/cat' })
  const task = await copy()
  const address = (task: string) => `/h5/#/pages/video/hotcopyWorkspace?task_id=${task}`
  const other = await (await browser.newContext({ baseURL, storageState })).newPage()
  await page.goto(address(task))
  await scene(page, 1).fill('海边的新句子')
  await other.goto(address(task))
  await scene(other, 2).fill('山顶的猫')
  // The film is ordered from the other phone, so it contains 山顶的猫 but not the sentence that the
  // first phone has just written.
  await tap(other, /^立即生成/)
  await expect(other.getByText('成片已生成 · 4 镜 · 20 秒')).toBeVisible()
  await expect(scene(other, 2)).toHaveValue('山顶的猫')

  // The film exists already, so this tap must not order a second one. The page shows the words
  // that were filmed and keeps its own for later, and the count of one order below confirms it.
  await tap(page, /^立即生成/)
  await expect(page.getByText('这里新写的分镜没有用上，已为你保留')).toBeVisible()
  await expect(scene(page, 1)).toHaveValue(/小猫趴在/)
  expect(await account.requests('Generate.CreateHotcopyShotFilm')).toHaveLength(1)
  await page.goto(address(await copy()))
  await tap(page, '换成它')
  await expect(scene(page, 1)).toHaveValue('海边的新句子')
  // What this phone films itself stays as it is, also when the answer gets lost.
  await account.order('Generate.CreateHotcopyShotFilm', { html: 'answer' })
  await tap(page, /^立即生成/)
  await expect(page.getByText('成片已生成 · 4 镜 · 20 秒')).toBeVisible()
  await page.reload()
  await expect(page.getByText('成片已生成 · 4 镜 · 20 秒')).toBeVisible()
  await expect(scene(page, 1)).toHaveValue('海边的新句子')
  await other.context().close()
})

// Runs the same steps for both kinds of film, which differ in how they begin and in their address.
// The helpers for scenes and shots work on either page.
for (const { film, begin, address } of [
  { film: 'a film of its own', begin: (page: Page) => storyboard(page), address: workbench },
  {
    film: 'a copied film',
    begin: (page: Page) => order(page, 'Generate.SubmitHotcopy', { video_url: 'https://v.test/cat' }),
    address: (task: string) => `/h5/#/pages/video/hotcopyWorkspace?task_id=${task}`,
  },
]) {
  test(`while a shot of ${film} fails, the others can be saved`, async ({ page, account }) => {
    await account.signIn({ points: 500 })
    await account.speed(100)
    await page.goto(address(await begin(page)))
    // The words 生成失败 make this one shot fail, while the others go on.
    await scene(page, 2).fill('猫，生成失败')
    await tap(page, /^立即生成/)
    await tap(page, '我知道了')
    await expect(onTop(page).getByRole('button', { name: /^重试第 2 镜/ })).toBeVisible()
    const shots = await onTop(page).getByRole('listitem').count()
    // One shot is missing from the package: of three shots 2 can be saved, of four shots 3.
    // Counting the rows keeps the test free of a fixed number.
    await tap(page, `打包下载分镜(${shots - 1})`)
    await expect(page.getByText(/保存完成|正在保存/).first()).toBeVisible()
  })
}

test('a shot goes only after a question, and rewritten words come back', async ({ page, account }) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.goto(workbench(task))
  await scene(page, 2).fill('我的句子')
  // Opens the menu of shot 2 and taps one of its entries.
  const choose = async (action: string) => {
    await tap(page, '第 2 镜：更多')
    await tap(page, action)
  }
  // Without any facts there is nothing to rewrite by, so the page has to lead to the field for
  // them first.
  await choose('按素材重写')
  await expect(page.getByText('请先填写素材事实')).toBeVisible()
  const product = page.getByRole('textbox', { name: '产品' })
  await expect(product).toBeFocused()
  await product.fill('胡桃木水杯')
  await choose('按素材重写')
  await expect(scene(page, 2)).toHaveValue('我的句子，胡桃木水杯')
  // The added 。 is a change of the user's own after the rewriting. That is why the restoring below
  // must ask before it throws it away.
  await scene(page, 2).fill('我的句子，胡桃木水杯。')
  // The original words must be in storage, since they are called back after this reload.
  await page.reload()
  // What was typed since goes only after a question.
  await tap(page, '恢复原文')
  await page.getByRole('dialog').getByRole('button', { name: '恢复原文' }).click()
  await expect(scene(page, 2)).toHaveValue('我的句子')
  await expect(page.getByRole('button', { name: '恢复原文' })).toBeHidden()

  await choose('删除')
  await page.getByRole('dialog', { name: '删除镜头' }).getByRole('button', { name: '取消' }).click()
  await expect(scene(page, 2)).toHaveValue('我的句子')
  await choose('删除')
  await page.getByRole('dialog', { name: '删除镜头' }).getByRole('button', { name: '删除' }).click()
  // Two of the three shots remain, and the former third moves up to place 2, which the next line
  // looks at.
  await expect(onTop(page).getByRole('listitem')).toHaveCount(2)
  await expect(scene(page, 2)).not.toHaveValue('我的句子')
})

test('a storyboard that takes long is not offered a second time while it goes on', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.clock.install()
  const task = await order(page, 'Generate.CreateWorkDraft', { idea: '橘猫，慢慢排', duration: 30 })
  await page.goto(workbench(task))
  const again = onTop(page).getByRole('button', { name: '重新排分镜' })
  await expect(page.getByText('0 / 6 镜')).toBeVisible()
  // 170 seconds are still too few for the offer to plan again. The first shots arrive after that,
  // which starts the wait anew.
  await page.clock.fastForward(170_000)
  await account.speed(50)
  await runAhead(page, expect(page.getByText(/[1-5] \/ 6 镜/)).toBeVisible())
  await account.speed(0.01)
  // At least 230 seconds have passed since the order, yet the offer stays away, because the wait
  // counts from the last progress. A further 185 without any progress bring it.
  await page.clock.fastForward(60_000)
  await expect(page.getByText(/[1-5] \/ 6 镜/)).toBeVisible()
  await expect(again).toHaveCount(0)
  await page.clock.fastForward(185_000)
  await expect(again).toBeVisible()
})

test('a film is made again at its price, with all that belongs to its idea; a copied one from its video', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  await account.speed(1000)
  const task = await order(page, 'Generate.CreateWorkDraft', {
    idea: '小镇的一天',
    title: '小镇',
    duration: 15,
    image_roles: JSON.stringify({ role: ['/uploads/sample/girl.webp'] }),
    facts: JSON.stringify({ role: '长发，米白针织衫' }),
  })
  await order(page, 'Generate.SubmitWorkDraft', { task_id: task })
  // Waits until the given number of films can be downloaded and then takes the first row, the
  // latest work. Without that wait the menu might belong to a work that is still being made.
  async function makeAgain(films: number) {
    await page.goto('/h5/#/pages/works/index')
    await expect(page.getByRole('button', { name: '下载成片' })).toHaveCount(films)
    await page.getByRole('button', { name: '更多操作' }).first().click()
    await page.getByText('制作同款').click()
  }
  await makeAgain(1)
  await expect(onTop(page).getByRole('textbox', { name: '创作需求' })).toHaveValue('小镇的一天')
  await expect(onTop(page).getByRole('radio', { name: '15 秒' })).toBeChecked()
  await expect(onTop(page).getByRole('textbox', { name: '人物' })).toHaveValue('长发，米白针织衫')
  await expect(onTop(page).locator('.uploads img')).toHaveCount(1)

  const copied = await order(page, 'Generate.SubmitHotcopy', { video_url: 'https://v.test/cat' })
  const shots = JSON.stringify([{ shot_no: 1, seconds: 5, summary: '猫' }])
  // One shot is enough here. The film refers to the analysis it came from, and the link of that
  // analysis is what must return to the form.
  await order(page, 'Generate.CreateHotcopyShotFilm', { source_task_id: copied, shots })
  await makeAgain(2)
  await expect(onTop(page).getByRole('textbox')).toHaveValue('https://v.test/cat')
  await expect(page.getByRole('dialog', { name: '爆款复刻' })).toHaveCount(0)
})

test('a film that is looked at says so everywhere, and can then be played', async ({ page, account }) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  await page.clock.install()
  await page.goto(workbench(task))
  // The word 复核 in a scene sends the finished film to be looked at by a person.
  await scene(page, 1).fill('橘猫，复核')
  // Its check takes five seconds: the page has them to show it.
  await account.speed(3)
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  await runAhead(page, expect(page.getByText('成片正在人工复核中')).toBeVisible())
  // Nearly stops the service, so that the list of works still meets the film under review. The
  // speed of 100 below lets the review end.
  await account.speed(0.01)
  await page.goto('/h5/#/pages/works/index')
  await expect(page.getByText('人工复核中')).toBeVisible()
  await account.speed(100)
  await runAhead(page, expect(page.getByRole('button', { name: '下载成片' })).toBeVisible())
})

test('a film that is only said to be withheld is asked about again, and can be taken along', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(1000)
  await order(page, 'Generate.SubmitWorkDraft', { task_id: task })
  const films = /App\.(Generate\.QueryHotcopy|Video\.History)/
  await page.route(films, async (route) => {
    const response = await route.fetch()
    const json = await response.json()
    // The history answers with a list and the query with a single film. Both are treated alike,
    // and each film in the answer is marked as withheld, although the service has finished it.
    for (const film of json.data.list ?? [json.data]) film.blocked = true
    await route.fulfill({ response, json })
  })
  await page.goto('/h5/#/pages/works/index')
  await expect(page.getByText('人工复核中')).toBeVisible()
  await page.getByRole('button', { name: '更多操作' }).click()
  await expect(page.getByText('制作同款')).toBeVisible()
  // A withheld film can be made again but not published, so the menu has the one entry and lacks
  // the other.
  await expect(page.getByText('一键上传至平台')).toHaveCount(0)
  await tap(page, '取消')
  await page.goto(workbench(task))
  await expect(page.getByText('成片正在人工复核中')).toBeVisible()
  // On a small phone, its two buttons cover no word.
  await page.setViewportSize({ width: 320, height: 568 })
  const hint = page.getByText('复核通过后会自动恢复播放').locator('..')
  // A difference of 0 means that the words fit into their line on a screen 320 wide; anything more
  // would run past its edge.
  expect(await hint.evaluate((line) => line.scrollWidth - line.clientWidth)).toBe(0)
  await tap(page, '带到新作品')
  await tap(page, '去新建')
  await expect(onTop(page).getByRole('textbox', { name: '创作需求' })).toHaveValue('一只橘猫的一天')
  // The service's own answers get through from here on. On its return the workbench has to ask
  // again and not keep the state that it showed before.
  await page.unroute(films)
  await tap(page, '返回')
  await expect(page.getByText('成片已生成 · 3 镜 · 15 秒')).toBeVisible()
})

test('while nobody can look at its words, a film is made all the same', async ({ page, account }) => {
  await account.signIn({ points: 500 })
  const task = await storyboard(page)
  await account.speed(100)
  // The check itself reports an error, which is no refusal of the words. The film goes ahead, and
  // the balance of 400 shows that it was ordered and paid.
  await account.order('Content.CheckText', { answer: { code: 2001, msg: '审核服务暂不可用' }, times: 9 })
  await page.goto(workbench(task))
  await tap(page, /^立即生成/)
  await tap(page, '我知道了')
  expect(await account.points()).toBe(400)
})

test('a copied film with a refused word is not ordered', async ({ page, account }) => {
  await account.signIn({ points: 500 })
  await account.speed(100)
  const task = await order(page, 'Generate.SubmitHotcopy', { video_url: 'https://v.test/cat' })
  await page.goto(`/h5/#/pages/video/hotcopyWorkspace?task_id=${task}`)
  // Three obstacles follow each other: a refused word in a shot, one in the narration, and a
  // prompt that is not filled in. Each tap must name the one it meets and put the focus on its
  // field.
  await scene(page, 3).fill('违禁的猫')
  await tap(page, /^立即生成/)
  await expect(page.getByText('第 3 个镜头：该内容不符合平台规则，请修改提示词后重试')).toBeVisible()
  await expect(scene(page, 3)).toBeFocused()
  await scene(page, 3).fill('猫')
  await onTop(page).getByRole('textbox', { name: '口播文案' }).fill('违禁')
  await tap(page, /^立即生成/)
  await expect(page.getByText('口播文案：该内容不符合平台规则，请修改提示词后重试')).toBeVisible()
  await expect(page.getByRole('textbox', { name: '口播文案' })).toBeFocused()
  await onTop(page).getByRole('textbox', { name: '口播文案' }).fill('')
  const prompt = onTop(page).getByRole('textbox', { name: '生成提示词' })
  await prompt.fill('')
  await tap(page, /^立即生成/)
  await expect(page.getByText('请填写生成提示词')).toBeVisible()
  await expect(prompt).toBeFocused()
  // Each of the three taps has to stop before the order, so the service must have received none.
  expect(await account.requests('Generate.CreateHotcopyShotFilm')).toHaveLength(0)
})
