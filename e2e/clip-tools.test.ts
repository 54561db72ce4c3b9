/*
 * These tests take clips and a picture through the upscaling, editing and subtitle tools. Files
 * come from the album or, for one edit, from the user's finished works. The price on the button is
 * compared with the points that are really gone, and the recorded requests show how often
 * something was checked, uploaded or ordered. Refused orders have to leave the chosen file in
 * place, so that the next try needs no second upload.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFromAlbum, onTop, runAhead } from './steps'

/**
 * Playwright takes a file as a name, a type and its bytes, so a clip can be made up without a file
 * on disk.
 */
const video = (name: string, buffer: Buffer) => ({ name: `${name}.mp4`, mimeType: 'video/mp4', buffer })
/** The cat takes 3 seconds and the lake 4. */
const sample = (name: 'cat' | 'lake') => video(name, readFileSync(`stand-in/media/clip-${name}.mp4`))

const button = (page: Page, name: RegExp) => page.getByRole('button', { name })
const card = (page: Page, name: string) => page.getByRole('region', { name })

/**
 * The button that takes a file is named differently from page to page, and again once a clip is
 * chosen. The title of the card keeps the search to one part of the page.
 */
const pick = (page: Page, title: string, file: ReturnType<typeof video>) =>
  chooseFromAlbum(
    card(page, title).getByRole('button', { name: /添加视频|上传视频|选择本地视频|更换/ }),
    file,
  )

test('a longer clip raises the price, two quick taps pay it once, and the work leads back to its tool', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.clock.install()
  await page.goto('/h5/#/pages/video/upscale')
  // Without a clip, the button can name only the lowest price, marked by 起. The patterns below end
  // in $, so they match a final price and not this one.
  await expect(button(page, /立即超清.*消耗 2 积分起/)).toBeVisible()
  await pick(page, '输入视频', sample('cat'))
  // A second of video costs 2 points: 3 seconds make 6, and the 4 seconds of the next clip make 8.
  await expect(button(page, /立即超清.*消耗 6 积分$/)).toBeVisible()
  await pick(page, '输入视频', sample('lake'))
  const upscale = button(page, /立即超清.*消耗 8 积分$/)
  await expect(upscale).toBeVisible()
  // Each clip is looked at once.
  expect(await account.requests('Content.CheckVideo')).toHaveLength(2)
  await upscale.dblclick()

  await button(page, /查看作品/).click()
  await account.speed(100)
  await runAhead(page, expect(button(page, /下载/)).toBeVisible())
  // One order was paid: 100 − 8 = 92, in spite of the double click.
  expect(await account.points()).toBe(92)
  expect(await account.requests('Pixverse.Create')).toHaveLength(1)

  await button(page, /更多操作/).click()
  await page.getByText('制作同款').click()
  await expect(page).toHaveURL(/video\/upscale$/)
})

test('a clip without a readable length names its whole price before it is paid', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/upscale')
  // 2000 zero bytes are no video, so no length can be read from them. The price then assumes the
  // limit of 30 seconds: 30 × 2 = 60.
  await pick(page, '输入视频', video('broken', Buffer.alloc(2000)))
  await expect(card(page, '输入视频').getByRole('alert')).toContainText('按 30 秒上限计费')
  await button(page, /立即超清/).click()
  await expect(page.getByText('本次需要消耗 60 积分，确定提交吗？')).toBeVisible()
  await button(page, /取消/).click()
  // Cancelling must not have sent anything. Only the confirmed order below takes 60 of the 100
  // points.
  expect(await account.requests('Pixverse.Create')).toHaveLength(0)

  await button(page, /立即超清/).click()
  await button(page, /确定提交/).click()
  await expect(button(page, /查看作品/)).toBeVisible()
  expect(await account.points()).toBe(40)
})

test('a finished work is edited without an upload, and the edit is in sight', async ({ page, account }) => {
  // The account begins with one finished work, which the edit below takes as its source.
  await account.signIn({ points: 100, works: 1 })
  await page.goto('/h5/#/pages/video/videoEdit')
  await page.getByRole('radio', { name: /AI智能剪辑/ }).check()
  await page.getByRole('radio', { name: '从作品选择' }).check()
  await button(page, /^选择 湖面上的晨雾/).click()
  await button(page, /开始处理.*消耗 30 积分/).click()

  await expect(page).toHaveURL(/works\/index$/)
  await expect(page.getByRole('listitem').filter({ hasText: 'AI智能剪辑' })).toBeVisible()
  expect(await account.points()).toBe(70)
  // A request for an upload signature would mean that a work the service already has was sent to
  // it again.
  expect(await account.requests('Asset.getOssUploadSignature')).toHaveLength(0)
})

test('a clip of the album goes up once, also when its edit is refused, and waits while the history is open', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/videoEdit')
  await page.getByRole('radio', { name: /视频变速/ }).check()
  await page.getByRole('radio', { name: /2\.0x/ }).check()
  await pick(page, '选择视频', sample('lake'))
  await button(page, /^历史$/).click()
  // The history opens above the tool, so its own back button is looked for on the page that
  // carries its title. The clip and the speed beneath must still be there afterwards.
  await onTop(page).filter({ hasText: '编辑历史' }).getByRole('button', { name: '返回' }).click()
  await expect(page.getByText('lake.mp4')).toBeVisible()
  await expect(page.getByRole('radio', { name: /2\.0x/ })).toBeChecked()

  // Only the first order is refused. The second one uses the clip that is already uploaded, so
  // there is one signature, and 3 points are gone.
  await account.order('VideoEdit.CreateTask', { refuse: { code: 500, text: '排队已满' } })
  await button(page, /开始处理.*消耗 3 积分/).click()
  await expect(page.getByText('排队已满')).toBeVisible()
  await button(page, /开始处理/).click()
  await expect(page).toHaveURL(/works\/index$/)
  expect(await account.points()).toBe(97)
  expect(await account.requests('Asset.getOssUploadSignature')).toHaveLength(1)
  // The last request is the accepted one. Its options travel as a JSON text, and the speed inside
  // it is a string as well.
  expect((await account.requests('VideoEdit.CreateTask')).at(-1)!.body).toMatchObject({
    task_type: 'ai_speed',
    edit_options: '{"speed":"2.0"}',
  })
})

test('a picture whose subtitles were not taken off stays for another try, and then makes room for the next one', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/removeImageSubtitle')
  const add = card(page, '上传图片').getByRole('button', { name: '添加图片' })
  await chooseFromAlbum(add, 'stand-in/media/subtitled-girl.webp')
  const start = button(page, /开始去除字幕.*消耗 15 积分/)
  // The refusal must keep the picture, because the next click on start comes without choosing it
  // again.
  await account.order('Generate.removeImageSubtitle', { refuse: { code: 500, text: '排队已满' } })
  await start.click()
  await expect(page.getByText('处理失败：排队已满')).toBeVisible()

  await start.click()
  await button(page, /继续处理/).click()
  await expect(page.getByText('已清空，可继续处理下一张')).toBeVisible()
  // The button for adding a picture is back, so the finished one has made room. The refused try
  // cost nothing: 100 − 15 = 85.
  await expect(add).toBeVisible()
  expect(await account.points()).toBe(85)
})
