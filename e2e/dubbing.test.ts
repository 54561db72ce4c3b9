/*
 * Drives the dubbing page in a browser: a script is spoken as a preview, and its sound is then
 * exported as a video that costs points. Most tests pass through listen, which waits for a voice,
 * has the script spoken and closes the player, because an export without a preview is turned down.
 * Several of them then disturb a single step, by a held answer, a failed download or an empty or
 * refused export. The outcome is read from the page, from the requests that the service received
 * and from the points left.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack } from './steps'

const script = (page: Page) => page.getByRole('textbox', { name: '配音文本' })
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
/** Has the script spoken, once there is a voice for it. */
async function speak(page: Page) {
  await expect(page.getByText('已选：')).toBeVisible()
  // The button is matched under both its names, 试听 and 重新试听, so this also serves a script that was
  // spoken before.
  await button(page, /^(重新)?试听$/).click()
}
async function listen(page: Page) {
  await speak(page)
  // Matches the player's times, such as 00:00 / 00:07, which show that the sound has arrived
  // before the player is closed.
  await expect(page.getByText(/\d\d \/ \d\d/)).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
}

test('what was heard last is exported, for the points that the button named', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/audio/tts')
  await script(page).fill('第一版文案')
  await button(page, /导出音频.*消耗 10 积分/).click()
  await expect(page.getByText('请先试听生成音频')).toBeVisible()

  // The first speech stays unanswered while the script is replaced, so its answer arrives for
  // words that are gone. Were it taken for the current sound, the export below would go out with
  // the old text.
  const answer = await holdBack(page, /synthesizeCosyVoice/)
  await speak(page)
  await expect(page.getByText('正在生成试听音频...')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  // Four characters 61 times make 244, and (停顿) adds 4, which gives the text_length of 248
  // expected below. The five characters of the first script are priced at 10 points, these at 20.
  const longer = `${'新的文案'.repeat(61)}(停顿)`
  await script(page).fill(longer)
  answer()
  await listen(page)

  // The wait starts before the click, as a download that began earlier would be missed.
  const download = page.waitForEvent('download')
  // The double click must order one export: the list further down has a single entry, and the
  // balance falls from 100 to 80, not to 60.
  await button(page, /导出音频.*消耗 20 积分/).dblclick()
  expect((await download).suggestedFilename()).toMatch(/\.mp4$/)
  await expect(page.getByText('视频已保存成功')).toBeVisible()
  await button(page, '知道了').click()
  const speeches = await account.requests('DigitalHuman.synthesizeCosyVoice')
  expect(speeches.map(({ body }) => (body as { text: string }).text)).toEqual(['第一版文案', longer])
  const exports = await account.requests('DigitalHuman.audioToVideo')
  expect(exports.map(({ body }) => body)).toMatchObject([{ text_length: 248 }])
  expect(await account.points()).toBe(80)
})

test('a video that could not be saved offers its link, and waits on the page', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/audio/tts')
  await script(page).fill('大家好，欢迎光临')
  await listen(page)
  // Just the fetching of the file fails. The export itself has been made and paid for, so the page
  // has a link to give out.
  await page.route('**/*.mp4*', (route) => route.abort())
  await button(page, /导出音频/).click()
  await expect(page.getByText('下载失败，请检查网络后重试')).toBeVisible()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await button(page, '复制链接').last().click()
  await expect(page.getByText('链接已复制')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/\.mp4$/)

  await page.unroute('**/*.mp4*')
  // The finished video is still on offer after the reload, so saving it takes no second export:
  // 100 points less one export of 10 leave 90.
  await page.reload()
  const download = page.waitForEvent('download')
  await button(page, '保存视频').click()
  await download
  await expect(page.getByText('视频已保存成功')).toBeVisible()
  expect(await account.points()).toBe(90)
})

test('an export that brings no video may be paid for, and is not ordered again unasked', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/audio/tts')
  await script(page).fill('大家好，欢迎光临')
  await listen(page)
  // An answer without a video leaves open whether points were taken, so the second click on the
  // export must bring a question and no request.
  await account.order('DigitalHuman.audioToVideo', { answer: {} })
  await button(page, /导出音频/).click()
  await expect(page.getByText('没有收到视频，请查看积分明细')).toBeVisible()
  await button(page, '取消').click()
  await button(page, /导出音频/).click()
  await expect(page.getByText('可能重复扣费')).toBeVisible()
  expect(await account.requests('DigitalHuman.audioToVideo')).toHaveLength(1)
})

test('whoever leaves during an export still gets the video', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/')
  // The way back leads here only once the page is there.
  await expect(page.getByRole('navigation', { name: '主导航' })).toBeVisible()
  await page.goto('/h5/#/pages/audio/tts')
  await script(page).fill('大家好，欢迎光临')
  await listen(page)
  const answer = await holdBack(page, /audioToVideo/)
  await button(page, /导出音频/).click()
  // The order must have reached the service before the page is left, or there would be no video to
  // come back for.
  await expect.poll(() => account.requests('DigitalHuman.audioToVideo')).toHaveLength(1)
  await page.goBack()
  await expect(page.getByRole('navigation', { name: '主导航' })).toBeVisible()
  answer()
  await button(page, '查看结果').click()
  const download = page.waitForEvent('download')
  await button(page, '保存视频').click()
  await download
})

test('a refused export tells why and offers the sound', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/audio/tts')
  await script(page).fill('大家好，欢迎光临')
  await listen(page)
  await account.order('DigitalHuman.audioToVideo', { refuse: { code: 500, text: '视频合成繁忙' } })
  await button(page, /导出音频/).click()
  await expect(page.getByText('视频合成繁忙')).toBeVisible()
  await expect(page.getByText('音频已生成')).toBeVisible()
})

test('another mode begins anew, and the old script is there on the way back', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/audio/tts')
  await script(page).fill('写了很久的文案')
  await page.getByRole('radio', { name: '文本配音' }).click()
  await expect(script(page)).toHaveValue('写了很久的文案')
  await page.getByRole('radio', { name: '声音复刻' }).click()
  await expect(script(page)).toHaveValue('')
  await expect(button(page, /撤销/)).toBeHidden()
  // The reload clears what the page held in memory, so the old script has to come from storage.
  await page.reload()
  await page.getByRole('radio', { name: '文本配音' }).click()
  await expect(script(page)).toHaveValue('写了很久的文案')
})
