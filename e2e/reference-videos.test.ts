/*
 * Drives the video studio pages in a browser and checks how clips, prices and chosen options act
 * on each other. The tests find controls by their labels through the small helpers at the top,
 * then ask the account fixture what was requested and how many points are left. Whatever the
 * account is ordered to answer or delay has to be arranged before the step whose request it is
 * meant for.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, chooseFromAlbum, holdBack } from './steps'

/** The cat takes 3 seconds, the lake 4 and the sea 5. */
const file = (clip: 'cat' | 'lake' | 'sea') => ({
  name: `${clip}.mp4`,
  mimeType: 'video/mp4',
  buffer: readFileSync(`stand-in/media/clip-${clip}.mp4`),
})
const card = (page: Page) => page.getByRole('region', { name: '参考视频' })
/**
 * A clip counts by its play button, so one that was refused must leave no such button behind.
 */
const clips = (page: Page) => card(page).getByRole('button', { name: /^播放/ })
/**
 * The price is part of the button's name, so waiting for this button is also waiting for that
 * price.
 */
const generate = (page: Page, points: number) =>
  page.getByRole('button', { name: new RegExp(`立即生成.*消耗 ${points} 积分`) })
/**
 * The reduce chains the promises, so each radio is checked only after the one before it. Exact
 * names keep "8秒" from also matching a longer label that contains it.
 */
const choose = (page: Page, ...names: string[]) =>
  names.reduce(
    (done, name) => done.then(() => page.getByRole('radio', { name, exact: true }).check()),
    Promise.resolve(),
  )

const addClip = (page: Page, clip: ReturnType<typeof file>) =>
  chooseFromAlbum(card(page).getByRole('button', { name: '添加视频' }), clip)

// The same 12 seconds are told in two ways: 3 for the cat, 4 for the lake and 5 to be made. One
// route sends the sum with a duration of 0, the other sends 7 and 5 apart.
for (const { route, method, seconds } of [
  { route: 'reference-video', method: 'Pixverse.Create', seconds: { seconds: 12, duration: 0 } },
  { route: 'hailuo', method: 'MinimaxVideo.Create', seconds: { ref_video_seconds: 7, duration: 5 } },
]) {
  test(`${route}: each clip raises the price by its length, and that is what is paid`, async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 100 })
    await page.goto(`/h5/#/pages/video/${route}`)
    await choose(page, '参考生视频')
    await expect(generate(page, 25)).toBeVisible()
    // At 5 points a second the price goes from 25 to 40 with the cat's 3 seconds, and to 60 with
    // the lake's 4.
    await addClip(page, file('cat'))
    await expect(generate(page, 40)).toBeVisible()
    const msg = '该视频不符合平台规则，请更换后重试'
    // Ordered only after the price of 40 has shown that the cat was accepted; earlier, the refusal
    // could meet the wrong clip.
    await account.order('Content.CheckVideo', { answer: { code: 2002, msg } })
    await addClip(page, file('sea'))
    await expect(card(page).getByRole('alert')).toHaveText(msg)
    await expect(clips(page)).toHaveCount(1)
    await addClip(page, file('lake'))
    await expect(clips(page)).toHaveCount(2)

    await page.getByRole('textbox', { name: '视频描述' }).fill('雪山湖边的猫')
    await generate(page, 60).click()
    await page.getByRole('button', { name: '查看作品' }).click()
    await expect(page.getByText('雪山湖边的猫')).toBeVisible()
    // 100 points less the 60 that the button named.
    expect(await account.points()).toBe(40)
    const [order] = await account.requests(method)
    expect(order!.body).toMatchObject({ scene: 'r2v', ...seconds })

    await page.getByRole('button', { name: '更多操作' }).click()
    await page.getByText('制作同款').click()
    await expect(page).toHaveURL(new RegExp(`video/${route}$`))
    await expect(page.getByRole('textbox', { name: '视频描述' })).toHaveValue('雪山湖边的猫')
  })
}

test('the price stands until the service has named the next one', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/video/reference-video')
  await page.getByText('基础设置').click()
  await choose(page, '1080P')
  await expect(generate(page, 40)).toBeVisible()
  // Set up after the price for 1080P has arrived, or that answer would be held back as well.
  const answer = await holdBack(page, /GetPointsCost/)
  await choose(page, '10秒')
  // The old price is visible at once, so without this pause the next check would pass before the
  // page had time to show anything wrong.
  await page.waitForTimeout(500)
  await expect(generate(page, 40)).toBeVisible()
  answer()
  await expect(generate(page, 80)).toBeVisible()
})

test('what was chosen on one page is met on the others, as far as they offer it', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/hailuo')
  await page.getByText('基础设置').click()
  await page.getByRole('textbox', { name: '视频描述' }).fill('落日下的帆船')
  await choose(page, '参考生视频', '8秒', '方形')

  // Only the part after the # changes, so the browser keeps the document and the running app.
  await page.goto('/h5/#/pages/video/reference-video')
  await expect(page.getByText('8秒 · 方形 · 720P · 无声')).toBeVisible()
  await expect(page.getByRole('radio', { name: '参考生视频', exact: true })).toBeChecked()

  await page.goto('/h5/#/pages/video/jimeng')
  await expect(page.getByText('8秒 · 方形 · 720P · 30fps')).toBeVisible()
  await expect(page.getByText('按你的偏好', { exact: true }).last()).toBeVisible()
  // The reference mode chosen before is not kept here, while length, shape and words are.
  await expect(page.getByRole('radio', { name: '文生视频' })).toBeChecked()
  await expect(page.getByRole('textbox', { name: '视频描述' })).toHaveValue('落日下的帆船')
})

test('a clip stays in sight for as long as it goes along, and the frames ask before they take its place', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/jimeng')
  await page.getByRole('radio', { name: /即梦 2.5/ }).check()
  await choose(page, '图生视频')
  await addClip(page, file('cat'))
  await expect(clips(page)).toHaveCount(1)

  const frames = page.getByRole('switch', { name: '首尾帧模式' })
  const question = page.getByText('开启后将清空已上传的参考视频')
  await frames.click()
  await expect(question).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(frames).not.toBeChecked()

  await page.getByRole('radio', { name: /即梦 2.0 日常商用/ }).check()
  await choose(page, '文生视频')
  await page.getByRole('textbox', { name: '视频描述' }).fill('雪山湖边的猫')
  // Neither the other model nor the text mode drops the clip, and the order below must therefore
  // carry it as video_url.
  await expect(clips(page)).toHaveCount(1)
  await generate(page, 64).click()
  await page.getByRole('button', { name: '继续生成' }).click()
  expect((await account.requests('Video.Create'))[0]!.body).toMatchObject({
    model: 'jimeng-2.0',
    video_url: expect.stringMatching(/mp4$/),
  })
  expect(await account.points()).toBe(36)

  await choose(page, '图生视频')
  await frames.click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(frames).toBeChecked()
  await expect(card(page)).toBeHidden()
})

test('a sound whose upload was given up does not replace the one that was chosen after it', async ({
  page,
  account,
}) => {
  // Both sounds have the same bytes, so only the name tells them apart. The function may read song
  // above its declaration because it is called later.
  const sound = (name: string) => ({ name, mimeType: 'audio/mpeg', buffer: readFileSync(song) })
  const song = 'stand-in/media/song-evening.mp3'
  const pick = (name: string) => chooseFiles(page.getByRole('button', { name: '添加音频' }), sound(name))
  await account.signIn()
  await page.goto('/h5/#/pages/video/jimeng')
  await page.getByRole('radio', { name: /即梦 2.5/ }).check()
  await choose(page, '图生视频')
  await account.order('Asset.Upload', { delay: 3000 })
  await pick('慢.mp3')
  await expect(page.getByText('正在处理…')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('已取消上传')).toBeVisible()
  await pick('快.mp3')
  await expect(page.getByText('音频已添加')).toBeVisible()
  // Outlasts the 3 seconds of the first upload, so that its late answer has had its chance to
  // replace the second sound.
  await page.waitForTimeout(3000)
  await expect(page.getByRole('button', { name: /快.mp3/ })).toBeVisible()
})
