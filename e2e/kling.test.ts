/*
 * Tests the video page whose models and prices come from the settings of the tenant, and which
 * remembers the choices of the last visit. Tests change those settings by ordering another answer,
 * or hold the answer back to see the page without it. Opening the page anew is what makes it ask
 * again, so an order has to be placed before the visit that is meant to meet it.
 */
import { expect, test } from './fixtures'
import { chooseFromAlbum, holdBack, openAnew, picture } from './steps'

const kling = '/h5/#/pages/video/kling'

test('the official model of the last visit is back, and gives way only where the tenant no longer has it', async ({
  page,
  account,
}) => {
  const model = (name: RegExp) => page.getByRole('radio', { name })
  const generate = page.getByRole('button', { name: /立即生成/ })
  const visit = () => openAnew(page, kling)
  await account.signIn({ points: 1000 })
  await page.goto(kling)
  await model(/旗舰画质/).check()
  const length = page.getByRole('slider', { name: '视频时长' })
  // Ten presses take the slider from 5 to 15 seconds, one second each. The price of 390 below
  // belongs to that length together with 4K.
  for (let seconds = 5; seconds < 15; seconds++) await length.press('ArrowRight')
  await page.getByText('画质参数').click()
  await page.getByRole('radio', { name: '4K' }).last().check()
  await expect(generate).toContainText('消耗 390 积分')

  await visit()
  await expect(generate).toContainText('消耗 390 积分')
  await expect(model(/旗舰画质/)).toBeChecked()

  // A single model with a single price: 6 points times the 10 seconds checked below give the 60 on
  // the button.
  const config = { kling: { quality: { 'kling-v2-6_720p': 6 } } }
  await account.order('Tenant.GetPublicPointsConfig', { answer: { config, kling_channel: 'duomi' } })
  await visit()
  await expect(generate).toContainText('消耗 60 积分')
  await expect(model(/画质均衡/)).toBeChecked()
  await expect(page.getByRole('radio', { name: '10秒' })).toBeChecked()

  // The order above was used up by one visit, so the usual models are back. The choice made at the
  // start has to return with them, which means that the substitute was not stored in its place.
  await visit()
  await expect(model(/旗舰画质/)).toBeChecked()
})

test('no model is offered before the tenant has named theirs, and nothing moves when they come', async ({
  page,
  account,
}) => {
  await account.signIn()
  const mode = page.getByRole('radio', { name: '文生视频' })
  const model = page.getByRole('radio', { name: /画质均衡|旗舰画质/ })
  // Returns how far the mode buttons move down, in pixels, when the models arrive. The answer is
  // held back before the page opens, or it could come before the first measurement. Zero means
  // that the room for the models was kept free from the start.
  async function visit() {
    const deliver = await holdBack(page, /GetPublicPointsConfig/)
    await openAnew(page, kling)
    const place = await mode.boundingBox()
    await expect(model).toHaveCount(0)
    deliver()
    await expect(model).toBeVisible()
    return (await mode.boundingBox())!.y - place!.y
  }
  expect(await visit()).toBe(0)

  // The other channel has fewer models, which the phone knows from the second visit on.
  const answer = { config: {}, kling_channel: 'duomi' }
  await account.order('Tenant.GetPublicPointsConfig', { answer, times: 9 })
  // The shift of this visit is not checked, as the page still reckons with the models of the
  // channel before.
  await visit()
  expect(await visit()).toBe(0)
})

test('a video between two swapped frames, refused at first, is sent again and paid once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto(kling)
  await page.getByRole('radio', { name: '图生视频' }).check()
  await page.getByRole('switch', { name: /首尾帧模式/ }).check()
  const frame = (name: string) => page.getByRole('button', { name, exact: true })
  // Night goes in first and day last, the wrong way round for the text. After the swap the request
  // has to name day as its first frame.
  await chooseFromAlbum(frame('首帧图片'), picture('night'))
  await chooseFromAlbum(frame('尾帧图片'), picture('day'))
  await page.getByRole('button', { name: '交换首尾帧' }).click()
  await page.getByRole('textbox', { name: '视频描述' }).fill('雪山从白天到黑夜')

  await account.order('Video.Create', { refuse: { code: 500, text: '排队已满' } })
  await page.getByRole('button', { name: /立即生成.*消耗 25 积分/ }).click()
  await expect(page.getByText('排队已满')).toBeVisible()
  await page.getByRole('button', { name: /立即生成/ }).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByText('雪山从白天到黑夜')).toBeVisible()
  // The first request is the refused one and is skipped. One payment of 25 takes the 100 points to
  // 75; a charge for both would leave 50.
  const [, video] = await account.requests('Video.Create')
  expect(video!.body).toMatchObject({
    first_frame: expect.stringMatching(/day\.png$/),
    last_frame: expect.stringMatching(/night\.png$/),
  })
  expect(await account.points()).toBe(75)
})
