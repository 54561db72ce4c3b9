/*
 * Opens the web client under /h5/ and checks that addresses, reloads, the back button and slow or
 * missing script files lead to a usable page. The addresses to walk through are read from
 * src/routes.ts as text, so a route added there gets visited without a change here. Network
 * trouble is staged with page.route handlers that abort a request, answer it with 404 or hold it
 * until a promise resolves. A handler has to be in place before the step that asks for its file.
 * The tests on taps measure buttons first and then tap by coordinates, because the second tap is
 * meant for the spot and not for the button.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from './fixtures'
import { onTop, openAbove, runAhead, stopClock, tab, tap, untilOn } from './steps'

test.use({ contextOptions: { reducedMotion: 'no-preference' } })

/**
 * The lookbehind admits only lines that start with two spaces and a quote, and leaves both out of
 * the match: a line "  'pages/image/banana'" gives pages/image/banana. Entries with another
 * indentation are passed over, and with no match at all the map call throws on null.
 */
const routes = readFileSync('src/routes.ts', 'utf8')
  .match(/(?<=^ {2}')pages\/[^']+/gm)!
  // Without a work it goes back at once.
  .map((route) => (route.endsWith('/allroundWorkspace') ? `${route}?task_id=1` : route))

/** Pages that one test walks through; the tests run side by side. */
const stretch = 20
// With 45 routes, first would be 0, 20 and 40, which makes tests of 20, 20 and 5 pages.
for (let first = 0; first < routes.length; first += stretch) {
  const walk = routes.slice(first, first + stretch)
  test(`every page from ${walk[0]} on opens from its address, and a reload stays there`, async ({
    page,
    account,
  }) => {
    // The limit grows with the walk: 20 pages get 300 seconds, and a shorter last stretch gets
    // less.
    test.setTimeout(walk.length * 15_000)
    await account.signIn() // The user centre leads visitors to the login.
    await page.goto('/h5/')
    const seesPage = async (route: string) => {
      // The route serves as the message, so a failure names its page. The address is read once and
      // without retries, so it has to come after the wait for a page that is no longer busy.
      await expect(onTop(page).locator('.ui-page:not([aria-busy])'), route).toBeVisible()
      expect(page.url()).toContain(`#/${route}`)
    }
    for (const route of walk) {
      // Only the part behind the # changes, so the browser keeps the document and the running app
      // has to follow the address by itself. A real start from an address happens once per walk,
      // at the reload of its last page.
      await page.goto(`/h5/#/${route}`)
      await seesPage(route)
    }
    await page.reload()
    await seesPage(walk.at(-1)!)
  })
}

test('an address without a page opens home, and so does the way back from a page that fails', async ({
  page,
}) => {
  // Every plain object inherits a property called constructor, so a page looked up by name in one
  // would seem to exist here.
  await page.goto('/h5/#/constructor')
  await expect(page.getByRole('heading', { name: '拾光创作' })).toBeVisible()
  // Leaving the document makes the next goto a full load instead of a mere change behind the #, so
  // the failing page is also the first one, with no page of the app behind it.
  await page.goto('about:blank')
  await page.route(/\/banana-/, (route) => route.abort())
  await page.goto('/h5/#/pages/image/banana')
  await page.getByRole('button', { name: '返回首页' }).click()
  await expect(page.getByRole('heading', { name: '拾光创作' })).toBeVisible()
})

test('on a slow network a tap leads from page to page, never to a blank one', async ({ page, account }) => {
  // A promise runs its function at once, so deliver is already the real resolver when the first
  // request arrives. Requests made before the call wait for it, and later ones pass straight
  // through.
  let deliver = () => {}
  const delivery = new Promise<void>((resolve) => (deliver = resolve))
  await page.route(/\/(user|wanxiang)-[^/]*js$/, (route) => delivery.then(() => route.continue()))
  await account.signIn()
  await page.goto('/h5/')
  const outline = onTop(page).locator('.ui-page[aria-busy]')
  const home = page.getByRole('heading', { name: '拾光创作' })

  await tap(page, '图生视频')
  // The short limit insists that home is in sight right after the tap, while the file of the next
  // page is still held back.
  await expect(home).toBeVisible({ timeout: 300 })
  await expect(outline).toBeVisible()
  await tap(page, '返回')
  await expect(outline).toHaveCount(0)

  await tab(page, '我的').click()
  // Only visible bars are counted, so a bar that a hidden page keeps in the document does no harm,
  // but two on screen or none would fail.
  await expect(page.locator('.ui-tabbar').filter({ visible: true })).toHaveCount(1)
  await expect(outline).toBeVisible()
  await expect(tab(page, '我的')).toHaveAttribute('aria-current', 'page')
  deliver()
  await expect(page.getByRole('button', { name: '设置' })).toBeVisible()
})

test('a page whose code did not arrive can be asked for again', async ({ page }) => {
  // Starting on another page loads the app first, so the aborted file belongs to a page change
  // within the running app.
  await page.goto('/h5/#/pages/works/index')
  await page.route(/\/banana-/, (route) => route.abort())
  await page.goto('/h5/#/pages/image/banana')
  await expect(page.getByText('页面加载失败')).toBeInViewport()
  // With the handler still in place, the retry would be aborted like the first attempt.
  await page.unroute(/\/banana-/)
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByRole('textbox', { name: '图片描述' })).toBeVisible()
})

test('a tab page whose code did not arrive still leads to the other tabs', async ({ page }) => {
  await page.route(/\/works-[^/]*js$/, (route) => route.abort())
  await page.goto('/h5/#/pages/works/index')
  await expect(page.getByText('页面加载失败')).toBeInViewport()
  await tab(page, '首页').click()
  await expect(page.getByRole('heading', { name: '拾光创作' })).toBeVisible()
})

test('a page whose code never arrives says so, and opens should it come after all', async ({ page }) => {
  // The played clock has to be there before the page loads, or timers that the app sets at its
  // start would run on real time.
  await page.clock.install()
  let deliver = () => {}
  const delivery = new Promise<void>((resolve) => (deliver = resolve))
  await page.route(/\/banana-[^/]*js$/, (route) => delivery.then(() => route.continue()))
  await page.goto('/h5/#/pages/image/banana')
  await runAhead(page, expect(page.getByText('页面加载失败')).toBeVisible())
  // Nobody presses 重试 here: the late file alone has to replace the message with the page.
  deliver()
  await expect(page.getByRole('textbox', { name: '图片描述' })).toBeVisible()
  await expect(page.getByText('页面加载失败')).toBeHidden()
})

test('whoever goes back and forward at once finds what they have typed', async ({ page }) => {
  await page.goto('/h5/#/pages/works/index')
  // Back returns to this entry, so the app must have written its pages into history.state before
  // the test moves on.
  await page.waitForFunction(() => history.state?.pages)
  await page.goto('/h5/#/pages/image/banana')
  const prompt = onTop(page).getByRole('textbox', { name: '图片描述' })
  await prompt.fill('海边的猫')
  // The listener is set before the step back that triggers it. It works once, because going
  // forward fires popstate too and would otherwise start another round.
  await page.evaluate(() => {
    // A browser that has not gone back yet has nothing to go forward to.
    addEventListener('popstate', () => setTimeout(() => history.forward(), 60), { once: true })
    history.back()
  })
  // The text is in the field before the trip back has even begun, so a check made at once would
  // pass without proving anything.
  await page.waitForTimeout(500)
  await expect(prompt).toHaveValue('海边的猫')
})

test('a reload for code that an update took away is asked about before it costs a typed text', async ({
  page,
}) => {
  await page.goto('/h5/#/pages/image/banana')
  const prompt = page.getByRole('textbox', { name: '图片描述' })
  await prompt.fill('海边的猫')
  // The question must not need a file that is gone as well.
  await page.route(/\/assets\/.*js$/, (route) => route.fulfill({ status: 404 }))
  // Scripts not loaded by now answer 404, so whatever this tap fetches on demand fails. The retry
  // then has to ask first, and 暂不 declines the reload.
  await page.getByRole('button', { name: '立即生成' }).click()
  await page.getByRole('button', { name: '重试' }).click()
  await page.getByRole('button', { name: '暂不' }).click()
  await expect(prompt).toHaveValue('海边的猫')
})

test('the start page of an earlier version, whose files are gone, gives way to the new one', async ({
  page,
}) => {
  // Counts how often the start page is navigated to. Up to the first start the dialogs file is
  // missing, and from the second one on it is delivered.
  let starts = 0
  await page.route(/\/ShellDialogs-/, (route) =>
    starts > 1 ? route.continue() : route.fulfill({ status: 404 }),
  )
  await page.route('/h5/', (route) => {
    // A request for the start page that is no navigation comes from a script. Its answer names
    // index-new.js, as the page of a newer build would.
    if (!route.request().isNavigationRequest()) return route.fulfill({ body: 'index-new.js' })
    starts++
    return route.continue()
  })
  await page.goto('/h5/')
  // The test navigates once, so the second start has to be the app's own reload.
  await expect.poll(() => starts).toBe(2)
  await expect(page.locator('.shell-dialogs')).toBeAttached()
})

test.describe('the pages behind the one in view', () => {
  // Leaves three pages on top of each other: works, demo with its query, and banana in view. The
  // tests below go back through them in that order.
  test.beforeEach(async ({ page }) => {
    await page.goto('/h5/#/pages/works/index')
    await openAbove(page, '/h5/#/pages/demo/index?x=1')
    await page.getByRole('button', { name: '图片创作' }).click()
    await expect(page).toHaveURL(/banana$/)
  })
  const demo = /demo\/index\?x=1$/

  test('come back as they were left, also by the browser’s button', async ({ page }) => {
    await page.goBack()
    await expect(page).toHaveURL(demo)
    await page.getByRole('button', { name: '文字', exact: true }).click()
    const place = () =>
      onTop(page)
        .locator('.shell-page__scroll')
        .evaluate((box) => box.scrollTop)
    await page.getByRole('button', { name: '图片创作' }).scrollIntoViewIfNeeded()
    // The position is read after scrolling the button into view, because the click would otherwise
    // do that scrolling itself and make the value outdated.
    const before = await place()
    await page.getByRole('button', { name: '图片创作' }).click()
    await tap(page, '返回')
    await expect(page).toHaveURL(demo)
    // A page that was never scrolled would come back at 0 in any case, so the comparison needs a
    // position above that.
    expect(before).toBeGreaterThan(0)
    await expect.poll(place).toBe(before)
  })

  test('are still there after a reload', async ({ page }) => {
    await page.reload()
    await page.getByRole('button', { name: '返回' }).click()
    await expect(page).toHaveURL(demo)
    await expect(page.getByRole('heading', { name: '功能演示' })).toBeVisible()
    await page.goBack()
    await expect(page).toHaveURL(/works\/index$/)
  })

  test('are closed by a switch to a tab page, which the back button leaves', async ({ page }) => {
    await page.goBack()
    await page.getByRole('button', { name: '首页' }).click()
    await expect(page).toHaveURL(/pages\/index\/index$/)
    // One step back has to reach the blank page from before the app, so neither demo nor works may
    // have kept an entry in the history.
    await page.goBack()
    await expect(page).toHaveURL('about:blank')
  })
})

test('a double tap does not press the page that it leads to', async ({ page, account }) => {
  await account.signIn()
  await page.clock.install()
  await page.goto('/h5/#/pages/image/banana')
  await expect(page.getByRole('textbox', { name: '图片描述' })).toBeVisible()
  await page.goto('/h5/#/pages/bill/order')
  await page.goto('/h5/#/pages/bill/point')
  const button = onTop(page).filter({ hasText: '我的积分' }).getByRole('button', { name: '返回' })
  // A trial click waits until the button stands still and can be hit, but does not press it, so
  // the box measured next is the final one.
  await button.click({ trial: true })
  const back = (await button.boundingBox())!
  await stopClock(page)
  await page.touchscreen.tap(back.x + 10, back.y + 10)
  await expect(page).toHaveURL(/bill\/order$/)
  // With the clock stopped, no time has passed for the page, and this tap lands 4 pixels right and
  // 2 below the first. It must not press the back button of the order page. Once 500 ms have run,
  // the same spot works again and leads to banana.
  await page.touchscreen.tap(back.x + 14, back.y + 12)
  await page.clock.runFor(500)
  await expect(page).toHaveURL(/bill\/order$/)
  await page.touchscreen.tap(back.x + 10, back.y + 10)
  await expect(page).toHaveURL(/banana$/)
})

test('a mistaken tap is made good at once, while the next page is still on its way', async ({
  page,
  account,
}) => {
  await account.signIn()
  // The handler neither continues nor answers the request, so the file stays on its way for the
  // whole test.
  await page.route(/\/wanxiang-[^/]*js$/, () => undefined)
  await page.clock.install()
  await page.goto('/h5/')
  const works = (await tab(page, '作品').boundingBox())!
  await stopClock(page)
  await tap(page, '图生视频')
  // No time has passed since the last tap here either, but this one lands on a tab elsewhere on
  // the screen, so it must count.
  await page.touchscreen.tap(works.x + 20, works.y + 20)
  await expect(page).toHaveURL(/works\/index$/)
  await page.clock.runFor(500)
  await expect(tab(page, '作品')).toHaveAttribute('aria-current', 'page')
})

test('a double tap on an open work meets no tab beneath it, while the next page is still on its way', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'samples' })
  let deliver = () => {}
  const delivery = new Promise<void>((resolve) => (deliver = resolve))
  await page.route(/\/allroundWorkspace-[^/]*js$/, (route) => delivery.then(() => route.continue()))
  await page.goto('/h5/#/pages/works/index')
  await page.getByRole('button', { name: '一只小猫的城市旅行' }).click()
  const open = page.getByRole('dialog').getByRole('button', { name: '进入制作台' })
  await open.click({ trial: true })
  const { x, y, width, height } = (await open.boundingBox())!
  // The second tap goes to the same spot by coordinates, where the dialog may have closed by then
  // and bared what lies beneath.
  for (const _ of [1, 2]) await page.touchscreen.tap(x + width / 2, y + height / 2)
  await expect(page).toHaveURL(/allroundWorkspace/)
  // Gives a wrongly pressed tab time to show its effect before the held file is let through.
  await page.waitForTimeout(500)
  deliver()
  await expect(onTop(page).getByRole('button', { name: '下载成片' })).toBeVisible()
})

test('the back button closes what lies open on a tab page before it leaves the app', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/')
  const preview = page.getByRole('dialog')
  // Placeholders look like templates, and open nothing.
  const template = page.getByRole('tabpanel').locator('.ui-tpl').first()
  async function openPreview() {
    await template.click()
    await expect(preview).toBeVisible()
    await untilOn(page, 2)
  }

  await openPreview()
  await page.goBack()
  await expect(preview).toBeHidden()

  await openPreview()
  // The reload comes while the preview is open. A single step back must then leave the app instead
  // of stopping at an entry left over from the preview.
  await page.reload()
  await expect(template).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})
