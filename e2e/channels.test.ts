/*
 * Both tests order pictures on the image page, one paying with creation counts and the other with
 * points. The service is told to refuse an order or to lose its answer, and the tests check what
 * the user reads and what was taken. Such an instruction holds for the next call, so the try after
 * it goes through normally.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, runAhead, tap } from './steps'

const create = 'ImageGenerate/create'

/**
 * Paying takes two taps: the first asks for the picture, the second chooses counts as the means of
 * payment.
 */
async function payWithCounts(page: Page) {
  await tap(page, /立即生成/)
  await tap(page, /消耗次数/)
}

test('a job paid with creation counts is refused, then taken, and made again from its page', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 5, productions: 2 })
  // The clock has to be installed before the page loads, so that the page's timers run on it.
  await page.clock.install()
  // The percent sign would break a text that is decoded twice, and image_urls has the wrong type.
  // The prompt must arrive in spite of both.
  const left = { prompt: '100% 海边的猫', image_urls: 'not a list' }
  await page.goto(`/h5/#/pages/image/index?data=${encodeURIComponent(JSON.stringify(left))}`)
  const prompt = () => onTop(page).getByRole('textbox', { name: '描述内容' })
  await expect(prompt()).toHaveValue(left.prompt)
  await page.getByText('Pro通道').click()
  await page.getByText('4k').click()

  await account.order(create, { refuse: { code: 500, text: '通道繁忙，请稍后再试', inside: true } })
  await payWithCounts(page)
  await expect(page.getByText('通道繁忙，请稍后再试')).toBeVisible()
  await expect(page.getByText('任务创建成功')).toBeHidden()

  // The slash in the address may be encoded as %2F. Listening starts before the taps, so that a
  // quick answer isn't missed.
  const answer = page.waitForResponse(/s=App.ImageGenerate(\/|%2F)create/)
  await payWithCounts(page)
  const { id } = (await (await answer).json()).data
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(onTop(page).getByText(left.prompt)).toBeVisible()

  await page.goto(`/h5/#/pages/image/detail?id=${id}`)
  await expect(page.getByText('图片生成中，请稍候...')).toBeVisible()
  await account.speed(100)
  await runAhead(page, expect(page.getByRole('button', { name: '下载图片' })).toBeVisible())
  await tap(page, '继续创作')
  await expect(prompt()).toHaveValue(left.prompt)
  await expect(onTop(page).getByRole('radio', { name: '4k' })).toBeChecked()
  // The refused order left both counts in place and the accepted one used them. This third try is
  // therefore stopped in the page, and just two requests are on record.
  await payWithCounts(page)
  await expect(page.getByText('当前创作次数不足，是否前往充值？')).toBeVisible()

  expect(await account.points()).toBe(5)
  const sent = (await account.requests(create)).map(({ body }) => body)
  expect(sent).toHaveLength(2)
  expect(sent[1]).toMatchObject({ usage: 0, type: 2, imageSize: '4k' })
})

test('points that are short by the service alone are no gap, and a lost job is not paid twice unasked', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 30 })
  await page.goto('/h5/#/pages/image/index')
  await onTop(page).getByRole('textbox', { name: '描述内容' }).fill('海边的猫')
  const pay = async () => {
    await tap(page, /立即生成/)
    await tap(page, /消耗算力/)
  }
  // The service claims a shortage although 30 points cover the price of 10. The page must say so
  // instead of speaking of a gap.
  await account.order(create, { refuse: { code: 402, text: '积分不足' } })
  await pay()
  await expect(page.getByText('当前余额 30 积分够支付本次的 10 积分')).toBeVisible()
  await tap(page, '关闭')

  // The job is paid although its answer is lost: 30 − 10 = 20. Cancelling at the warning keeps it
  // at 20.
  await account.order(create, { drop: 'answer' })
  await pay()
  await expect(page.getByText('提交结果未知')).toBeVisible()
  await tap(page, '关闭')
  await pay()
  await expect(page.getByText('可能重复扣费')).toBeVisible()
  await tap(page, '取消')
  expect(await account.points()).toBe(20)
})
