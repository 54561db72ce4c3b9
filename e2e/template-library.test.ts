/*
 * Walks through the public template library: switching categories, buying a template to fill a
 * studio, and uploading, editing and deleting one's own. Points and request counts are read from
 * the account beside what the page shows, so a double submission or a charge after 取消 would be
 * noticed.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, onTop, tap } from './steps'

const templates = 'PromptTemplate.GetPublicList'
const card = (page: Page, title: string) => onTop(page).getByRole('article').filter({ hasText: title })

test('on a slow network the newest category wins, and only a paid template fills a studio', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 30 })
  await page.goto('/h5/')
  await tap(page, '提示词广场')
  await expect(card(page, '水墨山水壁纸')).toBeVisible()
  // The delay meets the first tab tapped, 国风, so its answer comes in after that of 写真. Waiting
  // 1600 ms outlasts the 1500 ms, and the late list with 水墨山水壁纸 must not replace the newer one.
  await account.order(templates, { delay: 1500 })
  await page.getByRole('tab', { name: '国风' }).click()
  await page.getByRole('tab', { name: '写真' }).click()
  await expect(card(page, '霓虹雨夜街头')).toBeVisible()
  await page.waitForTimeout(1600)
  await expect(card(page, '水墨山水壁纸')).toBeHidden()

  const ask = async () => {
    await tap(page, '清新人像写真')
    await tap(page, '一键生成同款')
    await expect(page.getByText('本创作者模板消耗 15 积分')).toBeVisible()
  }
  // Asked twice: after 取消 the studio stays empty and the points stay at 30; after 确定 the prompt is
  // filled in and 30 − 15 leaves 15.
  await ask()
  await tap(page, '取消')
  await page.goto('/h5/#/pages/image/banana')
  await expect(onTop(page).getByRole('textbox')).toHaveValue('')
  await page.goBack()
  expect(await account.points()).toBe(30)

  await ask()
  await tap(page, '确定')
  await expect(page).toHaveURL(/image\/banana$/)
  await expect(onTop(page).getByRole('textbox')).toHaveValue(/^自然光人像写真/)
  expect(await account.points()).toBe(15)
  await page.goBack()
  await expect(card(page, '清新人像写真')).toContainText('已购')
})

test('a template with an own picture is refused, then filed once, and found after its review', async ({
  page,
  account,
}) => {
  const file = 'TemplateLevel.userUpload'
  await account.signIn()
  await page.goto('/h5/#/pages/prompt/index')
  await tap(page, '上传模板')
  await page.getByRole('textbox', { name: '模板标题' }).fill('竹林里的熊猫')
  await page.getByRole('textbox', { name: '提示词内容' }).fill('熊猫坐在竹林里')
  await tap(page, '请选择分类')
  await page.getByRole('button', { name: '国风' }).click()
  await tap(page, /^添加图片/)
  await chooseFiles(page.getByRole('button', { name: '从相册选图片' }), 'stand-in/media/panda.webp')
  // The picture has to be in the form before submitting; 移除 appearing is the sign of it.
  await expect(onTop(page).getByRole('button', { name: '移除' })).toBeVisible()

  await account.order(file, { refuse: { code: 400, text: '标题已被使用', inside: true } })
  await tap(page, '提交审核')
  await expect(page.getByText('标题已被使用')).toBeVisible()
  await page.getByRole('textbox', { name: '模板标题' }).fill('竹林熊猫')
  await account.order(file, { delay: 500 })
  // With the answer 500 ms away, the second click falls into a submission still under way. Two
  // requests in total are the refused one and a single accepted one.
  await onTop(page).getByRole('button', { name: '提交审核' }).dblclick()
  await expect(page.getByText('已提交，等待审核')).toBeVisible()
  await expect(page).toHaveURL(/prompt\/index$/)
  expect(await account.requests(file)).toHaveLength(2)

  const inCategory = () => page.getByRole('tab', { name: '国风' }).click()
  await inCategory()
  await expect(card(page, '水墨山水壁纸')).toBeVisible()
  await expect(card(page, '竹林熊猫')).toBeHidden()
  // Before the review is through, the category must not list the new template. The tab is tapped
  // again afterwards to fetch the list anew.
  await account.speed(1000)
  await inCategory()
  // A broken picture has a natural width of 0, so 420 shows that the uploaded file was really
  // served and decoded.
  await expect(card(page, '竹林熊猫').locator('img')).toHaveJSProperty('naturalWidth', 420)

  await page.goto('/h5/#/pages/user/my-templates')
  // Not filtered by title, so it follows the entry through its renaming. It needs the list to hold
  // exactly one template, as Playwright refuses a text check on several matches.
  const own = onTop(page).getByRole('listitem')
  await expect(own).toContainText('已采纳')
  await tap(page, '编辑')
  const title = onTop(page).getByRole('textbox', { name: '模板标题' })
  await expect(title).toHaveValue('竹林熊猫')
  await title.fill('竹林里的小熊猫')
  await tap(page, '保存修改')
  await expect(own).toContainText('竹林里的小熊猫')
  await tap(page, '删除')
  await tap(page, /^确/)
  await expect(onTop(page).getByText('还没有上传模板')).toBeVisible()
})
