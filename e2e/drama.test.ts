/*
 * Plays the making of a short drama from idea to film, with what can come between: reloads, lost
 * answers, a second tab or phone, a login that ends. `resume` opens the half-made drama, and the
 * steps lead on through portraits, clips and subtitles to the works page. `account.order` settles
 * beforehand how the service answers a method, `account.speed` how fast it works, and
 * `account.requests` what has reached it. Tabs of one context share their storage, while a second
 * phone starts with a copy of it. Most tests end with the points, as the balance shows whether
 * something was paid twice.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { fetchCode, onTop, openAnew, signInByPhone, tap, untilOn } from './steps'

const studio = '/h5/#/pages/drama/drama/index'
const works = '/h5/#/pages/works/index'
/** Opens the half-made drama of the account. */
async function resume(page: Page) {
  // Needs an account with an unfinished drama, for the button belongs to the question about it.
  await page.goto(studio)
  await tap(page, '继续生成')
}
const idea = (page: Page) => onTop(page).getByRole('textbox').first()
/** The description of a shot. */
const words = (page: Page, place: number) =>
  onTop(page)
    .getByRole('textbox', { name: '画面描述' })
    .nth(place - 1)
/**
 * A clip has a play button once it is there, so counting these buttons counts finished clips.
 */
const clips = (page: Page) => onTop(page).getByRole('button', { name: /^播放分镜/ })

test('an idea becomes a film, though the app is reloaded at each step and updated once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000 })
  await account.speed(10)
  await page.goto(studio)
  await idea(page).fill('外卖小哥在雨夜救了一只会说话的猫')
  // The idea is not typed again after this, so the next tap works with what the reload has kept.
  await page.reload()
  await tap(page, /^开始生成剧本/)
  // Once the request has arrived the page may go. The script must be found again by asking, and
  // not be ordered a second time, which the count at the end confirms.
  await expect.poll(async () => (await account.requests('AiDrama.generateScript')).length).toBe(1)
  await page.reload()
  await tap(page, '下一步：角色工坊')

  await tap(page, /^一键生成全部资产/)
  // A picture takes 10 points, so a balance below 980 means that at least three of the eight were
  // paid when the page is reloaded.
  await expect.poll(() => account.points()).toBeLessThan(980)
  // Stores another app version than the running one, so that the reload goes through an update.
  // The drama must outlive what that clears away.
  await page.evaluate(() =>
    localStorage.setItem('KEY_BOT_APP_CACHE_VERSION', '{"data":"4.0.0","expiresAt":null}'),
  )
  await page.reload()
  await tap(page, '继续生成')
  // The second tap may order just what is still missing. Eight pictures at 10 points leave 920
  // below; one paid twice would leave 910.
  await tap(page, /^一键生成全部资产/)
  // They are ordered one after the other.
  const pictures = onTop(page).getByRole('button', { name: /^查看.*的图片$/ })
  for (let place = 0; place < 8; place++) await expect(pictures.nth(place)).toBeVisible()
  await tap(page, '下一步：分镜设计')
  expect(await account.points()).toBe(920)

  // Slow enough for the reload to come between the first clip and the last.
  await account.speed(3)
  await tap(page, /^生成全部分镜/)
  await expect(clips(page).first()).toBeVisible()
  await page.reload()
  await expect(clips(page).first()).toBeVisible()
  await account.speed(100)
  await tap(page, '下一步：字幕设置')
  // The order of the film is lost on its way, and the same button must work again afterwards.
  await account.order('AiDrama.ComposeVideo', { drop: true })
  await tap(page, '提交到作品页')
  await expect(page.getByText('成片没有提交')).toBeVisible()
  await tap(page, '提交到作品页')
  await expect(page).toHaveURL(/works/)
  await onTop(page).getByText('外卖小哥在雨夜救了一只会说话的猫').first().click()
  // A file that the browser cannot play leaves an error on the element.
  await expect(page.locator('video').first()).toHaveJSProperty('error', null)

  expect(await account.requests('AiDrama.generateScript')).toHaveLength(1)
  expect(await account.requests('AiDrama.startShotsGeneration')).toHaveLength(1)
  expect(await account.points()).toBe(653)
})

test('two phones go on with the newest state, also after a change in the script', async ({
  page,
  account,
  context,
  browser,
  baseURL,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  // Taken before the drama is opened, so the second phone has the login but nothing of what is
  // written from here on.
  const storageState = await context.storageState()
  await page.clock.install()
  await resume(page)
  await words(page, 4).fill('海边的小满')
  await onTop(page)
    .getByRole('button', { name: /角色工坊/ })
    .click()
  // The words must have reached the service before the other phone opens the drama, as it has no
  // other way to get them.
  await expect.poll(async () => (await account.requests('AiDrama.SaveProgress')).length).toBeGreaterThan(0)

  const other = await (await browser.newContext({ baseURL, storageState })).newPage()
  await resume(other)
  await tap(other, '下一步：分镜设计')
  await expect(words(other, 4)).toHaveValue('海边的小满')
  await tap(other, /^生成全部分镜/)
  await expect(other.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  // The price of the clips is off by now, so the first phone must bring the balance no lower when
  // it goes on.
  const points = await account.points()

  // The first phone still shows the old state, until its user goes on.
  await tap(page, '下一步：分镜设计')
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  await expect(words(page, 4)).toHaveValue('海边的小满')
  expect(await account.points()).toBe(points)

  // Both write, an hour apart.
  const saves = async () => (await account.requests('AiDrama.SaveProgress')).length
  // The count is taken before the typing, so that the poll sees the save of these very words.
  const first = await saves()
  await words(other, 2).fill('窗边的阿铁')
  await expect.poll(saves).toBeGreaterThan(first)
  // The first phone's clock is now an hour ahead of the other's. Shots 2, 3 and 4 were changed by
  // different hands and must all stay, so the later time may not win for the drama as a whole.
  await page.clock.fastForward('01:00:00')
  await words(page, 3).fill('雨停了')
  await expect(words(page, 2)).toHaveValue('窗边的阿铁')
  await expect(words(page, 3)).toHaveValue('雨停了')
  await expect(words(page, 4)).toHaveValue('海边的小满')

  // Both write the same text, one of them without a network.
  await page.route(/saveProgress/i, (route) => route.abort())
  await words(page, 2).fill('屋顶上的阿铁')
  // Gives the save the time to be tried and to fail, which leaves the words on this phone alone.
  await page.clock.runFor(1000)
  // Aborted requests do not reach the service, so what this count gains comes from the other
  // phone.
  const before = await saves()
  await words(other, 2).fill('湖边的阿铁')
  await expect.poll(saves).toBeGreaterThan(before)
  await page.reload()
  // The same shot now has two texts, and neither can be dropped unasked. The choice made here
  // takes the one from the service.
  await tap(page, '使用最新版本')
  await expect(words(page, 2)).toHaveValue('湖边的阿铁')
  // A context that was opened by hand is closed by hand, too.
  await other.context().close()
})

/** What is ordered at which step, what the user then writes, what shows that it is there, and what is left of 1000 points. */
const orders = [
  {
    what: 'clips',
    step: '分镜设计',
    button: /^生成全部分镜/,
    slow: 'AiDrama.startShotsGeneration',
    field: '画面描述',
    // This button comes when no clip is missing any more, so it stands for the whole order. The
    // clips take 225 points, and 775 are left.
    see: (page: Page) => expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible(),
    left: 775,
  },
  {
    what: 'portraits',
    step: '角色工坊',
    button: /^重新生成/,
    slow: 'Bailian.Proxy',
    field: '小满的形象描述',
    // A portrait was there before, so seeing a picture proves nothing. The address must be that of
    // the new one, which costs 10 points and leaves 990.
    see: (page: Page) =>
      expect(page.getByRole('button', { name: '查看小满的图片' }).locator('img')).toHaveAttribute(
        'src',
        /presenter-shop/,
      ),
    left: 990,
  },
]
for (const { what, step, button, slow, field, see, left } of orders) {
  // The helpers are made anew for each kind of order, and the four tests below run for clips and
  // for portraits alike.
  async function goTo(page: Page) {
    const steps = onTop(page).getByRole('navigation', { name: '创作步骤' })
    // The first one is ticked off once the drama is there.
    await expect(steps.getByRole('button', { name: '剧本生成', exact: true })).toBeVisible()
    await steps.getByRole('button', { name: step }).click()
  }
  const order = (page: Page) => onTop(page).getByRole('button', { name: button }).first().click()
  // The word sets off a save by a page that may know nothing of the order yet. Such a save must
  // not write the order away.
  const write = (page: Page) => onTop(page).getByRole('textbox', { name: field }).first().fill('海边的小满')

  test(`${what} that were ordered on a page left at once outlive the next word`, async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 1000, works: 'drama' })
    await account.speed(30)
    await resume(page)
    await goTo(page)
    // Longer than it takes to leave the page, so the answer finds nobody there.
    await account.order(slow, { delay: 1500 })
    await order(page)
    // Once the request is counted the service has it; leaving earlier could stop the order itself.
    await expect.poll(async () => (await account.requests(slow)).length).toBe(1)
    await openAnew(page, studio)
    await goTo(page)
    await write(page)
    await see(page)
    expect(await account.points()).toBe(left)
  })

  test(`${what} that were accepted right before their tab was closed are there and paid once`, async ({
    page,
    account,
    context,
  }) => {
    await account.signIn({ points: 1000, works: 'drama' })
    await account.speed(30)
    const other = await context.newPage()
    // Both tabs open the drama before anything is ordered, so the first one holds a state without
    // the order.
    for (const tab of [page, other]) await resume(tab)
    for (const tab of [page, other]) await goTo(tab)
    await account.order(slow, { delay: 1000 })
    await order(other)
    await expect.poll(async () => (await account.requests(slow)).length).toBe(1)
    // The tab that ordered can no longer tell the service what it knows, and what its closing
    // leaves behind is in the shared storage at best.
    await other.route(/saveProgress/i, (route) => route.abort())
    await expect(
      onTop(other)
        .getByText(/^(等待后台提交|渲染中|生成中…)/)
        .first(),
    ).toBeVisible()
    await other.close()
    // The remaining tab writes from its older state, and then the drama is opened again from what
    // was saved.
    await write(page)
    await openAnew(page, studio)
    await goTo(page)
    await see(page)
    expect(await account.points()).toBe(left)
  })

  test(`${what} that were made while another phone asked whether to go on outlive its next word`, async ({
    page,
    account,
    context,
    browser,
    baseURL,
  }) => {
    await account.signIn({ points: 1000, works: 'drama' })
    await account.speed(30)
    const storageState = await context.storageState()
    // This phone has looked for the drama and stops at the question. What the other phone makes
    // from now on is newer than what the question was about.
    await page.goto(studio)
    await expect(page.getByText('发现未完成作品')).toBeVisible()
    const other = await (await browser.newContext({ baseURL, storageState })).newPage()
    await resume(other)
    await goTo(other)
    await order(other)
    await see(other)
    // Going on must fetch the newer state first, or the word written below would be saved over the
    // finished work.
    await tap(page, '继续生成')
    await goTo(page)
    await write(page)
    await see(page)
    await other.context().close()
    expect(await account.points()).toBe(left)
  })

  // The second order falls into the charge in one case and into the submission in the other.
  for (const [moment, late] of Object.entries({ charged: 'AiDrama.deductPoints', submitted: slow }))
    test(`${what} that a second phone orders while they are being ${moment} are paid once`, async ({
      page,
      account,
      context,
      baseURL,
    }) => {
      await account.signIn({ points: 1000, works: 'drama' })
      await account.speed(30)
      const other = await secondPhone(context, baseURL)
      for (const phone of [page, other]) {
        await resume(phone)
        await goTo(phone)
      }
      // Twice, so that the request of the second phone is held up as well if it sends one.
      await account.order(late, { delay: 1000, times: 2 })
      await order(page)
      await expect.poll(async () => (await account.requests(late)).length).toBe(1)
      await order(other)
      // Waiting for both matters: the one that did not pay must still get the result.
      for (const phone of [page, other]) await see(phone)
      expect(await account.points()).toBe(left)
      await other.context().close()
    })
}

test('a picture that another tab has ordered is followed by the one that wanted it, too', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(5)
  const other = await context.newPage()
  for (const tab of [other, page]) await resume(tab)
  // Changing the step has the drama saved, which the poll below waits for, so that no save of this
  // change runs into the two clicks.
  for (const tab of [other, page]) await onTop(tab).getByRole('button', { name: '角色工坊' }).first().click()
  const anew = (tab: Page) =>
    onTop(tab)
      .getByRole('button', { name: /^重新生成/ })
      .first()
  await expect.poll(async () => (await account.requests('AiDrama.SaveProgress')).length).toBeGreaterThan(0)
  // A tab behind another one would be clicked late.
  await Promise.all([other, page].map((tab) => anew(tab).dispatchEvent('click')))
  await expect(onTop(page).getByText('生成中…')).toBeVisible()
  // The text was seen before it is counted as gone; without that, a page that had not begun would
  // pass.
  await expect(onTop(page).getByText('生成中…')).toHaveCount(0)
  // Two clicks and one charge of 10 points.
  expect(await account.points()).toBe(990)
})

test('what is written into an episode stays, however its sheet is left', async ({ page, account }) => {
  await account.signIn({ points: 100, works: 'drama' })
  await resume(page)
  await tap(page, /剧本生成$/)
  await tap(page, /^展开查看/)
  await tap(page, /^第1集/)
  const script = page.getByRole('textbox', { name: '剧本内容' })
  await script.fill('天台上的风')
  // The way back closes the sheet and not the drama, and the words must be kept without a button
  // to save them.
  await page.goBack()
  await expect(script).toBeHidden()
  await tap(page, /^第1集/)
  await expect(script).toHaveValue('天台上的风')
  // Once a change is saved, the drama opens again without a question.
  await page.waitForFunction(() => localStorage.getItem('drama_active_task'))
  await script.fill('天台上的雪')
  // Right after the typing and with the sheet still open, so there was neither a closing nor a
  // pause that could have saved the words.
  await page.reload()
  await tap(page, /^展开查看/)
  await expect(onTop(page).getByText('天台上的雪')).toBeVisible()
})

test('what is typed right after a shot was added gets into no other one', async ({ page, account }) => {
  await account.signIn({ works: 'drama' })
  await resume(page)
  await expect(words(page, 4)).toBeVisible()
  // The end of the list is not drawn yet.
  await onTop(page).getByRole('button', { name: '添加镜头' }).dispatchEvent('click')
  await expect(page.getByText('已添加新镜头')).toBeVisible()
  // The keys go to whatever has the focus, as they would for a user who types at once.
  await page.keyboard.type('海边的猫')
  const texts = await onTop(page)
    .getByRole('textbox', { name: '画面描述' })
    .evaluateAll((fields) => fields.map((field) => (field as HTMLTextAreaElement).value))
  // A field with just these words is the new shot. One that holds more than them is an older shot
  // that has caught them, and there may be none.
  expect(texts.filter((text) => text.includes('海边的猫') && text !== '海边的猫')).toEqual([])
})

test('a pasted text that is too long says how much is missing', async ({ page, account }) => {
  await account.signIn({ works: 'drama' })
  await resume(page)
  await words(page, 5).fill('海')
  // Put in as one piece, as a paste would be. One character is there already, 800 more make 801,
  // and with a limit of 500 the last 301 are left out.
  await page.keyboard.insertText('长'.repeat(800))
  await expect(page.getByText('最多 500 字，末尾 301 字没有贴进来')).toBeVisible()
})

test('why there is no script stays on the page until its idea changes', async ({ page, account }) => {
  await account.signIn({})
  await account.speed(100)
  await page.goto(studio)
  // This idea makes the script fail, here and in the tests further below.
  await idea(page).fill('海边的猫，写不动')
  await tap(page, /^开始生成剧本/)
  const reason = onTop(page).getByRole('alert').getByText('生成超时，请点击重新生成')
  await expect(reason).toBeVisible()
  await expect(onTop(page).getByRole('button', { name: /^重新生成剧本/ })).toBeVisible()
  // The reason belongs to the idea that failed, so it goes with the first change and not with the
  // next order.
  await idea(page).fill('海边的猫')
  await expect(reason).toBeHidden()
})

test('a shot that is added in an older tab leaves the paid clips alone', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await resume(page)
  const newer = await context.newPage()
  await resume(newer)
  // Ordered in the newer tab alone; the older one still believes that these clips are missing.
  await tap(newer, /^生成全部分镜/)
  await expect(newer.getByText('分镜已提交，后台生成中')).toBeVisible()
  await tap(page, '添加镜头')
  // Just the added shot is left to pay, 12 points. Were the submitted clips forgotten, the price
  // would include them again.
  const next = /^生成全部分镜\s*剩余消耗：共 12 积分/
  await expect(page.getByRole('button', { name: next })).toBeVisible()
  // The other tab knows of the shot once it has a clip to save.
  await account.speed(30)
  await expect(newer.getByRole('button', { name: next })).toBeVisible()
  // 1000 less the 225 for the first order; the added shot has a price on the button but was not
  // ordered.
  expect(await account.points()).toBe(775)
})

test('a script that is written anew keeps its settings, and the old one comes back with its clips', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  await resume(page)
  await onTop(page)
    .getByRole('button', { name: /剧本生成$/ })
    .click()
  await tap(page, '重新生成剧本')
  // The warning counts what was paid for, since a new script puts these pictures and clips out of
  // sight.
  await expect(page.getByText('包括已付费的8 张图片、3 个分镜视频')).toBeVisible()
  await tap(page, '重新开始')
  await expect(page.getByText('剧本已生成', { exact: true })).toBeVisible()
  await expect(page.getByText(/^科幻\s·\s3集\s·\s30s\s·\s竖屏$/)).toBeVisible()
  await page.reload()
  // What is being ordered for the new script stays with it.
  await tap(page, '下一步：角色工坊')
  // Long enough for the picture to be still on its way when the old script is brought back, so the
  // result must find the script it was ordered for.
  await account.order('Bailian.Proxy', { delay: 5000 })
  await onTop(page).getByRole('button', { name: /^生成/ }).first().click()
  await onTop(page).getByRole('button', { name: '返回剧本' }).click()
  await restore(page)
  await expect(page.getByText('请稍候...')).toBeVisible()
  await expect(page.getByText('已恢复', { exact: true })).toBeVisible()
  // After the reload the clips come from what was saved, not from what the page still held.
  await page.reload()
  await goToShots(page)
  await expect(clips(page)).toHaveCount(3)
  await onTop(page)
    .getByRole('button', { name: /剧本生成$/ })
    .click()
  // Both scripts are in the history, as bringing one back does not use up the other.
  await expect(page.getByRole('button', { name: '历史 2' })).toBeVisible()
})

test('an idea waits for whoever signs in, also beside one that was begun before, and an emptied one for nobody', async ({
  page,
  account,
}) => {
  const phone = '13700000021'
  await account.signIn({ phone })
  await page.goto(studio)
  await idea(page).fill('灯塔上的最后一封信')
  // In the first round the guest writes nothing, and the user's own idea must come back after the
  // login. In the second the guest has begun one, and that goes first.
  for (const begun of ['', '会说话的猫']) {
    await openAnew(page, '/h5/#/pages/user/setting')
    await tap(page, '退出登录')
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    // The way to the login opens by itself once.
    await expect(page).toHaveURL(begun ? /user\/index$/ : /user\/login$/)

    await page.goto('/h5/#/pages/index/index')
    await untilOn(page, 1)
    await page.goto(studio)
    // A guest must not see what the user wrote before the logout.
    await expect(idea(page)).toHaveValue('')
    await idea(page).fill(begun)
    await page.goto('/h5/#/pages/user/login')
    await signInByPhone(page, account, phone)
    // An empty `begun` falls through to the idea that was waiting.
    await expect(idea(page)).toHaveValue(begun || '灯塔上的最后一封信')
  }
  await openAnew(page, studio)
  await expect(idea(page)).toHaveValue('会说话的猫')
  // Emptying the field drops the newer idea, and at the next visit the older one takes its place
  // again.
  await idea(page).fill('')
  await openAnew(page, studio)
  await expect(idea(page)).toHaveValue('灯塔上的最后一封信')
})

test('an idea that takes the place of a drama outlives a reload, and the one that waits does, too', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'drama' })
  // The question about the old drama comes late, which leaves the time to type an idea before it.
  await account.order('AiDrama.GetLatestTask', { delay: 1500 })
  await page.goto(studio)
  await idea(page).fill('灯塔上的最后一封信')
  await tap(page, '继续生成')
  await onTop(page)
    .getByRole('button', { name: /剧本生成$/ })
    .click()
  await onTop(page).locator('summary').first().click()
  await idea(page).fill('会说话的猫')
  // The new drama cannot be created, so the idea in its field is not yet safe with the service
  // when the page is reloaded.
  await account.order('AiDrama.create', { drop: true })
  await tap(page, '重新生成剧本')
  await tap(page, '重新开始')
  await expect(page.getByText(/创建任务失败/).first()).toBeVisible()
  await page.reload()
  await expect(idea(page)).toHaveValue('会说话的猫')
  await account.speed(100)
  // Matches the button for a first script as well as the one for a new script.
  await tap(page, /生成剧本/)
  await tap(page, '下一步：角色工坊')
  await tap(page, '新建')
  await tap(page, '删除草稿')
  // Two ideas were in play: the one that became a drama is gone with it, and the one typed at the
  // beginning is still waiting.
  await expect(idea(page)).toHaveValue('灯塔上的最后一封信')
  await restore(page)
  await tap(page, '新建')
  await tap(page, '删除草稿')
  await expect(idea(page)).toHaveValue('灯塔上的最后一封信')
})

test('an idea that was changed after its script had failed comes back as it was changed', async ({
  page,
  account,
}) => {
  await account.signIn()
  await account.speed(100)
  await page.goto(studio)
  await idea(page).fill('海边的猫，写不动')
  await tap(page, /^开始生成剧本/)
  await expect(page.getByRole('alert')).toContainText('生成超时')
  // The service knows the failed idea, and the phone the changed one. The reload must take the
  // changed one without asking which is meant.
  await idea(page).fill('会说话的猫')
  await page.reload()
  await expect(idea(page)).toHaveValue('会说话的猫')
  await expect(page.getByText('内容有两个版本')).toBeHidden()
})

/** Takes the script of the account's half-made drama back. */
async function restore(page: Page) {
  // Needs the first step, where the history is. It ends with the confirmation and not with the
  // script, so the caller has to wait for what comes next.
  await tap(page, /^历史 /)
  await onTop(page)
    .getByRole('button', { name: /^阿铁只记得一片湖/ })
    .click()
  await tap(page, '确定恢复')
}
async function goToShots(page: Page) {
  // Begins at the script step and waits by itself, because the first button comes with the script.
  await tap(page, '下一步：角色工坊')
  await tap(page, '下一步：分镜设计')
}

test('a drama that is deleted while its clips are being ordered comes back with them', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  await resume(page)
  await account.order('AiDrama.startShotsGeneration', { delay: 2000 })
  // Listened for before the tap and awaited after it, so that the request cannot slip by.
  const order = page.waitForRequest(/startShotsGeneration/)
  await tap(page, /^生成全部分镜/)
  await order
  // The order has gone out and its answer is two seconds away, so the drama is deleted between the
  // two.
  await tap(page, '新建')
  await expect(page.getByText('包括已付费的8 张图片、3 个分镜视频')).toBeVisible()
  await tap(page, '删除草稿')
  await expect.poll(async () => (await account.requests('AiDrama.AbandonTask')).length).toBe(1)
  await restore(page)
  await goToShots(page)
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  // The clips belong to the deleted drama and were paid once, so after the return there is nothing
  // left to order.
  expect(await account.points()).toBe(775)
})

test('a drama that is dropped unopened comes back from the history', async ({ page, account }) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await page.goto(studio)
  // Here the question is answered with a new beginning, so the drama is dropped without having
  // been opened.
  await tap(page, '重新生成')
  await tap(page, '删除草稿')
  await restore(page)
  await goToShots(page)
  await expect(clips(page)).toHaveCount(3)
})

test('clips of a script that another tab has had written anew are not ordered unseen', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  const newer = await context.newPage()
  for (const tab of [page, newer]) await resume(tab)
  await onTop(newer)
    .getByRole('button', { name: /剧本生成$/ })
    .click()
  // The first tap asks for the new script, the second confirms it. Within the loop `tap` is the
  // counter and hides the imported step, hence the plain clicks.
  for (let tap = 0; tap < 2; tap++)
    await newer.getByRole('button', { name: '重新生成', exact: true }).last().click()
  await expect(newer.getByText('AI 正在创作剧本')).toBeVisible()
  // Seen first and gone then: the new script is finished before the older tab orders for the old
  // one.
  await expect(newer.getByText('AI 正在创作剧本')).toBeHidden()
  await tap(page, /^生成全部分镜/)
  await expect(page.getByText('剧本已在别处更新，请查看后再提交')).toBeVisible()
  // Nothing was charged for the refused clips, nor for the script that was written anew.
  expect(await account.points()).toBe(1000)
})

test('a pasted script that is still being read is waited for by whoever comes back', async ({
  page,
  account,
}) => {
  await account.signIn()
  await account.speed(100)
  // Three seconds leave the time to go to the home page and back while the script is being read.
  await account.order('AiDrama.parseScript', { delay: 3000 })
  await page.goto(studio)
  await page.getByText('导入剧本', { exact: true }).click()
  await idea(page).fill('第一集\n林夏：你回来了。\n陆川：我等你很久了。')
  await tap(page, /^开始解析剧本/)
  await tap(page, '先去忙别的')
  await expect(page).toHaveURL(/index\/index/)
  await page.goto(studio)
  await expect(page.getByText('AI 正在解析剧本')).toBeVisible()
  await tap(page, '下一步：角色工坊')
  // Whoever comes back joins the reading that is under way instead of starting another.
  expect(await account.requests('AiDrama.parseScript')).toHaveLength(1)
  // Its first save makes it a work.
  await expect.poll(() => account.works()).toHaveLength(1)
})

test('of two dramas the tapped one goes on from its work, unasked and with its clips', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  await resume(page)
  await words(page, 4).fill('拼接失败')
  await tap(page, /^生成全部分镜/)
  await tap(page, '下一步：字幕设置')
  // Slowed down so that the film is still being made while the second drama is begun.
  await account.speed(1)
  await tap(page, '提交到作品页')
  await expect(onTop(page).getByText(/^预计等待/)).toBeVisible()
  // As long as its film is being made, nobody is asked about the first one.
  const looked = page.waitForResponse(/GetLatestTask/i)
  await page.goto(studio)
  // The answer must be in before the absence of a question means anything; then a new idea can be
  // typed without being asked about the first drama.
  await looked
  await page.getByText('奇幻', { exact: true }).click()
  await idea(page).fill('会说话的猫')
  await account.speed(100)
  await tap(page, /^开始生成剧本/)
  await tap(page, '下一步：角色工坊')

  await page.goto(works)
  // This button belongs to the first drama and the one for going on to the second. Each must open
  // its own, though the second was worked on last.
  await tap(page, '重新生成')
  await tap(page, '提交到作品页')
  await expect(page).toHaveURL(/works/)
  await page.goto(works)
  await tap(page, '继续创作')
  await expect(page.getByRole('button', { name: /^一键生成全部资产/ })).toBeVisible()
  // The film was submitted twice and the clips were paid once: 1000 less 225.
  expect(await account.points()).toBe(775)
})

test('the film waits for a clip that is being made again, and ends the drama in other tabs', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  await resume(page)
  await tap(page, /^生成全部分镜/)
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  const other = await context.newPage()
  await other.goto(studio)
  // The other tab opens the drama without being asked, and shows its clips from before the film is
  // submitted.
  await expect(clips(other).first()).toBeVisible()
  // A tab behind another one answers slowly.
  await page.bringToFront()
  const makeAgain = async (tab: Page) => {
    await onTop(tab)
      .getByRole('button', { name: /^重新生成/ })
      .first()
      .click()
    await tap(tab, '确定')
  }
  // Together these keep the clip unfinished while the user goes ahead to the film.
  await account.speed(1)
  await account.order('AiDrama.createVideoTask', { delay: 1500 })
  await makeAgain(page)
  await tap(page, '下一步：字幕设置')
  await tap(page, '提交到作品页')
  // A clip that is being made again counts as missing, although its older version could still be
  // shown.
  await expect(page.getByText('请先生成全部分镜')).toBeVisible()
  await account.speed(100)
  await expect(page.getByText('分镜#1 完成')).toBeVisible()
  await onTop(page)
    .getByRole('navigation', { name: '创作步骤' })
    .getByRole('button', { name: '字幕设置' })
    .click()
  await tap(page, '提交到作品页')
  await expect(page).toHaveURL(/works/)
  // Read after the film was submitted, so that a charge by the other tab would be seen.
  const points = await account.points()
  await other.bringToFront()
  await makeAgain(other)
  // The other tab still shows the clips as they were, and must learn at the tap that this drama is
  // over, before it pays.
  await expect(other.getByText('这部短剧已提交合成，请到作品中查看')).toBeVisible()
  expect(await account.points()).toBe(points)
})

test('what a newer portrait or clip has replaced comes back for nothing, and outlives a reload', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'drama' })
  await account.speed(100)
  await resume(page)
  // The first picture of whichever step is open: the clip of shot 1 or the first portrait.
  const shown = () => onTop(page).locator('.drawn-picture img, .drama-shot img').first().getAttribute('src')
  const goBack = () => onTop(page).getByRole('button', { name: '上一版' }).click()
  const again = () =>
    onTop(page)
      .getByRole('button', { name: /^重新生成/ })
      .first()
      .click()
  const clip = await shown()
  await again()
  await tap(page, '确定')
  await expect.poll(shown).not.toBe(clip)
  await goBack()
  // Compared with the address from the beginning, so it is the old clip itself and not one more
  // made from the same words.
  expect(await shown()).toBe(clip)

  await onTop(page).getByRole('button', { name: '角色工坊' }).click()
  const portrait = await shown()
  await again()
  await expect.poll(shown).not.toBe(portrait)
  // The portrait before this one has to be kept with the drama, as the page that replaced it is
  // gone.
  await page.reload()
  await goBack()
  expect(await shown()).toBe(portrait)
  // One clip at 12 points and one portrait at 10 take 22 from the 100. Going back twice costs
  // nothing.
  expect(await account.points()).toBe(78)
})

test('a drama that could not be looked for is offered at the next try', async ({ page, account }) => {
  await account.signIn({ works: 'drama' })
  // The answers arrive, but are HTML where data is expected. That must not be taken for an account
  // without a drama.
  await account.order('AiDrama.GetLatestTask', { html: true, times: 3 })
  await page.goto(studio)
  await idea(page).fill('会说话的猫')
  await tap(page, '重试')
  await expect(page.getByText('发现未完成作品')).toBeVisible()
  // The idea was typed while the search had failed, and the question that now comes late leaves it
  // alone.
  await expect(idea(page)).toHaveValue('会说话的猫')
})

test('a drama that only another phone has says so, and no other one opens in its place', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'drama' })
  await account.speed(100)
  await page.goto(works)
  await onTop(page).getByText('短剧', { exact: true }).first().click()
  await expect(page.getByRole('button', { name: '继续创作' })).toBeVisible()
  // The service now names another drama as the latest, so the tapped one cannot be opened from its
  // answer, and the message has to name the one that stands in the way.
  await account.order('AiDrama.GetLatestTask', {
    answer: { has_task: true, task_id: 1, title: '猫', step: 1 },
  })
  await tap(page, '继续创作')
  await expect(page.getByText('请用创作它的手机打开，或先完成「猫」再打开')).toBeVisible()
  await expect(page.getByText('发现未完成作品')).toBeHidden()
})

test('an idea that is typed before the question about an older drama costs it no word, and begins the next one', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'drama' })
  await resume(page)
  // From here on the words written into the drama stay on the phone, and the service keeps the
  // older text.
  await page.route(/saveProgress/i, (route) => route.abort())
  const save = page.waitForRequest(/saveProgress/i)
  await words(page, 4).fill('雨停了')
  await save
  // Holds the question up until the other idea is typed, so two unsaved texts exist at once.
  await account.order('AiDrama.GetLatestTask', { delay: 1500 })
  await page.reload()
  await page.getByText('导入剧本', { exact: true }).click()
  await idea(page).fill('灯塔上的最后一封信')
  await tap(page, '继续生成')
  // The service's answer has the older text; the one kept on the phone must win.
  await expect(words(page, 4)).toHaveValue('雨停了')
  await tap(page, '新建')
  await tap(page, '删除草稿')
  await expect(idea(page)).toHaveValue('灯塔上的最后一封信')
  // The way of beginning is kept along with the words, or a pasted script would be taken for an
  // idea.
  await expect(page.getByRole('radio', { name: '导入剧本' })).toBeChecked()
})

test('a pasted script that was being read when the phone ended the app is there at the next visit', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto(studio)
  await page.getByText('导入剧本', { exact: true }).click()
  await idea(page).fill('第1集 雨夜\n小满：你好，我叫小满。\n阿铁：我只记得一片湖。')
  const reading = page.waitForRequest(/parseScript/i)
  await tap(page, /^开始解析剧本/)
  await reading
  // The request has just left, so its answer is lost to this page. The next step must open without
  // the button being tapped again.
  await page.reload()
  await account.speed(100)
  await tap(page, '下一步：角色工坊')
})

test('an idea outlives a reload right before its script is ordered', async ({ page, account }) => {
  await account.signIn()
  await account.speed(100)
  // Keeps the start between the new drama and its script, and the reload falls into this gap.
  await account.order('AiDrama.updateInfo', { delay: 3000 })
  await page.goto(studio)
  await idea(page).fill('会说话的猫')
  const told = page.waitForRequest(/updateInfo/i)
  await tap(page, /^开始生成剧本/)
  await told
  await page.reload()
  await expect(idea(page)).toHaveValue('会说话的猫')
  await tap(page, /^开始生成剧本/)
  await tap(page, '下一步：角色工坊')
  // The second start goes on with the drama that the first one created, so a single one exists.
  expect(await account.requests('AiDrama.create')).toHaveLength(1)
})

test('a drama that was dropped during a slow save stays away, and the next idea stays', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'drama' })
  await resume(page)
  await account.order('AiDrama.SaveProgress', { delay: 2500 })
  const save = page.waitForRequest(/saveProgress/i)
  await words(page, 1).fill('海边')
  // The save is on its way for two and a half seconds, and the drama is deleted while it runs.
  // When it lands, it must not bring the drama back.
  await save
  await tap(page, '新建')
  await tap(page, '删除草稿')
  await idea(page).fill('会说话的猫')
  await expect.poll(async () => (await account.requests('AiDrama.AbandonTask')).length).toBe(1)
  // Without this mark the page has to ask the service, so the missing question shows that the
  // drama is gone there, too.
  await page.evaluate(() => localStorage.removeItem('drama_skip_restore'))
  await page.reload()
  await expect(idea(page)).toHaveValue('会说话的猫')
  await expect(page.getByText('发现未完成作品')).toBeHidden()
})

test('clips are paid once when the network dies around the charge, and from two tabs', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(20)
  // The routes below are set for the first tab alone, while the loss of the network meets both, as
  // it belongs to the context.
  const tabs = [page, await context.newPage()]
  for (const tab of tabs) {
    await resume(tab)
  }
  for (const method of [/deductPoints/, /startShotsGeneration/])
    await page.route(
      method,
      async (route) => {
        // The request does reach the service, which charges or starts the clips; what the page
        // then sees is a failure. It cannot tell this from a request that got lost.
        await route.fetch()
        await context.setOffline(true)
        await route.abort()
        // The test may have ended by then.
        setTimeout(() => context.setOffline(false).catch(() => undefined), 3000)
      },
      { times: 1 },
    )
  await tap(page, /^生成全部分镜/)
  await expect(page.getByText('网络中断，正在确认，请稍候')).toBeVisible()
  // Sooner than the timer would do it, and needed before the second tab orders the same clips.
  await context.setOffline(false)
  await tap(tabs[1]!, /^生成全部分镜/)
  for (const tab of tabs) await expect(tab.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  // Neither the repeated try of the first tab nor the order of the second has led to another
  // charge.
  expect(await account.requests('AiDrama.deductPoints')).toHaveLength(1)
  expect(await account.requests('AiDrama.startShotsGeneration')).toHaveLength(1)
  expect(await account.points()).toBe(775)
})

test('clips of which the busy service cannot tell at first whether they were ordered are made once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(20)
  await resume(page)
  await account.order('AiDrama.startShotsGeneration', { drop: 'answer' })
  // A refusal that says nothing about the clips. The answers are used in turn: refused, then an
  // ordinary one, then refused again, so the page is still left in doubt after its order and must
  // not order once more.
  const busy = { refuse: { code: 500, text: '系统繁忙' } }
  // The first questions come right before the order.
  for (const answer of [busy, { delay: 1 }, busy]) await account.order('AiDrama.getShotsProgress', answer)
  await tap(page, /^生成全部分镜/)
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  expect(await account.requests('AiDrama.startShotsGeneration')).toHaveLength(1)
  expect(await account.points()).toBe(775)
})

test('clips that were ordered right before the app ended are there at the next visit, and paid once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(20)
  await resume(page)
  await account.order('AiDrama.startShotsGeneration', { delay: 2000 })
  const order = page.waitForRequest(/startShotsGeneration/)
  await tap(page, /^生成全部分镜/)
  // The service has the order, and the reload comes before its answer, so the page has to find the
  // clips by asking.
  await order
  await page.reload()
  await tap(page, '继续生成')
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  expect(await account.requests('AiDrama.startShotsGeneration')).toHaveLength(1)
  expect(await account.points()).toBe(775)
})

test('a charge that lands after a reload pays for the same clips, whatever else takes points', async ({
  page,
  account,
}) => {
  // Enough for one charge of 225 and not for two: 240.5 less 225 leaves 15.5.
  await account.signIn({ points: 240.5, works: 'drama' })
  await account.speed(20)
  await resume(page)
  // The charge is taken after the reload, when the page that sent it is gone.
  await account.order('AiDrama.deductPoints', { delay: 4000 })
  const charge = page.waitForRequest(/deductPoints/)
  await tap(page, /^生成全部分镜/)
  await charge
  await page.reload()
  await tap(page, '继续生成')
  // The points are paid and no clips are ordered yet. The page says that the next order will use
  // them.
  await expect(page.getByText('下次提交会抵扣')).toBeVisible()
  await tap(page, /^生成全部分镜/)
  await tap(page, '下一步：字幕设置')
  expect(await account.requests('AiDrama.deductPoints')).toHaveLength(1)
  expect(await account.points()).toBe(15.5)
})

test('a price that has risen since the page was opened is asked about before it is paid', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await resume(page)
  await expect(page.getByRole('button', { name: /^生成全部分镜\s*剩余消耗：共 225 积分/ })).toBeVisible()
  // Three times the price: the button shows 225 points before, and 675 at a price of 9. It is set
  // after the page has shown the old one.
  const config = { ai_drama: { video: { vidu_q3_turbo_720p: 9 } } }
  await account.order('Tenant.GetPublicPointsConfig', { answer: { config } })
  await tap(page, /^生成全部分镜/)
  await expect(page.getByText('本次需要消耗 675 积分，确定提交吗？')).toBeVisible()
  await tap(page, '取消')
  // After a refusal the button shows the new price, so the next tap comes as no surprise.
  await expect(page.getByRole('button', { name: /^生成全部分镜\s*剩余消耗：共 675 积分/ })).toBeVisible()
  expect(await account.points()).toBe(1000)
})

test('a question that nobody has answered yet holds up no order of another tab', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(30)
  const other = await context.newPage()
  for (const tab of [page, other]) await resume(tab)
  const config = { ai_drama: { video: { vidu_q3_turbo_720p: 9 } } }
  // The new price is answered several times, as both tabs may ask for it.
  await account.order('Tenant.GetPublicPointsConfig', { answer: { config }, times: 9 })
  await tap(page, /^生成全部分镜/)
  // The question stays open in the first tab while the other one orders a portrait; an order that
  // kept its turn while waiting for the user would block it.
  await expect(page.getByText('本次需要消耗 675 积分，确定提交吗？')).toBeVisible()
  await onTop(other).getByRole('button', { name: '角色工坊' }).first().click()
  await onTop(other)
    .getByRole('button', { name: /^重新生成/ })
    .first()
    .click()
  await expect(other.getByText('小满 定妆照已生成')).toBeVisible()
  await tap(page, '确定提交')
  await expect(page.getByText('分镜已提交，后台生成中')).toBeVisible()
  // The service charges by its own prices.
  expect(await account.points()).toBe(765)
})

test('whoever is short of points buys some, returns and goes on', async ({ page, account }) => {
  await account.signIn({ points: 20, works: 'drama' })
  await account.speed(100)
  await resume(page)
  // Written right before the way to the payment, so that the return can be measured by these
  // words.
  await words(page, 1).fill('海边的小满')
  await tap(page, /^生成全部分镜/)
  await tap(page, '立即充值')
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await page.frameLocator('iframe[title="支付"]').getByRole('button', { name: '确认支付' }).click()
  await tap(page, '知道了')
  await expect(words(page, 1)).toHaveValue('海边的小满')
  await tap(page, /^生成全部分镜/)
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  // The try without enough points was stopped before the charge, so the one request is that of the
  // second tap.
  expect(await account.requests('AiDrama.deductPoints')).toHaveLength(1)
})

/** The same account on a second phone. */
async function secondPhone(context: BrowserContext, baseURL?: string) {
  // Copies the cookies and the local storage as they are now; later changes on either phone reach
  // the other through the service alone. The caller has to close the new context.
  const storageState = await context.storageState()
  return (await context.browser()!.newContext({ baseURL, storageState })).newPage()
}

test('a shot that another phone has had filmed is not deleted with its clip', async ({
  page,
  account,
  context,
  baseURL,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  const other = await secondPhone(context, baseURL)
  for (const phone of [page, other]) await resume(phone)
  // This opens the question about the deletion, which stays unanswered while the first phone has
  // the clips made.
  await onTop(other).getByRole('button', { name: '删除分镜 5' }).click()
  await tap(page, /^生成全部分镜/)
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  // When the question was asked the shot had no clip, so the answer has to be checked against the
  // newest state.
  await tap(other, '确认')
  await expect(other.getByText('已生成或生成中的分镜不可删除')).toBeVisible()
  await expect(other.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  expect(await account.points()).toBe(775)
  await other.context().close()
})

test('a shot that is added while another phone adds one, too, loses no word and takes none', async ({
  page,
  account,
  context,
  baseURL,
}) => {
  await account.signIn({ works: 'drama' })
  const other = await secondPhone(context, baseURL)
  for (const phone of [page, other]) await resume(phone)
  // Looked up for each phone anew, as the number of shots changes under way.
  const fields = (phone: Page) => onTop(phone).getByRole('textbox', { name: '画面描述' })
  const lastWords = (phone: Page) =>
    fields(phone).evaluateAll((all) => all.slice(-2).map((field) => (field as HTMLTextAreaElement).value))
  /** So slowly that it is saved meanwhile. */
  const write = (phone: Page, text: string) => phone.keyboard.type(text, { delay: 1000 })
  async function add(phone: Page, text: string) {
    await tap(phone, '添加镜头')
    // The last field is the new one as soon as it is empty; typing earlier would go into the shot
    // before it.
    await expect(fields(phone).last()).toHaveValue('')
    await fields(phone).last().focus()
    // Waits for the save whose body has the whole text, as earlier ones may carry a part of it.
    const saved = phone.waitForResponse(
      (response) => /saveProgress/i.test(response.url()) && response.request().postData()!.includes(text),
    )
    await write(phone, text)
    await saved
  }
  await add(other, '海边的猫')
  // This phone doesn't know of it before its own shot is saved.
  await add(page, '灯塔的信')
  // Both shots are kept, and the one that was saved first stands first.
  await expect.poll(() => lastWords(page)).toEqual(['海边的猫', '灯塔的信'])
  // No field is clicked here: the focus must still be in the phone's own shot, although another
  // one has come in behind it. The result is “海边的猫和狗”, and the other shot is as it was.
  await write(other, '和狗')
  await expect.poll(() => lastWords(other)).toEqual(['海边的猫和狗', '灯塔的信'])
  await other.context().close()
})

test('a drama that was deleted on another phone comes back as one of its own', async ({
  page,
  account,
  context,
  baseURL,
}) => {
  await account.signIn({ points: 1000, works: 'drama' })
  await account.speed(100)
  const other = await secondPhone(context, baseURL)
  for (const phone of [page, other]) await resume(phone)
  await tap(other, '新建')
  await tap(other, '删除草稿')
  await expect.poll(async () => (await account.requests('AiDrama.AbandonTask')).length).toBe(1)
  // This phone still has the drama open, and hears of the deletion when it orders.
  await tap(page, /^生成全部分镜/)
  await expect(page.getByText('这部短剧已删除，可在第一步的「历史」中找回')).toBeVisible()
  await onTop(page)
    .getByRole('button', { name: /剧本生成$/ })
    .click()
  await restore(page)
  await goToShots(page)
  await tap(page, /^生成全部分镜/)
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  // The order for the deleted drama cost nothing, and the one after the return costs 225.
  expect(await account.points()).toBe(775)
  // The drama that was brought back is the current one now, so it opens again without a question.
  await page.reload()
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  await other.context().close()
})

test('a login that ends while clips are made leads to the next one, and to the same clips', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000, works: 'drama', phone: '13900004321' })
  await resume(page)
  await tap(page, /^生成全部分镜/)
  await expect(page.getByText(/^15 个分镜生成中，预计还需约 \d+ 分钟/)).toBeVisible()
  // The next question about the clips ends the login, while the service goes on making them.
  await account.order('AiDrama.getShotsProgress', { expire: true })
  await expect(page).toHaveURL(/user\/login/)
  await page.goBack()
  // The user turns away from the login and starts the app again, so the way back to the drama has
  // to survive that as well.
  await page.reload()
  await tap(page, '去登录')
  // Now the clips may finish, and the same number leads to the account that has paid for them.
  await account.speed(100)
  await signInByPhone(page, account, '13900004321')
  await expect(page.getByRole('button', { name: '下一步：字幕设置' })).toBeVisible()
  expect(await account.points()).toBe(775)
})

test('a script is written after the login without another tap', async ({ page, account }) => {
  await account.speed(100)
  await page.goto(studio)
  await idea(page).fill('海边的猫')
  // Nobody is signed in, so this tap leads to the login and has to be remembered over it.
  await tap(page, /^开始生成剧本/)
  await signInByPhone(page, account, '13900004322')
  await tap(page, '下一步：角色工坊')
  // Once: the remembered tap is carried out after the login, and not again by the page that opens.
  expect(await account.requests('AiDrama.generateScript')).toHaveLength(1)
})

test('a script is written after the phone number without another tap', async ({ page, account }) => {
  // Signed in, but without a phone number, which is asked for when the script is to be started.
  await account.signIn({ phone: '' })
  await account.speed(100)
  await page.goto(studio)
  await idea(page).fill('海边的猫')
  await tap(page, /^开始生成剧本/)
  const number = '13700004323'
  await page.getByPlaceholder('请输入手机号').fill(number)
  // The missing number is a step on the way and must not show up as a failed drama.
  await expect(page.getByText(/创建任务失败/)).toHaveCount(0)
  await fetchCode(page, account, number)
  await tap(page, '完成绑定')
  await tap(page, '下一步：角色工坊')
  expect(await account.requests('AiDrama.generateScript')).toHaveLength(1)
})

test('an idea that the service refuses after a failed script says so, and none is written', async ({
  page,
  account,
}) => {
  await account.signIn()
  await account.speed(100)
  await page.goto(studio)
  await idea(page).fill('海边的猫，写不动')
  await tap(page, /^开始生成剧本/)
  await expect(page.getByRole('alert')).toContainText('生成超时')
  // Another idea after a failed one, so the drama from the first try may already exist when this
  // text is refused.
  await idea(page).fill('赌博的猫')
  await tap(page, /^开始生成剧本/)
  await expect(page.getByRole('alert')).toContainText('不符合平台规则')
  // The one request is that of the first idea; for the refused one no script was ordered.
  expect(await account.requests('AiDrama.generateScript')).toHaveLength(1)
})
