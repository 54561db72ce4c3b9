import { fileURLToPath } from 'node:url'
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, onTop, runAhead, tap } from './steps'

async function back(page: Page) {
  // A second tap in a hurry would belong to the page before.
  await page.waitForTimeout(500)
  await tap(page, '返回')
}
const screenshots = ['sea', 'neon'].map((name) =>
  fileURLToPath(new URL(`../stand-in/media/${name}.webp`, import.meta.url)),
)

test('a blocked work becomes a complaint with screenshots, and every badge follows the answer to it', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'samples' })
  await page.goto('/h5/#/pages/works/index')
  await page.getByRole('tab', { name: '图文' }).click()
  const blocked = page.locator('.works-card', { hasText: '明星同款海报' })
  await blocked.getByRole('button', { name: '问题反馈' }).click()

  // The form is filled in already. It can be sent while the screenshots are still on their way.
  await expect(page.getByRole('textbox', { name: '问题描述' })).toHaveValue(/申请复核/)
  await page.getByRole('textbox', { name: '联系方式' }).fill('13800138000')
  await page.reload()
  await expect(page.getByRole('textbox', { name: '联系方式' })).toHaveValue('13800138000')
  await account.order('Asset.Upload', { delay: 1000 })
  await chooseFiles(page.getByRole('button', { name: '上传图片' }), screenshots)
  await expect(page.getByText('上传中...')).toBeVisible()
  await page.getByRole('button', { name: '提交反馈' }).click()
  await page.getByRole('dialog', { name: '提交成功' }).getByRole('button').click()
  const [sent] = await account.requests('Complaint.Submit')
  expect(sent!.body).toMatchObject({ type: 'content_violation', name: '内容违规', model_code: 'gpt_image' })
  expect((sent!.body as { images: string }).images.split(',')).toHaveLength(2)

  // The way back does not lead into the form again, although the reload has forgotten the page beneath it.
  await expect(page.getByText('选择您的问题类型')).toBeVisible()

  await account.speed(100)
  const messages = page.getByRole('button', { name: '我的消息' })
  await expect(async () => {
    await page.reload()
    await expect(messages).toContainText('1', { timeout: 1000 })
  }).toPass()
  await messages.click()
  await expect(page.getByRole('tab', { name: '反馈进度' })).toContainText('1')
  await back(page)
  await back(page)
  const userTab = onTop(page).getByRole('navigation').getByRole('button', { name: '我的' })
  await expect(userTab).toContainText('1')

  await page.goto('/h5/#/pages/message/index')
  await page.getByText('你有 1 条新回复').click()
  await expect(page.getByText('您的反馈已收到')).toBeVisible()
  await expect(onTop(page).getByRole('button', { name: /查看截图/ })).toHaveCount(2)
  await back(page)
  await expect(page.getByText('内容违规')).toBeVisible()
  await expect(page.getByText('条新回复')).toBeHidden()
  await back(page)
  await expect(userTab).toHaveText('我的')
})

test('feedback whose answer was lost is found in the messages, and the form keeps its words', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/complaint/detail')
  await page.getByRole('textbox', { name: '问题描述' }).fill('生成一直没有结果')
  await page.getByRole('textbox', { name: '联系方式' }).fill('13800138000')
  await account.order('Complaint.Submit', { drop: 'answer' })
  await tap(page, '提交反馈')
  await tap(page, '去查看')
  await expect(onTop(page).getByText('生成一直没有结果')).toBeVisible()
  await back(page)
  await expect(page.getByRole('textbox', { name: '问题描述' })).toHaveValue('生成一直没有结果')
})

test('a restricted user learns why, appeals and can work again', async ({ page, account }) => {
  await account.signIn({ points: 100, banReason: '多次提交违规内容' })
  await page.clock.install()
  await page.goto('/h5/#/pages/image/banana')
  await page.getByRole('textbox').fill('海边的猫')
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByText('多次提交违规内容')).toBeVisible()

  const field = onTop(page).getByRole('textbox')
  const send = page.getByRole('button', { name: '发送' })
  await account.order('Tenant.banTicketSend', { refuse: { code: 400, text: '非法请求：内容过短' } })
  await field.fill('那是产品图')
  await send.click()
  await expect(page.getByText('内容过短', { exact: true })).toBeVisible()
  await expect(field).toHaveValue('那是产品图')

  await field.press('Enter')
  await expect(page.getByRole('log')).toContainText('那是产品图')
  await account.speed(100)
  await runAhead(page, expect(page.getByText('账号限制已解除')).toBeVisible())
  await expect(field).toBeDisabled()

  await back(page)
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByRole('dialog', { name: '提交成功' })).toBeVisible()
})
