/*
 * Works through the list of works and the sheet that shows one of them: following, saving,
 * deleting, filtering, sharing, and what happens when the network or the login is lost. Signing in
 * comes before the page is opened and can also decide which works the account has. Orders to
 * account, such as a refusal or a dropped answer, are placed before the load or click whose
 * request they are meant for. The helpers at the top return locators, which look their element up
 * again at each use and so can be made before it exists.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, runAhead, tab, tap } from './steps'

const works = '/h5/#/pages/works/index'
/**
 * The title may be just a part of the card's text. If several cards contain it, Playwright refuses
 * to click, so a short title has to be unique in its list.
 */
const card = (page: Page, title: string) => page.locator('.works-card', { hasText: title })
const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()
const inSheet = (page: Page) => page.getByRole('dialog', { name: '作品详情' })

test('a running video is followed until it can be saved', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  // Installed before the page loads, so that the timers the page sets belong to the clock that the
  // test can move.
  await page.clock.install()
  await page.goto(works)
  const video = card(page, '湖面上的晨雾')
  await expect(video).toContainText('预计等待')

  await account.speed(30)
  await video.getByRole('button', { name: '湖面上的晨雾' }).click()
  await runAhead(page, expect(inSheet(page).locator('video')).toBeVisible())
  await inSheet(page).getByRole('button', { name: '关闭' }).click()

  // The wait begins before the click and is awaited after it. Begun later, it could miss a quick
  // download.
  const saved = page.waitForEvent('download')
  await video.getByRole('button', { name: '下载' }).click()
  expect((await saved).suggestedFilename()).toMatch(/\.mp4$/)
})

test('a refused delete keeps the work, and a series is deleted stage by stage', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  // Three refusals, one for each stage of the series. The first attempt has to use them all up, or
  // the second would be refused as well.
  await account.order('Video.DeleteHistory', { refuse: { code: 403, text: '作品正在审核' }, times: 3 })
  await page.goto(works)
  await openTab(page, '图文')
  const series = card(page, '三个月的改变')
  const remove = async () => {
    await series.getByRole('button', { name: '更多操作' }).click()
    await page.getByText('删除记录').click()
    await page.getByRole('button', { name: '确认' }).click()
  }
  await remove()
  await expect(page.getByText('作品正在审核')).toBeVisible()
  await expect(series).toBeVisible()

  await remove()
  await expect(series).toBeHidden()
  // The refused requests are in the record, too, so only those answered with 200 are counted: one
  // for each of the three stages.
  const deleted = (await account.requests('Video.DeleteHistory')).filter(({ status }) => status === 200)
  expect(deleted).toHaveLength(3)
})

test('a series is saved whole, and of a note the picture that was made', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.goto(works)
  await openTab(page, '图文')
  const saved: string[] = []
  page.on('download', (file) => saved.push(file.suggestedFilename()))
  await card(page, '三个月的改变').getByRole('button', { name: '下载' }).click()
  await expect(page.getByText('已保存 3 张到相册')).toBeVisible()
  // The message and the download events come separately, so the count is polled instead of read
  // once.
  await expect.poll(() => saved.length).toBe(3)

  // The address tells which of the note's pictures was fetched. The count below goes from 3 to 4,
  // so the note gives a single file.
  const loaded = page.waitForResponse(/girl\.webp$/)
  await card(page, '油皮亲妈').getByRole('button', { name: '下载' }).click()
  await loaded
  await expect.poll(() => saved.length).toBe(4)
})

test('what another phone has deleted leaves the list', async ({ page, context, account }) => {
  await account.signIn({ works: 'samples' })
  // Pages of one context share cookies and storage, so the second page is signed in to the same
  // account without a login of its own.
  const other = await context.newPage()
  const remove = async (phone: Page, title: string) => {
    await card(phone, title).getByRole('button', { name: '更多操作' }).click()
    await phone.getByText('删除记录').click()
    await phone.getByRole('button', { name: '确认' }).click()
  }
  // Both pages load the list before anything is deleted. Otherwise the first would never have
  // shown the two works.
  for (const phone of [page, other]) await phone.goto(works)
  for (const title of ['落日下帆船', '湖面上的晨雾']) {
    await remove(other, title)
    await expect(card(other, title)).toHaveCount(0)
  }
  // One was still being made, so its page asks how far it is.
  await expect(card(page, '湖面上的晨雾')).toHaveCount(0)
  await expect(card(page, '落日下帆船')).toHaveCount(0)
})

test('a series opens at its first picture each time', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.goto(works)
  await openTab(page, '图文')
  const open = () => card(page, '三个月的改变').getByRole('button', { name: '三个月的改变' }).click()
  const first = inSheet(page).getByRole('button', { name: '第 1 张' })
  await open()
  await inSheet(page).getByRole('button', { name: '第 3 张' }).click()
  // Makes sure that the third picture was really chosen. If that click did nothing, the last line
  // would pass without proving anything.
  await expect(first).toHaveAttribute('aria-pressed', 'false')
  await inSheet(page).getByRole('button', { name: '关闭' }).first().click()
  await open()
  await expect(first).toHaveAttribute('aria-pressed', 'true')
})

test('works stay in sight when the network is lost, and come back after it', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await account.order('Video.History', { drop: true })
  await account.order('AiComic.History', { drop: true })
  await page.goto(works)
  await expect(page.getByText('加载失败，请重试')).toBeVisible()
  // Nothing is ordered for this attempt: the two drops above were used up by the first load.
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(card(page, '小猫玩偶抬头')).toBeVisible()

  // This time the list is already filled and just one of the two histories fails. The same message
  // must appear while the card stays.
  await account.order('Video.History', { drop: true })
  await page.getByRole('button', { name: '刷新' }).click()
  await expect(page.getByText('加载失败，请重试')).toBeVisible()
  await expect(card(page, '小猫玩偶抬头')).toBeVisible()
})

test('nobody sees the works of who was signed in before', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.clock.install()
  await page.goto(works)
  await expect(card(page, '小猫玩偶抬头')).toBeVisible()

  await card(page, '小猫玩偶抬头').getByRole('button', { name: '小猫玩偶抬头' }).click()
  await expect(inSheet(page)).toBeVisible()
  // The login runs out during a query that the page makes by itself while the sheet is open. So
  // sheet and cards must go without any click.
  await account.order('Video.Query', { expire: true })
  await runAhead(page, expect(inSheet(page)).toBeHidden())
  await expect(page.getByText('登录后查看作品')).toBeVisible()
  await expect(page.locator('.works-card')).toHaveCount(0)
})

test('a song plays with its text and falls silent when the sheet closes', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.addInitScript(() => {
    const sounds: HTMLAudioElement[] = []
    const PageAudio = window.Audio
    // A function called with new that returns an object gives that object to the caller. The page
    // thus gets a real audio element, and sounds keeps the same one for counting.
    window.Audio = function (url?: string) {
      sounds.push(new PageAudio(url))
      return sounds.at(-1)
    } as unknown as typeof Audio
    Object.assign(window, { countPlaying: () => sounds.filter(({ paused }) => !paused).length })
  })
  // Passed as a string, because TypeScript knows no countPlaying. The browser looks it up among
  // the page's globals.
  const playing = () => page.evaluate('countPlaying()')
  await page.goto(works)
  await openTab(page, '音乐')
  await card(page, '晚风经过第七街').getByRole('button', { name: '晚风经过第七街' }).click()
  const sheet = inSheet(page)
  await sheet.getByRole('button', { name: '播放', exact: true }).click()
  await expect(sheet.getByRole('listitem').filter({ hasText: '晚风经过第七街' })).toHaveClass(/is-on/)
  expect(await playing()).toBe(1)
  await sheet.getByRole('button', { name: '关闭' }).click()
  // Counts every element the page has made through Audio, so a second sound that goes on unseen
  // would fail here, too.
  await expect.poll(playing).toBe(0)
})

test('after a delete whose answer is lost, the list shows what is left', async ({ page, account }) => {
  await account.signIn({ works: 1 })
  await page.goto(works)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByText('删除记录').click()
  // The server still carries out the delete and only its answer is lost, which is why the list
  // ends up empty. The account has a single work, so the text for an empty list proves that it is
  // gone.
  await account.order('Video.DeleteHistory', { drop: 'answer' })
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('没有收到结果，请在列表中查看是否已删除')).toBeVisible()
  await expect(page.getByText('暂无生成记录')).toBeVisible()
})

test('a blocked work can only be deleted or complained about', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.goto(works)
  await openTab(page, '图文')
  const blocked = card(page, '明星同款海报')
  await blocked.scrollIntoViewIfNeeded()
  await blocked.getByRole('button', { name: '更多操作' }).click()
  await expect(page.getByText('删除记录')).toBeVisible()
  // An entry that does not exist counts as hidden. The line above therefore waits for the open
  // menu first, or this would pass before it appears.
  await expect(page.getByText('制作同款')).toBeHidden()
  await page.getByText('取消').click()
  await blocked.getByRole('button', { name: '问题反馈' }).click()
  await expect(page).toHaveURL(
    /complaint\/detail\?type=content_violation.*&workId=task_\d+&model=gpt_image&blocked=1/,
  )
})

test('a kind stays chosen on other pages and after a reload, and a work is shared by its link', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'samples' })
  await page.goto(works)
  await openTab(page, '图文')
  await page.getByRole('button', { name: '生图改图' }).click()
  await expect(card(page, '奶油风客厅')).toBeHidden()
  await page.getByRole('button', { name: '问题反馈' }).first().click()
  await expect(page).toHaveURL(/complaint/)
  await page.goBack()
  await page.reload()
  await expect(page.getByRole('button', { name: '生图改图' })).toHaveAttribute('aria-pressed', 'true')
  // The pressed button alone would not show that the list is filtered by it, so a work of another
  // kind is looked for again after the reload.
  await expect(card(page, '奶油风客厅')).toBeHidden()

  await card(page, '戴围巾').getByRole('button', { name: '戴围巾' }).click()
  await inSheet(page).getByRole('button', { name: '分享' }).click()
  await expect(page.getByText('链接已复制')).toBeVisible()
})

test('on a small phone the sheet scrolls, and what lies in it keeps its size', async ({ page, account }) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await account.signIn({ works: 'samples' })
  await page.goto(works)
  await openTab(page, '图文')
  const title = '油皮亲妈！这瓶精华我回购了三次'
  await card(page, title).getByRole('button', { name: title }).click()
  const sheet = inSheet(page)
  const picture = sheet.getByRole('button', { name: '查看大图' }).first()
  await expect(picture).toBeInViewport({ ratio: 1 })
  // Content squeezed to fit the sheet would still count as visible, so the heights of picture and
  // heading are measured.
  expect((await picture.boundingBox())!.height).toBeGreaterThan(150)
  expect((await sheet.getByRole('heading', { name: title }).boundingBox())!.height).toBeGreaterThan(20)
  await sheet.getByText('#护肤').scrollIntoViewIfNeeded()
  await expect(sheet.getByText('#护肤')).toBeInViewport({ ratio: 1 })
})

test('two works stand side by side, a reason stands whole, and a picture opens in its own shape', async ({
  page,
  account,
}) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await account.signIn()
  const reason =
    '参考图的人脸被头发和墨镜挡住了一大半，请换一张正面、清晰、没有遮挡的照片后重试。40 积分已退回'
  const failed = { id: 9, status: 'failed', title: '把产品放进雪山', model_code: 'banana', error_msg: reason }
  const tall = { result_url: '/uploads/sample/ink.webp', created_at: '2026-05-18 14:20:00' }
  const ink = { id: 8, status: 'success', title: '水墨山水', model_code: 'banana', ...tall }
  // The list is written out here, so that the two cards and their order are known: the finished
  // work first, then the failed one with its long reason.
  await account.order('Video.History', { answer: { list: [ink, failed] } })
  await page.goto(`${works}?tab=image`)
  const boxOf = async (title: string) => (await card(page, title).boundingBox())!
  const [left, right] = [await boxOf(ink.title), await boxOf(failed.title)]
  // The same top and width mean one row with equal columns. The next line adds that the right card
  // begins beyond the left one's edge.
  expect([right.y, right.width]).toEqual([left.y, left.width])
  expect(right.x).toBeGreaterThan(left.x + left.width)
  const text = page.getByText(reason)
  // The range measures the words themselves, which can reach beyond the box of their element.
  // Words that end at 300 above a button that begins at 296 are covered; if both are 300, they
  // just touch.
  const isCovered = await text.evaluate((element) => {
    const words = document.createRange()
    words.selectNodeContents(element)
    const button = element.parentElement!.querySelector('button')!
    return words.getBoundingClientRect().bottom > button.getBoundingClientRect().top
  })
  expect(isCovered).toBe(false)

  await card(page, ink.title).getByRole('button', { name: ink.title }).click()
  const picture = inSheet(page).getByRole('button', { name: '查看大图' })
  await expect
    .poll(async () => {
      const { width, height } = (await picture.boundingBox())!
      const shape = await picture
        .locator('img')
        .evaluate((image: HTMLImageElement) => image.naturalWidth / image.naturalHeight)
      // Until the picture has loaded, its natural size is 0 by 0 and the shape NaN, which is never
      // less than 0.02, so the poll goes on. Afterwards the limit leaves room for rounding: 200 by
      // 299 instead of 200 by 300 differs by about 0.002.
      return Math.abs(width / height - shape)
    })
    .toBeLessThan(0.02)

  // The preview's code comes late, and its styles move nothing.
  const save = card(page, ink.title).getByText('下载')
  const place = await save.boundingBox()
  await picture.click()
  await expect(page.getByRole('dialog', { name: '图片预览' })).toBeVisible()
  expect(await save.boundingBox()).toEqual(place)
})

test('the chosen kind and the way to more of them stay in sight', async ({ page, account }) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await account.signIn({ works: 'samples' })
  await page.goto(works)
  const more = page.getByRole('button', { name: '更多', exact: true })
  for (const name of ['海螺视频', '漫画推文']) {
    await more.click()
    await page.getByRole('button', { name, exact: true }).click()
    // Fonts differ by a part of a pixel.
    await expect(page.getByRole('button', { name, pressed: true })).toBeInViewport({ ratio: 0.99 })
    await expect(more).toBeInViewport({ ratio: 0.99 })
  }
})

test('a tab answers at once, although another one still loads', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  // 30 seconds are longer than the 20 that an expectation waits, so the song can't pass by waiting
  // for the slow list.
  await account.order('Video.History', { delay: 30_000 })
  await page.goto(works)
  await openTab(page, '音乐')
  await expect(page.getByText('晚风经过第七街')).toBeVisible()
})

test('a drama that is not finished goes on where it was, without a question', async ({ page, account }) => {
  await account.signIn({ works: 'drama' })
  await page.goto(works)
  await openTab(page, '短剧')
  await card(page, '阿铁只记得一片湖').getByRole('button', { name: '阿铁只记得一片湖' }).click()
  await expect(inSheet(page).getByRole('button', { name: '分享' })).toBeHidden()
  await inSheet(page).getByRole('button', { name: '继续创作' }).click()
  await expect(page.getByRole('heading', { name: '分镜脚本' })).toBeVisible()
})

test('of 5,000 works only those near the screen exist', async ({ page, account }) => {
  await account.signIn({ works: 5000 })
  await page.goto(works)
  // The text also fits 10, 100 and others that begin with 1, hence the first of them.
  await expect(card(page, '湖面上的晨雾慢慢散开 1').first()).toBeVisible()
  const scroller = page.locator('.shell-page__scroll').last()
  // The browser limits scrollTop to the largest possible value, so the full height leads to the
  // very end.
  await scroller.evaluate((element) => (element.scrollTop = element.scrollHeight))
  await expect(card(page, ' 5000')).toBeVisible()
  // Counted once the last work is in sight, so cards passed on the way must be gone as well.
  expect(await page.locator('.works-card').count()).toBeLessThan(50)
})

test('a picture that was ordered meanwhile stands there on the way back', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto(works)
  // From here on the test moves by taps alone, without a reload. The card at the end shows that
  // the list did not stay as empty as it was here.
  await expect(page.getByText('暂无生成记录')).toBeVisible()
  await tab(page, '首页').click()
  await onTop(page).getByRole('button', { name: '文字生图' }).first().click()
  await onTop(page).getByRole('textbox').first().fill('海边的灯塔')
  await tap(page, /^立即生成/)
  await tap(page, '继续生成')
  await tap(page, '返回')
  await tab(page, '作品').click()
  await expect(card(page, '海边的灯塔')).toBeVisible()
})
