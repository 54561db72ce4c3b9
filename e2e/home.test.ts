/*
 * Checks the home page as a new user, a signed-in user and a user whose service fails would meet
 * it: opening and paying for templates, loading the list page by page, and refreshing the cards.
 * Failures come from aborted routes or from answers ordered through the account, and recorded
 * requests show how often something was loaded. Such failures are set up just before the step they
 * should hit, because an earlier request would otherwise meet them.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { runAhead, tab } from './steps'

const templates = 'PromptTemplate.GetPublicList'
const cards = 'Tenant.GetAdCards'

const card = (page: Page, title: string) => page.getByRole('article').filter({ hasText: title })
/** Cards out of view may change their column meanwhile, and a list that has just come is not as long yet. */
const goTo = (page: Page, title: string) =>
  expect(async () => {
    await card(page, title).evaluate((element) => element.scrollIntoView())
    // The short limit lets toPass scroll again soon when the card has moved, instead of waiting
    // out the default time on a stale position.
    await expect(card(page, title)).toBeInViewport({ timeout: 500 })
  }).toPass()
/** The button that uses a template at once. */
const useTemplate = (page: Page, title: string) => card(page, title).getByRole('button', { name: '做同款' })

test('a new user reads the privacy policy over a page that is already there', async ({ page }) => {
  await page.goto('/h5/')
  await expect(page.getByRole('dialog')).toContainText('隐私政策提示')
  await page.getByRole('button', { name: '同意', exact: true }).click()
  await page.getByRole('button', { name: '水墨江山动起来', exact: true }).click()
  await page.getByRole('button', { name: '一键生成同款' }).click()
  // Nobody has signed in here, so using the template has to end at the login page.
  await expect(page).toHaveURL(/user\/login$/)
})

test('a template brings its prompt to the studio', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/')
  await page.getByRole('button', { name: '水墨山水壁纸', exact: true }).click()
  await page.getByRole('button', { name: '一键生成同款' }).click()
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(page.getByRole('textbox')).toHaveValue(/^水墨山水，红日/)
})

test('a template whose preview comes late or not at all says so, and going back cancels it', async ({
  page,
  account,
}) => {
  await account.signIn()
  let isGone = true
  let deliver = () => {}
  // The executor runs at once, so deliver already resolves this promise before a request can wait
  // on it.
  const delivery = new Promise<void>((resolve) => (deliver = resolve))
  await page.route(/for-banana-.*js$/, async (route) => {
    // The flag is read for each request, so one route first fails the script and later, with
    // isGone false, holds it until deliver is called.
    if (isGone) return route.abort()
    await delivery
    return route.continue()
  })
  await page.goto('/h5/')
  const template = page.getByRole('button', { name: '水墨山水壁纸', exact: true })
  await template.click()
  await expect(page.getByText('加载失败，请重试')).toBeVisible()

  isGone = false
  await template.click()
  await expect(page.getByText('加载中...')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('已取消')).toBeVisible()
  deliver()
  // Leaves time for the late script to arrive. Without the pause the count of 0 would be met
  // before a cancelled dialog had a chance to open.
  await page.waitForTimeout(300)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await template.click()
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('a paid template gives its prompt only to who pays, and is paid for once', async ({ page, account }) => {
  await account.signIn({ points: 30 })
  await page.goto('/h5/')
  const title = '清新人像写真'
  // Refuses the purchase that the second attempt confirms; the first attempt is cancelled by the
  // user.
  await account.order('TemplateLevel.checkUse', { refuse: { code: 500, text: '忙' } })

  await useTemplate(page, title).click()
  await page.getByRole('button', { name: '取消' }).click()
  await useTemplate(page, title).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  // Enters the studio by its ordinary button to see that the refused template left no prompt there
  // and took none of the 30 points.
  await page.getByRole('button', { name: '文字生图' }).click()
  await expect(page.getByRole('textbox')).toHaveValue('')
  expect(await account.points()).toBe(30)

  await page.goBack()
  await useTemplate(page, title).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('textbox')).toHaveValue(/^自然光人像写真/)
  // The price is 15, so 30 becomes 15. The third use asks for no confirmation and must leave it
  // there.
  expect(await account.points()).toBe(15)

  await page.goBack()
  await expect(card(page, title)).toContainText('已购')
  await useTemplate(page, title).click()
  await expect(page.getByRole('textbox')).toHaveValue(/^自然光人像写真/)
  expect(await account.points()).toBe(15)
})

test.describe('without the service', () => {
  // Shared because unroute finds a route by the pattern it was set with.
  const service = /\/\?s=/
  test.beforeEach(async ({ page, account }) => {
    await account.signIn()
    await page.route(service, (route) => route.abort())
  })

  test('the page fills by itself once it answers', async ({ page }) => {
    await page.goto('/h5/')
    // Lets the first requests fail before the service returns; the page must then recover without
    // a click or a reload.
    await page.waitForTimeout(1000)
    await page.unroute(service)
    await expect(page.getByRole('button', { name: '文字生图' })).toBeVisible()
    await expect(page.getByRole('article').first()).toBeVisible()
  })

  test('the page says so after a while, however often, and tries again', async ({ page }) => {
    // Installed before the page opens, so that the timers the page starts run on the controlled
    // clock.
    await page.clock.install()
    await page.goto('/h5/')
    const again = page.getByRole('button', { name: '重置并重新加载' })
    for (const _ of [1, 2]) {
      await runAhead(page, expect(again).toBeVisible())
      await again.click()
      // The button has to go before the next round, which would otherwise take the old one for a
      // second failure.
      await expect(again).toBeHidden()
    }
    await page.unroute(service)
    await runAhead(page, expect(page.getByRole('article').first()).toBeVisible())
  })

  test('it shows what the last visit has seen', async ({ page }) => {
    // Lifts the block from beforeEach for one good visit. It is set again before the reload, so
    // what shows then has to come from that visit.
    await page.unroute(service)
    await page.goto('/h5/')
    await expect(card(page, '水墨山水壁纸')).toBeVisible()
    await page.route(service, (route) => route.abort())
    await page.reload()
    await expect(card(page, '水墨山水壁纸')).toBeVisible()
    await expect(page.getByRole('button', { name: 'AI 生图' })).toBeVisible()
  })
})

test('a category that fails offers to try again, and the next page comes before its place is reached', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/')
  await expect(page.getByRole('article').first()).toBeVisible()
  // Ordered only once the first list is there, so the failure falls on the category and not on
  // that list.
  await account.order(templates, { html: true })
  await page.getByRole('tab', { name: '国风' }).click()
  await expect(page.getByText('模板都还在，网络恢复后就能看到')).toBeVisible()
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(card(page, '水墨山水壁纸')).toBeVisible()

  // The next page may be asked for as soon as the list shows.
  await account.order(templates, { html: true })
  await page.getByRole('tab', { name: '热门' }).click()
  await goTo(page, '口红新品台展')
  await page.getByRole('button', { name: '加载失败，点击重试' }).click()
  await goTo(page, '灰猫换新领巾')
  await expect(page.getByText('没有更多了')).toBeVisible()
  const pages = (await account.requests(templates)).map(({ body }) => (body as { page: string }).page)
  // Page 1 is asked for by the first list, the failed category and its retry, then page 2 fails
  // and is retried. Returning to the first tab adds no further 1, so its list was kept.
  expect(pages.slice(0, 5)).toEqual(['1', '1', '1', '2', '2'])
  // From the successful page 2 on, no page may be asked for twice. With seven requests the rest
  // could be 2, 3, 4: three distinct values, and 7 - 4 = 3.
  expect(new Set(pages.slice(4)).size).toBe(pages.length - 4)
})

test('no column of templates ends far above another, whatever stands in them', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/')
  await expect(page.getByRole('article').first()).toBeVisible()
  const gap = () =>
    page.getByRole('tabpanel').evaluate((feed) => {
      // Measures the last card of each column, since a layout may stretch the columns themselves
      // to equal height. Bottoms at 1900 and 1700 give a gap of 200, which passes. Both columns
      // need at least one card.
      const ends = [...feed.children].map(
        (column) => [...column.querySelectorAll('article')].at(-1)!.getBoundingClientRect().bottom,
      )
      return Math.abs(ends[0]! - ends[1]!)
    })
  await expect.poll(gap).toBeLessThan(250)
  await goTo(page, '口红新品台展')
  // Attached is enough: the text shows that the last page has come, wherever the view has been
  // scrolled to.
  await expect(page.getByText('没有更多了')).toBeAttached()
  await expect.poll(gap).toBeLessThan(250)
})

test('cards that the tenant has changed are loaded once', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/')
  await expect(page.getByRole('button', { name: 'AI 生图' })).toBeVisible()
  // Stores a version that differs from the 2 served below, so the reloaded page finds its cards
  // outdated.
  await page.evaluate(() => localStorage.setItem('KEY_BOT_home_adcards_version', '{"data":"1"}'))
  // Repeated so that later version checks get the same answer too.
  await account.order('Tenant.GetHomeCardsVersion', { answer: { adcards_version: 2 }, times: 9 })
  await page.reload()
  const visits = async () => {
    for (const name of ['作品', '首页', '作品', '首页']) await tab(page, name).click()
  }
  await visits()
  // Counts the requests of both page loads and the change together, and polls because they arrive
  // some time after the tab clicks.
  await expect.poll(async () => (await account.requests(cards)).length).toBe(3)
  await page.clock.install()
  await page.clock.fastForward(11_000)
  await visits()
  // The length below is checked once without retrying, so a surplus request needs this time to be
  // recorded.
  await page.waitForTimeout(300)
  expect(await account.requests(cards)).toHaveLength(3)
})
