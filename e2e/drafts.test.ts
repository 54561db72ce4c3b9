/*
 * Checks what becomes of words and files that were not sent, or were cut off while being sent.
 * Each test fills a field, leaves by a reload, `openAnew` or the logout, and then looks at the
 * same field again. The fields are locators, which are looked up at each use, so one constant
 * serves before and after the page was left.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from './fixtures'
import { chooseFromAlbum, onTop, openAnew, tap } from './steps'

test('feedback that was sent is not offered again, though a reload hides that it went well', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/complaint/detail?type=other&name=其他问题')
  const text = onTop(page).getByRole('textbox', { name: '问题描述' })
  await text.fill('视频没有声音')
  await onTop(page).getByRole('button', { name: '提交反馈' }).click()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
  await page.reload()
  await expect(text).toHaveValue('')
})

test('what a reload has cut off on its way is told, or found among the messages', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/complaint/detail?type=other&name=其他问题')
  const text = onTop(page).getByRole('textbox', { name: '问题描述' })
  await text.fill('视频没有声音')
  // The answer takes a second, and the reload comes as soon as the request has arrived, so this
  // page does not learn how it ended. The words must come back with a notice.
  await account.order('Complaint.Submit', { delay: 1000 })
  await tap(page, '提交反馈')
  await expect.poll(() => account.requests('Complaint.Submit')).toHaveLength(1)
  await page.reload()
  await tap(page, '知道了')
  await expect(text).toHaveValue('视频没有声音')

  await openAnew(page, '/h5/#/pages/user/service-chat')
  const message = onTop(page).getByRole('textbox')
  await message.fill('视频没有声音')
  await account.order('Tenant.serviceTicketSend', { delay: 1000 })
  await tap(page, '发送')
  await expect.poll(() => account.requests('Tenant.serviceTicketSend')).toHaveLength(1)
  // Here the service gets the time to finish before the reload. The message is then found in the
  // log, and the field must be empty, or it would be sent twice.
  await page.waitForTimeout(1000)
  await page.reload()
  await expect(onTop(page).getByRole('log')).toContainText('视频没有声音')
  await expect(message).toHaveValue('')
})

test('files that were chosen, and words for a model that is not in view, wait for the next visit', async ({
  page,
  account,
}) => {
  await account.signIn()
  const clip = {
    name: 'lake.mp4',
    mimeType: 'video/mp4',
    buffer: readFileSync('stand-in/media/clip-lake.mp4'),
  }
  const addClip = () => chooseFromAlbum(onTop(page).getByRole('button', { name: '选择本地视频' }), clip)
  const edits = '/h5/#/pages/video/videoEdit'
  const option = (name: RegExp | string) => onTop(page).getByRole('radio', { name })
  const logo = onTop(page).getByRole('textbox', { name: '水印图片' })
  await page.goto(edits)
  await option(/添加水印/).check()
  await logo.fill('https://media.test/logo.png')
  // The text alone is tried first and the file after it, so that a lost draft can be told from a
  // lost file.
  await openAnew(page, edits)
  await expect(logo).toHaveValue('https://media.test/logo.png')
  await addClip()
  await expect(onTop(page).getByText('lake.mp4')).toBeVisible()
  await openAnew(page, edits)
  await expect(onTop(page).getByText('lake.mp4')).toBeVisible()

  const words = '/h5/#/pages/video-text/extractText'
  await openAnew(page, words)
  await option('本地视频').check()
  await addClip()
  await expect(page.getByText('视频已选择')).toBeVisible()
  await openAnew(page, words)
  await expect(onTop(page).getByText('lake.mp4')).toBeVisible()

  const models = '/h5/#/pages/upstream/create'
  const prompt = onTop(page).getByRole('textbox', { name: '画面描述' })
  await openAnew(page, models)
  await prompt.fill('海边的猫')
  await option(/照片动起来/).check()
  // The other model has a draft of its own. Waiting for the words to go also makes sure that the
  // change of model is done before the page is left.
  await expect(prompt).not.toHaveValue('海边的猫')
  await openAnew(page, models)
  // The visit before ended on another model, so the words were kept for a model that was not in
  // view.
  await option(/海报工坊/).check()
  await expect(prompt).toHaveValue('海边的猫')
})

for (const { what, address, field } of [
  { what: 'a template', address: 'prompt/upload', field: '提示词内容' },
  { what: 'a message to the staff', address: 'user/service-chat', field: '请输入您要咨询的问题...' },
  { what: 'a complaint', address: 'complaint/detail?type=other&name=其他问题', field: '问题描述' },
  {
    what: 'a complaint about a blocked work',
    address: 'complaint/detail?type=content_violation&blocked=1&workId=7',
    field: '联系方式',
  },
]) {
  test(`${what} that was not sent waits for its writer, and for nobody else`, async ({ page, account }) => {
    await account.signIn()
    await page.goto(`/h5/#/pages/${address}`)
    const text = onTop(page).getByRole('textbox', { name: field })
    // The digits are what the storage is searched for after the logout.
    await text.fill('13800138000，请回电')
    await openAnew(page, `/h5/#/pages/${address}`)
    await expect(text).toHaveValue('13800138000，请回电')

    await openAnew(page, '/h5/#/pages/user/setting')
    await onTop(page).getByRole('button', { name: '退出登录' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    // The logout is done once the token is gone; a look at the storage before that could find
    // words that are about to be cleared.
    await expect.poll(() => page.evaluate(() => localStorage.getItem('KEY_BOT_TOKEN'))).toBeNull()
    // Spread into a plain object, so that the entries under whatever key are searched at once.
    expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage }))).not.toContain('13800138000')
  })
}
