/*
 * Checks that making a finished or failed work again brings back what its order was made of:
 * words, pictures, mode, style, voice and price. Most tests either order something first or sign
 * in with sample works, then go to the list of works, press the button for making it again and
 * read the studio that opens. Some order a second time and compare what the service received. The
 * account's points and recorded requests are the evidence that the screen alone can't give.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFromAlbum, onTop, stopClock, tap } from './steps'

async function openWorks(page: Page, tab: string) {
  await page.goto('/h5/#/pages/works/index')
  await page.getByRole('tab', { name: tab }).click()
}
/**
 * Counts pictures that were just chosen and pictures that came back with a work alike, which lets
 * one check serve before and after.
 */
const pictures = (page: Page) => onTop(page).locator('.uploads img')

test('a picture that has failed comes back with all that its order had brought', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'samples' })
  await openWorks(page, '图文')
  const failed = page.locator('.works-card', { hasText: '把产品放进雪山湖边' })
  await failed.getByRole('button', { name: '重新生成' }).click()
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(onTop(page).getByRole('textbox')).toHaveValue('把产品放进雪山湖边')
  await expect(pictures(page)).toHaveCount(2)
  await tap(page, /^立即生成/)
  await tap(page, '查看作品')
  const [order] = await account.requests('Video.Create')
  // The pattern also fixes the order: serum.webp has to stand before lake.webp in the one string
  // that is sent.
  expect(order!.body).toMatchObject({ images: expect.stringMatching(/serum\.webp.*lake\.webp/) })
})

test('a picture made from words costs what it did', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await account.speed(100)
  await page.goto('/h5/#/pages/video/wanxiang?mode=text2image')
  await onTop(page).getByRole('textbox').fill('雪山湖边的猫')
  await tap(page, /^立即生成/)
  await tap(page, '查看作品')
  // No sample works were asked for at the sign-in, so the list holds one card. With several, this
  // click would fail, as Playwright refuses an ambiguous target.
  await page.locator('.works-card').getByRole('button', { name: '更多操作' }).click()
  await page.getByText('制作同款').click()
  await expect(onTop(page).getByRole('radio', { name: '文生图片' })).toBeChecked()
  await expect(onTop(page).getByRole('button', { name: /^立即生成/ })).toContainText('消耗 1 积分')
  await expect(onTop(page).getByRole('textbox')).toHaveValue('雪山湖边的猫')
})

test('a poster comes back with its picture, its style and the name of the shop', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await account.speed(100)
  await page.goto('/h5/#/pages/upstream/create')
  await onTop(page).getByRole('textbox', { name: '画面描述' }).fill('开业海报')
  await chooseFromAlbum(
    onTop(page).getByRole('button', { name: /^添加/ }).first(),
    'stand-in/media/girl.webp',
  )
  await expect(pictures(page)).toHaveCount(1)
  await page.getByRole('radio', { name: '国潮' }).check()
  await onTop(page).getByRole('textbox', { name: '店名' }).fill('小镇咖啡')
  await tap(page, /^立即生成/)
  // Waits until the order is in the list before leaving the page for the works.
  await expect(onTop(page).getByRole('listitem').filter({ hasText: '开业海报' })).toBeVisible()

  await openWorks(page, '图文')
  await page.locator('.works-card').getByRole('button', { name: '更多操作' }).click()
  await page.getByText('制作同款').click()
  await expect(onTop(page).getByRole('textbox', { name: '画面描述' })).toHaveValue('开业海报')
  await expect(pictures(page)).toHaveCount(1)
  await expect(page.getByRole('radio', { name: '国潮' })).toBeChecked()
  await expect(onTop(page).getByRole('textbox', { name: '店名' })).toHaveValue('小镇咖啡')
  await page.waitForTimeout(500) // A second tap in a hurry would belong to the page before.
  await tap(page, /^立即生成/)
  // The first request came from the original poster, the second from the restored form, which
  // shows that the form can be sent as it came back.
  await expect.poll(() => account.requests('Upstream.Submit')).toHaveLength(2)
})

test('an instrumental stays one', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await account.speed(100)
  await openWorks(page, '音乐')
  await page.locator('.works-card').getByRole('button', { name: '清晨的咖啡馆' }).click()
  await tap(page, '制作同款')
  await expect(onTop(page).getByRole('radio', { name: '纯音乐' })).toBeChecked()
  await expect(onTop(page).getByRole('textbox', { name: '歌曲描述' })).toHaveValue('清晨的咖啡馆')
})

test('what waits on a studio is not mixed into a work that is made again, and gives way only to new words', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100, works: 'samples' })
  await page.goto('/h5/#/pages/video/grok')
  const radio = (name: string) => onTop(page).getByRole('radio', { name, exact: true })
  // From here to the choice of five, a draft is left on the studio: words, a picture, the picture
  // mode and a number. None of it may show up in the work that is made again.
  await onTop(page).getByRole('textbox').fill('雪山湖边的猫')
  await radio('图生视频').check()
  await chooseFromAlbum(onTop(page).getByRole('button', { name: '添加图片' }), 'stand-in/media/lake.webp')
  await expect(pictures(page)).toHaveCount(1)
  await radio('5个').check()
  await tap(page, '我的作品')

  const made = page.locator('.works-card', { hasText: '落日下帆船' })
  // Within this test this hides the function of the same name further down. It picks its card by
  // text instead of taking the newest, and it waits for the work's words, so that the checks after
  // it don't read the page too early.
  async function makeAgain() {
    await made.getByRole('button', { name: '更多操作' }).click()
    await page.getByText('制作同款').click()
    await expect(onTop(page).getByRole('textbox')).toHaveValue(/^落日下帆船/)
  }
  await makeAgain()
  await expect(radio('文生视频')).toBeChecked()
  await expect(radio('1个')).toBeChecked()

  await tap(page, '我的作品')
  await page.goto('/h5/#/pages/video/grok')
  // The remade work was left without a change, so the draft is still there with its picture.
  await expect(onTop(page).getByRole('textbox')).toHaveValue('雪山湖边的猫')
  await expect(pictures(page)).toHaveCount(1)

  await page.goto('/h5/#/pages/works/index')
  await makeAgain()
  // Typing is what makes the remade work the new draft: afterwards the studio opens with these
  // words, the text mode and one video, and the old draft has given way.
  await onTop(page).getByRole('textbox').fill('落日下的两只帆船')
  await tap(page, '返回')
  await page.goto('/h5/#/pages/video/grok')
  await expect(onTop(page).getByRole('textbox')).toHaveValue('落日下的两只帆船')
  await expect(radio('文生视频')).toBeChecked()
  await expect(radio('1个')).toBeChecked()
})

/** The newest work. */
async function makeAgain(page: Page) {
  // Needs an order that has just been placed, as that is what offers this button. The new work is
  // expected as the first card.
  await tap(page, '查看作品')
  await page.locator('.works-card').first().getByRole('button', { name: '更多操作' }).click()
  await page.getByText('制作同款').click()
}

test('a narration comes back with its clip, its voice, its music, its subtitles and its price', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await account.speed(100)
  await page.goto('/h5/#/pages/video/comic')
  await onTop(page).getByText('混剪推文').click()
  await onTop(page)
    .getByRole('textbox', { name: '解说文案' })
    .fill('清晨的海边，小猫追着浪花跑来跑去。'.repeat(4))
  // A locator is looked up anew at each use, so this one also finds the button in the studio that
  // opens after the remake.
  const clip = onTop(page).getByRole('button', { name: '水墨山河', exact: true })
  await clip.click()
  await tap(page, '查看全部')
  await page.getByRole('dialog', { name: '选择配音音色' }).getByRole('radio').nth(2).check()
  await tap(page, '确定使用')
  await tap(page, '雨夜钢琴')
  await onTop(page).getByText('打字机').click()
  await tap(page, /^开始混剪/)
  await makeAgain(page)
  await expect(clip).toHaveAttribute('aria-pressed', 'true')
  // What was chosen from lists that are still on their way is not ordered.
  for (const there of ['暂无我的素材', '已选：说书人'])
    await expect(onTop(page).getByText(there)).toBeVisible()
  await tap(page, /^开始混剪/)
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  const [first, second] = await account.requests('AiComic.Create')
  // Comparing whole bodies covers every field at once. The next check makes sure that music and
  // subtitles were in the first order at all, since two bodies that both lack them would be equal
  // too.
  expect(second!.body).toEqual(first!.body)
  expect(first!.body).toMatchObject({ bgm: 'rain', subtitle: expect.stringContaining('typewriter') })
})

test('one video is made again as one, whatever number was chosen last', async ({ page, account }) => {
  await account.signIn({ points: 200 })
  await account.speed(100)
  await page.goto('/h5/#/pages/video/happyhorse')
  const generate = (points: number) =>
    onTop(page).getByRole('button', { name: new RegExp(`^立即生成 消耗 ${points} 积分$`) })
  await onTop(page).getByRole('textbox').fill('海边的猫')
  await onTop(page).getByText('基础设置').click()
  await onTop(page).getByText('3个').click()
  // Three videos cost 180 of the 200 points, or 60 each. The remake must therefore ask for 60,
  // although three was the last number chosen.
  await generate(180).click()
  await makeAgain(page)
  await expect(generate(60)).toBeVisible()
})

test('a double tap on "制作同款" opens the studio, and orders nothing there', async ({ page, account }) => {
  await account.signIn({ points: 100, works: 'samples' })
  await page.clock.install()
  await page.goto('/h5/#/pages/works/index')
  await page.getByRole('button', { name: '落日下帆船' }).first().click()
  const again = page.getByRole('dialog').getByRole('button', { name: '制作同款' })
  // A trial click waits until the button can be pressed but doesn't press it, so the box is
  // measured once the button has come to rest.
  await again.click({ trial: true })
  const { x, y, width, height } = (await again.boundingBox())!
  // Touches a point, not a button: the second touch has to land on whatever lies there by then,
  // where a locator would look for its own button again.
  const touch = () => page.touchscreen.tap(x + width / 2, y + height / 2)
  // With the page's clock stopped, its timers don't move on between the two touches, however long
  // the studio takes to appear.
  await stopClock(page)
  await touch()
  await expect(onTop(page).getByRole('button', { name: /^立即生成/ })).toBeVisible()
  await touch()
  await page.clock.resume()
  // This pause runs in the test's own time. It leaves room for an order to go out before the
  // points are read.
  await page.waitForTimeout(500)
  expect(await account.points()).toBe(100)
})
