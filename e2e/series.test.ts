/*
 * Tests series of pictures in which the page orders one picture per request and the service
 * completes what the page leaves undone. Each test starts with 110 points and two stages, which
 * make three pictures at 10 points each. Two clocks are at work: runAhead and page.clock move the
 * page's time, while account.speed sets the pace of the service. Faults are ordered in advance as
 * delayed, dropped or refused answers, and the counts of orders, works and points then show that
 * nothing was made or paid twice.
 */
import type { Page } from '@playwright/test'
import type { TestAccount } from './account'
import { expect, test } from './fixtures'
import { runAhead, tap, untilOn } from './steps'

const slimming = '/h5/#/pages/video/slim-process'
const look = (page: Page) => page.getByRole('textbox', { name: '形象描述' })
const stages = (page: Page, count: number) => page.getByRole('radio', { name: `${count} 阶段`, exact: true })
/**
 * Counts the requests that came from the page. Pictures that the service adds by itself show up
 * only in the works and the points.
 */
const orders = async (account: TestAccount) => (await account.requests('Video.Create')).length

async function order(page: Page, woman: string) {
  await look(page).fill(woman)
  await tap(page, /立即生成/)
}

/** The client is silent for so long that the service makes and charges whatever it has not heard of. */
async function fallSilent(account: TestAccount) {
  // Taking the speed as a factor, 300 milliseconds at 10,000 amount to 3,000 seconds, or 50
  // minutes, for the service. The wait runs in the test's process, so the page's installed clock
  // doesn't touch it, and the page's own timers gain next to nothing.
  await account.speed(10_000)
  await new Promise((resolve) => setTimeout(resolve, 300))
  await account.speed(10)
}

test.beforeEach(async ({ page, account }) => {
  await account.signIn({ points: 110 })
  await account.speed(10)
  // The clock has to be installed before the page loads, so that the page's timers are under its
  // control from the start.
  await page.clock.install()
  await page.goto(slimming)
  await stages(page, 2).check()
})

test('two series at once arrive whole, and each picture is paid once although answers are late or lost', async ({
  page,
  account,
}) => {
  await account.order('Video.Create', { delay: 1500 })
  await account.order('Video.groupTaskMark', { drop: true })
  await order(page, '第一位')
  await expect(page.getByRole('button', { name: /生成中/ })).toBeVisible()
  // Typed while the first order still waits for its late answer; that answer must not wipe the new
  // words.
  await look(page).fill('第二位')
  await tap(page, '继续生成')
  await expect(look(page)).toHaveValue('第二位')
  await tap(page, /立即生成/)
  await tap(page, '查看作品')
  // The third picture is made, but nobody hears of it.
  await account.order('Video.Create', { drop: 'answer' })
  await runAhead(page, expect(page.getByText('3 张', { exact: true })).toHaveCount(2, { timeout: 20_000 }))
  // Seven is one more than the six pictures, which leaves room for the dropped mark to be sent
  // again.
  await runAhead(
    page,
    expect.poll(async () => (await account.requests('Video.groupTaskMark')).length).toBe(7),
  )
  // Two series of three pictures cost 60, and 110 less 60 is 50. After the long silence the same
  // numbers must hold, or the service would have made a picture a second time.
  expect(await account.points()).toBe(50)

  await fallSilent(account)
  expect(await account.works()).toHaveLength(6)
  expect(await account.points()).toBe(50)
})

test('a reload while pictures are on their way costs nothing', async ({ page, account }) => {
  // The delay keeps the answer on its way while the page reloads, so the page can't know whether
  // its order arrived.
  await account.order('Video.Create', { delay: 1000 })
  await order(page, '第一位')
  await expect(page.getByRole('button', { name: /生成中/ })).toBeVisible()
  await untilOn(page, 1)
  await page.reload()
  await expect(page.getByText('提交结果未知')).toBeVisible()
  await tap(page, '关闭')
  await expect(look(page)).toHaveValue('第一位')

  await order(page, '第二位')
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  await account.order('Video.Create', { delay: 1000, times: 2 })
  const claims = async () => (await account.requests('Video.groupTaskClaim')).length
  await runAhead(page, expect.poll(claims).toBe(1))
  await page.waitForTimeout(500)
  await page.reload()
  // One order for the first series and three for the second. With the two pictures that the
  // service adds, that makes six works and 60 points.
  await expect.poll(() => orders(account)).toBe(4)

  // The service completes the first series by its two missing pictures.
  await fallSilent(account)
  expect(await account.points()).toBe(50)
  expect(await account.works()).toHaveLength(6)
})

test('a series that is deleted ends, and neither its phone nor the service makes the rest', async ({
  page,
  account,
}) => {
  // Slows the service so far that the picture is still being made when its record is deleted.
  await account.speed(0.01)
  await order(page, '第一位')
  await tap(page, '查看作品')
  await page.getByRole('button', { name: '更多操作' }).click()
  await tap(page, '删除记录')
  await expect(page.getByText('作品还在生成中，积分不会退回')).toBeVisible()
  await tap(page, '确认')
  await expect(page.getByText('暂无生成记录')).toBeVisible()
  await runAhead(
    page,
    expect.poll(async () => (await account.requests('Video.groupTaskMark')).length).toBe(2),
  )
  // Gives the page a minute to order more, then the service its long silence. There must still be
  // one order, and only its 10 points are gone.
  await page.clock.runFor(60_000)
  await fallSilent(account)
  await page.reload()
  await expect(page.getByText('暂无生成记录')).toBeVisible()
  expect(await orders(account)).toBe(1)
  expect(await account.points()).toBe(100)
})

test('a series whose phone has gone says that the rest follows, until it is there', async ({
  page,
  account,
}) => {
  await order(page, '第一位')
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  // The reload ends the page's own work on the series after its first order.
  await page.reload()
  await tap(page, '查看作品')
  await runAhead(page, expect(page.getByText('其余图片稍后自动补齐')).toBeVisible())
  await fallSilent(account)
  await page.clock.fastForward('05:00')
  await runAhead(page, expect(page.getByText('3 张', { exact: true })).toBeVisible({ timeout: 20_000 }))
})

test('a phone that wakes after the service has completed its series orders nothing more', async ({
  page,
  account,
}) => {
  await order(page, '第一位')
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  await fallSilent(account)
  expect(await account.works()).toHaveLength(3)
  const notes = async () => (await account.requests('Video.GenerateGroupNote')).length
  // Only now does the page's clock move on. Its request for the note shows that it took up the
  // series again, and the works and points must stay at 3 and 80.
  await runAhead(page, expect.poll(notes).toBe(1))
  expect(await account.works()).toHaveLength(3)
  expect(await account.points()).toBe(80)
})

test('a series that runs out of points says how much of it there is', async ({ page, account }) => {
  await order(page, '第一位')
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  // Placed after the first picture was accepted, so the two refusals meet the remaining two and
  // only 10 points are spent.
  await account.order('Video.Create', { refuse: { code: 402, text: '积分不足' }, times: 2 })
  await tap(page, '查看作品')
  // With the clock ahead, the words are gone within a third of a second.
  await runAhead(page, expect(page.getByText('积分不足，过程图还有 2 张没有生成')).toBeAttached())
  await expect(page.getByText('2 张失败', { exact: true })).toBeVisible()
  expect(await account.points()).toBe(100)
})

test('one failed picture hides none of the others', async ({ page }) => {
  await stages(page, 3).check()
  await page.getByRole('textbox', { name: '第 2 阶段的名称' }).fill('生成失败')
  await order(page, '第一位')
  await tap(page, '查看作品')
  await runAhead(page, expect(page.getByText('1 张失败', { exact: true })).toBeVisible())
  await tap(page, '查看图片')
  // Three stages make four pictures; one fails, so three can be opened.
  await expect(page.getByRole('dialog').getByRole('button', { name: /^第 \d 张$/ })).toHaveCount(3)
})

test('a stage that would be refused is named before anything is paid, and one that is refused later on its card', async ({
  page,
  account,
}) => {
  const second = page.getByRole('textbox', { name: '第 2 阶段的名称' })
  await second.fill('违禁')
  await order(page, '第一位')
  await expect(page.getByText('第 2 阶段：该内容不符合平台规则，请修改提示词后重试')).toBeVisible()
  await expect(second).toBeFocused()
  // The refused stage is found before any order goes out, so the first picture isn't paid for
  // either.
  expect(await orders(account)).toBe(0)

  await second.fill('一个月')
  await tap(page, /立即生成/)
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  const text = '该内容不符合平台规则，请修改提示词后重试'
  await account.order('Video.Create', { refuse: { code: 2002, text } })
  await tap(page, '查看作品')
  await runAhead(page, expect(page.getByText('1 张失败', { exact: true })).toBeVisible())
  await tap(page, '查看图片')
  await expect(page.getByRole('dialog').getByText(text)).toBeVisible()
  // Two of the three pictures were made, and the refused one costs nothing: 110 less 20.
  expect(await account.points()).toBe(90)
})

test('a second series waits until the points suffice for both', async ({ page, account }) => {
  await stages(page, 8).check()
  await order(page, '第一位')
  await tap(page, '继续生成')
  await stages(page, 2).check()
  await order(page, '第二位')
  // Eight stages are nine pictures, or 90 points. After the first, 100 are left and 80 are spoken
  // for; the remaining 20 don't cover the 30 of a second series.
  await expect(page.getByText('上一组过程图还需 80 积分，余额不够再生成一组')).toBeVisible()
  await expect(look(page)).toHaveValue('第二位')
  await runAhead(page, expect.poll(() => account.points()).toBe(20))
  expect(await orders(account)).toBe(9)
})

test('a series that has failed says so among the works, and its points are back', async ({
  page,
  account,
}) => {
  await order(page, '生成失败')
  await tap(page, '查看作品')
  // The balance is also 110 before anything is paid, so the three orders are awaited first to give
  // the next check its meaning.
  await runAhead(page, expect.poll(() => orders(account)).toBe(3))
  await runAhead(page, expect.poll(() => account.points()).toBe(110))
  await runAhead(page, expect(page.getByRole('button', { name: '重新生成' })).toBeVisible())
  await page.getByText('瘦身塑形过程图').click()
  await expect(page.getByRole('dialog').getByText('生成失败，积分已退回，请重试')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '重新生成' }).click()
  await expect(page).toHaveURL(/slim-process/)
})

test('stages that the user has written are replaced only after a question', async ({ page }) => {
  const second = page.getByRole('textbox', { name: '第 2 阶段的名称' })
  await second.fill('我的终点')
  // A click and not check(), because check() fails when the radio isn't checked afterwards, and
  // here the question comes first.
  await stages(page, 5).click()
  await tap(page, '取消')
  await expect(second).toHaveValue('我的终点')
  await expect(stages(page, 2)).toBeChecked()
  await stages(page, 5).click()
  await tap(page, '继续')
  await expect(second).toHaveValue('术后即刻')
  // Five stages and the first picture are six, at 10 points each.
  await expect(page.getByRole('button', { name: /立即生成/ })).toContainText('消耗 60 积分')
})
