/*
 * Follows a shared work from its owner to somebody who opens the link, and covers what the visitor
 * may see, play and make from it. In the first group the owner's page and the visitor's page live
 * in separate browser contexts, each with its own account helper. Works come either from the
 * owner's samples, through a link copied to the clipboard, or from answers ordered for Video.Share
 * before the page is opened. The last two tests stay with one signed-in user: one opens a shared
 * work after the login has ended, the other proposes a work as a template.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { accountFor, type TestAccount } from './account'
import { expect, test } from './fixtures'
import { onTop, openAbove } from './steps'

/** Copies the link to a work, as its owner would. */
async function linkTo(page: Page, tab: string, title: string) {
  await page.goto('/h5/#/pages/works/index')
  await page.getByRole('tab', { name: tab }).click()
  await page.locator('.works-card', { hasText: title }).getByRole('button', { name: title }).click()
  const sheet = page.getByRole('dialog', { name: '作品详情' })
  await sheet.getByRole('button', { name: '分享' }).click()
  // The clipboard is read only after this notice; before it, the link of an earlier call might
  // still be there.
  await expect(page.getByText('链接已复制')).toBeVisible()
  // Closes the sheet so that the same page is free for another link.
  await sheet.getByRole('button', { name: '关闭' }).click()
  return page.evaluate(() => navigator.clipboard.readText())
}

test.describe('somebody without an account', () => {
  // Filled anew before each test, so no test inherits the visitor of another.
  let theirs: BrowserContext
  let visitor: Page
  let service: TestAccount

  test.beforeEach(async ({ browser, baseURL, context, account }) => {
    // Needed by linkTo, which reads the copied link back from the owner's clipboard.
    await context.grantPermissions(['clipboard-read', 'clipboard-write'])
    await account.signIn({ works: 'samples' })
    // A context of its own shares no cookies or storage with the owner's, so the owner's login
    // doesn't reach the visitor.
    theirs = await browser.newContext({ baseURL })
    service = await accountFor(theirs, baseURL!)
    visitor = await theirs.newPage()
  })
  // This context was opened by hand, so it's closed by hand; its page goes with it.
  test.afterEach(() => theirs.close())

  test('plays a video that was shared, and makes one of their own from it', async ({ page }) => {
    await visitor.goto(await linkTo(page, '视频', '落日下帆船'))
    await visitor.getByRole('button', { name: '播放' }).click()
    // Asks the video element itself, as a changed button alone wouldn't prove that it plays. The
    // poll allows for the time that starting takes.
    await expect
      .poll(() => visitor.locator('video').evaluate((video: HTMLVideoElement) => !video.paused))
      .toBe(true)

    await visitor.getByRole('button', { name: '创作同款' }).click()
    await expect(onTop(visitor).locator('textarea').first()).toHaveValue(/落日下帆船/)
    const sent = await service.requests('Video.Share')
    // Comparing the whole list also fixes the count: the work was asked for once, successfully,
    // and making one's own from it didn't ask again.
    expect(sent.map(({ status }) => status)).toEqual([200])
  })

  test('hears a song with its text, and reads a note', async ({ page }) => {
    await visitor.goto(await linkTo(page, '音乐', '晚风经过第七街'))
    await expect(visitor.getByRole('list', { name: '歌词' })).toContainText('不赶时间')
    await visitor.getByRole('button', { name: '播放' }).click()
    await expect(visitor.getByRole('button', { name: '暂停' })).toBeVisible()
    await visitor.getByRole('button', { name: '创作同款' }).click()
    await expect(visitor).toHaveURL(/music/)
    await visitor.goBack()
    // The pause button is still there on the way back, so the visit to the music studio didn't
    // stop the song.
    await expect(visitor.getByRole('button', { name: '暂停' })).toBeVisible()

    await visitor.goto(await linkTo(page, '图文', '油皮亲妈'))
    await expect(visitor.getByText('夏天脸不油的秘密')).toBeVisible()
    await expect(visitor.getByText('登录')).toHaveCount(0)
  })

  test('makes a song like one that was shared', async ({ page, account }) => {
    await account.speed(100)
    await visitor.goto(await linkTo(page, '音乐', '清晨的咖啡馆'))
    await visitor.getByRole('button', { name: '创作同款' }).click()
    await expect(onTop(visitor).getByRole('radio', { name: '纯音乐' })).toBeChecked()
    await expect(onTop(visitor).getByRole('textbox', { name: '歌曲描述' })).toHaveValue('清晨的咖啡馆')
  })

  test('makes a film like one that was shared, at its length, or a copy of the same video', async () => {
    const film = { id: 7, task_id: 't7', status: 'success', project_code: 'hotcopy', film_status: 'success' }
    // Three planned parts have to come back as the choice of 15 seconds, which is five seconds a
    // part.
    const own = {
      ...film,
      model_code: 'hotcopy_work',
      request_params: { plan_input: { idea: '小镇的一天' } },
      plan_total: 3,
      film_facts: { role: '长发，米白针织衫' },
      film_image_roles: { role: ['/uploads/sample/girl.webp'], product: ['/uploads/sample/serum.webp'] },
    }
    // The finished film and the video it was copied from are separate fields, and the checks below
    // depend on which of them reaches the visitor.
    const copyOf = (video_url: string) => ({
      ...film,
      model_code: 'hotcopy',
      film_url: '/uploads/film.mp4',
      request_params: { video_url },
    })
    const makeLike = async (work: object) => {
      // The answer is ordered before the page that asks for it opens. Every work here has the id 7
      // and so the same address, which is why the start page comes in between.
      await service.order('Video.Share', { answer: { list: [work] } })
      await visitor.goto('/h5/')
      await openAbove(visitor, '/h5/#/pages/works/share-detail?id=7')
      await visitor.getByRole('button', { name: '创作同款' }).click()
    }
    await makeLike(own)
    await expect(onTop(visitor).getByRole('textbox', { name: '创作需求' })).toHaveValue('小镇的一天')
    await expect(onTop(visitor).getByRole('radio', { name: '15 秒' })).toBeChecked()
    await expect(onTop(visitor).getByRole('textbox', { name: '人物' })).toHaveValue('长发，米白针织衫')
    // Photos of people and uploaded videos are their author's alone.
    await expect(onTop(visitor).locator('.uploads img')).toHaveCount(1)
    // An uploaded source is withheld and the finished film takes its place; a source that is a web
    // link, as in the next case, is passed on as it is.
    await makeLike(copyOf('/uploads/private.mp4'))
    await expect(onTop(visitor).getByRole('textbox')).toHaveValue(/film\.mp4$/)
    await makeLike(copyOf('https://v.test/cat'))
    await expect(onTop(visitor).getByRole('textbox')).toHaveValue('https://v.test/cat')
    await expect(visitor.getByRole('dialog')).toHaveCount(0)
  })

  test('sees nothing of a work that was blocked since', async () => {
    const work = { id: 7, title: '明星同款海报', status: 'success', result_url: '/uploads/sample/girl.webp' }
    // The answer still carries the title and the picture, so it's up to the page not to show them.
    await service.order('Video.Share', { answer: { list: [{ ...work, is_blocked: '1' }] } })
    await visitor.goto('/h5/#/pages/works/share-detail?id=7')
    await expect(visitor.getByText('已被平台拦截，无法查看。')).toBeVisible()
    await expect(visitor.getByText(work.title)).toHaveCount(0)
    await expect(visitor.getByRole('button', { name: '创作同款' })).toHaveCount(0)
  })

  test('reads that a video is gone', async () => {
    const [result_url, cover_url] = ['/uploads/sample/gone.mp4', '/uploads/sample/gone.webp']
    const work = { id: 7, title: '湖面上的晨雾', status: 'success', result_url, cover_url }
    await service.order('Video.Share', { answer: { list: [work] } })
    await visitor.goto('/h5/#/pages/works/share-detail?id=7')
    // The work is answered as a success, so this notice has to come from the video and not from
    // the status.
    await expect(visitor.getByText('视频链接已过期，无法播放')).toBeVisible()
  })

  test('can ask again after a lost connection, and keeps what is in sight', async () => {
    const work = { id: 7, title: '湖面上的晨雾', status: 'processing', progress: 40 }
    // The three orders are used up in turn: the first load is lost, the reload gets the work at
    // 40%, and the refresh is lost again.
    await service.order('Video.Share', { drop: true })
    await service.order('Video.Share', { answer: { list: [work] } })
    await service.order('Video.Share', { drop: true })
    await visitor.goto('/h5/#/pages/works/share-detail?id=7')
    await visitor.getByRole('button', { name: '重新加载' }).click()
    await expect(visitor.getByText('生成中 (40%)')).toBeVisible()
    await visitor.getByRole('button', { name: '刷新状态' }).click()
    await expect(visitor.getByText('网络请求失败，请稍后再试')).toBeVisible()
    // The failed refresh must leave the loaded work on the screen and not replace it with an error
    // page.
    await expect(visitor.getByText(work.title)).toBeVisible()
  })
})

test('a login that has ended does not stand between a user and a shared work', async ({ page, account }) => {
  await account.signIn()
  const work = { id: 7, title: '湖面上的晨雾', status: 'success', result_url: '/uploads/sample/lake.webp' }
  await account.order('Video.Share', { expire: true })
  // Serves the second request. The test presses nothing in between, so the page has to ask again
  // by itself once the login has expired.
  await account.order('Video.Share', { answer: { list: [work] } })
  await page.goto('/h5/#/pages/works/share-detail?id=7')
  await expect(page.getByRole('heading', { name: work.title })).toBeVisible()
})

test('a finished work is proposed as a template with a still, and its page outlives a reload', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'samples' })
  await page.goto('/h5/#/pages/works/index')
  const title = '小猫玩偶抬头看镜头'
  await page.locator('.works-card', { hasText: title }).getByRole('button', { name: title }).click()
  await page.getByText('查看完整详情').click()
  await page.getByRole('button', { name: '分享至平台' }).click()
  await page.getByRole('button', { name: '确认分享' }).click()
  await expect(page.getByText('已提交，等待审核')).toBeVisible()
  const [request] = await account.requests('TemplateLevel.userUpload')
  // The still has to be a picture of its own, sent next to the video, as the two patterns demand
  // different file endings.
  expect(request!.body).toMatchObject({
    prompt: title,
    video_url: expect.stringMatching(/mp4$/),
    first_frame_url: expect.stringMatching(/webp$/),
  })

  // The address of this page names no work, so after a reload the page has to recover it from what
  // it kept.
  await page.reload()
  await expect(page.getByText(title)).toBeVisible()

  // Closed, it leaves nothing to whoever opens its address.
  await page.goBack()
  await page.goto('/h5/#/pages/works/detail')
  await expect(page.getByText('数据加载失败')).toBeVisible()
  // With nothing left to show, the page also leads back to the list of works.
  await expect(page).toHaveURL(/works\/index/)
})
