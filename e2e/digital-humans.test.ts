/*
 * Takes the two digital human pages from a script to a paid video, and from an uploaded file to an
 * avatar. The tests share `listen`, which has the script spoken and leaves a price on the button,
 * the state from which a video can be ordered. They then check the requests that reached the
 * service and the points that are left, since a page can look right and still have paid twice.
 * Uploads, lost answers and slow lists are arranged before the tap that meets them.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, holdBack, onTop, openAnew, runAhead, signInByPhone } from './steps'

const clone = '/h5/#/pages/dh/digital-human-clone'
const pro = '/h5/#/pages/dh/digital-human-pro'
const script = '大家好，欢迎来到我的直播间。今天给大家介绍一款好产品。'

/**
 * Found by a part of its name, because the price is added to the same button, as in “生成口播视频 8
 * 积分/秒”.
 */
const generate = (page: Page) => page.getByRole('button', { name: '生成口播视频' })
const face = (page: Page | Locator, name: string) => page.getByRole('button', { name, exact: true })

/** Has the script spoken, once there is a voice for it; resolves when its price is on the button. */
async function listen(page: Page) {
  // Waits for a chosen voice, as the page refuses to speak while its voices are still loading.
  await expect(page.getByText('已选：')).toBeVisible()
  await page.getByRole('button', { name: '试听', exact: true }).click()
  const sheet = page.getByRole('dialog', { name: '音频试听' })
  // The stop button shows that the sound is there; closing the sheet earlier could come before the
  // words were spoken.
  await expect(sheet.getByRole('button', { name: '停止' })).toBeVisible()
  await sheet.getByRole('button', { name: '关闭' }).click()
  await expect(generate(page)).toContainText('积分/秒')
}

test('a script becomes a video with the face and the voice that the page showed, whatever lay in between', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  await page.clock.install()
  await page.goto(clone)
  await face(page, '居家主播').click()
  await page.getByRole('button', { name: '查看全部' }).click()
  const voices = page.getByRole('dialog', { name: '选择配音音色' })
  await voices.getByRole('radio', { name: '阿哲' }).check()
  await voices.getByRole('button', { name: '确定使用' }).click()
  await page.getByRole('textbox').fill(script)
  await listen(page)
  // Kept as text for two uses: the button must show the same after the detour, and the charge is
  // read from it at the end.
  const price = await generate(page).textContent()

  await page.getByRole('button', { name: '菜单' }).click()
  await page.getByRole('button', { name: '积分充值' }).click()
  await expect(page).toHaveURL(/plans/)
  // Counted right before the return. If three lists were fetched by then, the poll waits for six,
  // so the choice is checked after the lists have come anew and not on what was still drawn.
  const lists = (await account.requests('DigitalHuman.getAvatarList')).length
  await page.goBack()
  await expect.poll(async () => (await account.requests('DigitalHuman.getAvatarList')).length).toBe(lists + 3)
  await expect(face(page, '居家主播')).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByText('已选：阿哲')).toBeVisible()
  await expect(generate(page)).toHaveText(price!)

  await generate(page).click()
  await account.speed(20)
  await page.getByRole('button', { name: '查看作品' }).click()
  // The card is found by the first ten characters of the script, “大家好，欢迎来到我的”.
  const work = page.locator('.works-card', { hasText: script.slice(0, 10) })
  // The expectation is handed over as a running promise, not awaited first, so that it can look on
  // while the installed clock is moved.
  await runAhead(page, expect(work.getByRole('button', { name: '下载' })).toBeVisible())

  const [spoken] = await account.requests('DigitalHuman.synthesizeCosyVoice')
  const [sent] = await account.requests('DigitalHuman.submitVideoRetalk')
  expect(spoken!.body).toMatchObject({ voice_id: 'voice_zhenren_2', text: script })
  expect(sent!.body).toMatchObject({ video_url: '/uploads/sample/presenter-room.mp4', script_text: script })
  // The number behind “≈” is the whole price. Were it “≈ 64积分”, 436 of the 500 points would have
  // to be left.
  expect(await account.points()).toBe(500 - Number(/≈ (\d+)积分/.exec(price!)![1]))

  await work.getByRole('button', { name: '更多操作' }).click()
  await page.getByText('制作同款').click()
  await runAhead(page, expect(onTop(page).getByRole('textbox')).toHaveValue(script))
  await expect(face(onTop(page), '居家主播')).toHaveAttribute('aria-pressed', 'true')
})

for (const [address, method] of [
  [clone, 'DigitalHuman.submitVideoRetalk'],
  [pro, 'DigitalHuman.submitProVproMerge'],
] as const)
  test(`a lost ${method} is not paid again unasked when its words are spoken anew`, async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 500 })
    await page.goto(address)
    await page.getByRole('textbox').fill(script)
    await listen(page)
    // The service takes the order, and its answer gets lost, so the page cannot know whether it
    // was paid.
    await account.order(method, { drop: 'answer' })
    await generate(page).click()
    await page.getByRole('dialog', { name: '提交结果未知' }).getByRole('button', { name: '关闭' }).click()
    // Read after the lost order, so whatever that one cost is already taken off.
    const left = await account.points()

    // Changed and changed back: the words are the same again, but have to be spoken anew. The
    // warning must therefore hang on the words and not on the sound made from them.
    await page.getByRole('textbox').fill(`${script}好`)
    await page.getByRole('textbox').fill(script)
    await listen(page)
    await generate(page).click()
    await expect(page.getByText('可能重复扣费')).toBeVisible()
    // Read after the warning is there; right after the click the balance could be unchanged just
    // because nothing had happened yet.
    expect(await account.points()).toBe(left)
    expect(await account.requests('DigitalHuman.synthesizeCosyVoice')).toHaveLength(2)
  })

test('an avatar is made although the login ends once its video is stored', async ({ page, account }) => {
  const phone = '13912345678'
  await account.signIn({ phone })
  await account.speed(20)
  await page.goto(`${clone}?tab=my`)
  await page.getByRole('button', { name: '定制形象' }).click()
  await page.getByRole('textbox', { name: '数字人名称' }).fill('我的形象')
  // The login ends at the very request that would save the avatar, when the upload is already
  // behind it.
  await account.order('DigitalHuman.saveAvatar', { expire: true })
  const video = { name: 'me.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(1e5) }
  await chooseFiles(page.getByRole('button', { name: '上传视频' }), video)
  // The same number leads back to the same account, where the avatar must appear without a second
  // upload.
  await signInByPhone(page, account, phone)
  await expect(face(page, '我的形象')).toBeVisible()
})

test('a cancelled upload makes no avatar, and the next one is chosen', async ({ page, account }) => {
  await account.signIn()
  await account.speed(20)
  await page.clock.install()
  await page.goto(`${clone}?tab=my`)
  await page.getByRole('button', { name: '定制形象' }).click()
  await page.getByRole('textbox', { name: '数字人名称' }).fill('我的形象')
  const video = { name: 'me.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(1e5) }
  const upload = () => chooseFiles(page.getByRole('button', { name: '上传视频' }), video)
  // The file is stored already, and the service is looking at it.
  const answer = await holdBack(page, /Content\.CheckVideo/)
  await upload()
  // At 100 the file has gone out and the check is still held back, so the cancel falls between
  // storing and saving.
  await expect(page.getByRole('progressbar', { name: '上传进度' })).toHaveAttribute('aria-valuenow', '100')
  await page.getByRole('button', { name: '取消上传' }).click()
  await page.getByRole('button', { name: '确定取消' }).click()
  await expect(page.getByRole('progressbar', { name: '上传进度' })).toBeHidden()
  await expect(page.getByRole('textbox', { name: '数字人名称' })).toHaveValue('我的形象')

  // The check of the cancelled upload is answered now, before the next file is chosen. A page that
  // still listened to it would save an avatar of its own, and the count at the end would be two.
  answer()
  await upload()
  await expect(page.getByText('数字人克隆中')).toBeVisible()
  await runAhead(page, expect(face(page, '我的形象')).toHaveAttribute('aria-pressed', 'true'))
  expect(await account.requests('DigitalHuman.saveAvatar')).toHaveLength(1)
})

test('a professional avatar is made ready before anything is paid, and subtitles are remembered', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 500 })
  await page.goto(pro)
  await face(page, '湖边外景').click()
  await expect(page.getByText('形象同步中，请稍候再试')).toBeVisible()
  await page.getByRole('switch', { name: '加字幕' }).check()
  await page.getByRole('radio', { name: '青色' }).check()
  await page.getByRole('textbox').fill(script)
  await listen(page)
  await generate(page).click()
  // The refusal comes before the charge, which the full 500 points confirm.
  await expect(page.getByText('形象正在同步中，请稍候再试')).toBeVisible()
  expect(await account.points()).toBe(500)

  await account.speed(1000)
  // Neither the script nor its sound is made again after this reload, so both must have been kept
  // along with the chosen face.
  await page.reload()
  await expect(face(page, '湖边外景')).toHaveAttribute('aria-pressed', 'true')
  await generate(page).click()
  await page.getByRole('button', { name: '继续生成' }).click()
  // There is nothing to pay for before the next words were heard.
  await expect(generate(page)).toHaveText('生成口播视频 8 积分/秒')
  const [sent] = await account.requests('DigitalHuman.submitProVproMerge')
  // The colour is sent as its hex value: 青色 is cyan, #00FFFF.
  expect(sent!.body).toMatchObject({ avatar_id: 3, subtitle_enabled: 1, subtitle_color: '#00FFFF' })

  await openAnew(page, pro)
  await expect(page.getByRole('radio', { name: '青色' })).toBeChecked()
})

test('what is still on its way is not said to be missing', async ({ page, account }) => {
  await account.signIn({ points: 500 })
  // One pattern holds back faces and voices together, and the one call of `answer` lets both go.
  const answer = await holdBack(page, /getAvatarList|getCosyVoiceList/)
  await page.goto(clone)
  await page.getByRole('textbox').fill(script)
  await generate(page).click()
  await expect(page.getByText('数字人加载中，请稍候')).toBeVisible()
  await page.getByRole('button', { name: '试听', exact: true }).click()
  await expect(page.getByText('声音加载中，请稍候')).toBeVisible()
  answer()
  // The script typed before the lists arrived is still there, and can be spoken without being
  // typed again.
  await listen(page)
})
