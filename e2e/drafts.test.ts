import { expect, test } from './fixtures'
import { onTop, openAnew, tap } from './steps'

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
  await page.waitForTimeout(1000)
  await page.reload()
  await expect(onTop(page).getByRole('log')).toContainText('视频没有声音')
  await expect(message).toHaveValue('')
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
    await text.fill('13800138000，请回电')
    await openAnew(page, `/h5/#/pages/${address}`)
    await expect(text).toHaveValue('13800138000，请回电')

    await openAnew(page, '/h5/#/pages/user/setting')
    await onTop(page).getByRole('button', { name: '退出登录' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    await expect.poll(() => page.evaluate(() => localStorage.getItem('KEY_BOT_TOKEN'))).toBeNull()
    expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage }))).not.toContain('13800138000')
  })
}
