/*
 * Tests the pages from which tools are opened: the toolbox with its favourites, the searchable
 * catalogue and the hub. They follow a tool to its address, and replace a configuration answer
 * with HTML to see what stays on the page when loading fails. Favourites are checked again after
 * reloads, as they have to outlast both a failed load and an update.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, openToolbox } from './steps'

const toolbox = '/h5/#/pages/toolbox/index'
const favorites = (page: Page) => page.getByRole('region', { name: '常用' })
const config = 'Tenant.GetToolboxConfig'

test('favourites are added and put in order, and outlive a reload and an update', async ({
  page,
  account,
}) => {
  await account.signIn()
  await openToolbox(page)
  const mine = favorites(page)
  const add = mine.getByRole('button', { name: '添加到常用' })
  await expect(mine).toContainText('点击 + 号添加工具到常用')

  await add.click()
  const sheet = page.getByRole('dialog', { name: '添加到常用' })
  // Eight names fill the favourites to their limit, so 一键换装 as the ninth is turned down. They are
  // picked with exact names, as a plain name would also match a longer label containing it.
  const names = ['文字生图', '开心小马', '证件照', '智能配音', '图片裁剪', '生图改图', '歌曲创作', '盲盒手办']
  for (const name of names) await sheet.getByRole('button', { name, exact: true }).click()
  await sheet.getByRole('button', { name: '一键换装' }).click()
  await expect(page.getByText('最多只能添加8个常用')).toBeVisible()
  await sheet.getByRole('button', { name: '关闭' }).click()
  // With the favourites full, the plus button leads to a notice to be acknowledged with 知道了.
  await add.click()
  await page.getByRole('button', { name: '知道了' }).click()

  await mine.getByRole('button', { name: '管理' }).click()
  // Moving 证件照 forward gives 文字生图, 证件照, 开心小马; moving 文字生图 back then puts 证件照 first. The last of
  // the eight is removed, which leaves seven in the order below.
  await mine.getByRole('button', { name: '证件照前移' }).click()
  await mine.getByRole('button', { name: '文字生图后移' }).click()
  await mine.getByRole('button', { name: '移除盲盒手办' }).click()
  await mine.getByRole('button', { name: '完成' }).click()
  const ordered = ['证件照', '文字生图', '开心小马', '智能配音', '图片裁剪', '生图改图', '歌曲创作']
  await expect(mine.getByRole('listitem')).toHaveText(ordered)

  await page.reload()
  await expect(mine.getByRole('listitem')).toHaveText(ordered)
  // Another cache version in the storage makes the next load one after an update, which the
  // favourites must survive as they did the plain reload.
  await page.evaluate(() => localStorage.setItem('KEY_BOT_APP_CACHE_VERSION', '{"data":"4.5.7"}'))
  await page.reload()
  await expect(mine.getByRole('listitem')).toHaveText(ordered)
  await mine.getByRole('button', { name: '开心小马' }).click()
  await expect(page).toHaveURL(/video\/happyhorse$/)
})

test('an icon that only the tenant names is drawn, too', async ({ page, account }) => {
  await account.signIn()
  await page.goto(toolbox)
  // Looks at the state of the font, not at the icon: an element with a missing glyph is in the
  // page all the same.
  const hasFont = () =>
    page.evaluate(() =>
      [...document.fonts].some((font) => /all-icons/.test(font.family) && font.status === 'loaded'),
    )
  await expect.poll(hasFont).toBe(true)
  const letterOf = (icon: string) =>
    page.locator(icon).evaluate((drawn) => getComputedStyle(drawn, '::before').content)
  // A class without a rule for its ::before yields none, so an opening quote means that the icon
  // has a character to draw.
  expect(await letterOf('.ri-sofa-fill')).toMatch(/^"/)
  // Screen readers pass over the app's own icons, as before.
  expect(await letterOf('main .ri-add-line')).toMatch(/ \/ ""$/)
})

test('a toolbox that cannot be loaded says so, keeps the favourites and can be asked for again', async ({
  page,
  account,
}) => {
  await account.signIn()
  await openToolbox(page)
  await favorites(page).getByRole('button', { name: '添加到常用' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '证件照' }).click()
  // Ordered after the favourite is set and before the reload, so the failure meets a page that has
  // something to keep. The favourite must show up beside the message, and 重新加载 gets a proper
  // answer.
  await account.order(config, { html: true })
  await page.reload()
  await expect(page.getByText('加载失败')).toHaveText(['加载失败，请重试'])
  await expect(favorites(page).getByRole('button', { name: '证件照' })).toBeVisible()
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(page.getByRole('heading', { name: '图片创作' })).toBeVisible()

  // A tool may point to a page the app does not have; the tap must then be answered with a
  // message.
  await page.getByRole('button', { name: '旧版画板' }).click()
  await expect(page.getByText('页面不存在或未上线')).toBeVisible()
})

test('the catalogue finds its own tools and opens them; what it has not is said', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/toolbox-v2/index')
  await expect(page.getByRole('heading', { name: '热门玩法' })).toBeVisible()
  const search = page.getByRole('textbox', { name: '搜索工具' })
  await search.fill('飞行')
  await expect(page.getByText('没有找到「飞行」相关工具')).toBeVisible()
  await page.getByRole('button', { name: '清空' }).click()
  await page.getByRole('tab', { name: '日常工具' }).click()
  await expect(page.getByRole('heading', { name: '日常工具' }).first()).toBeInViewport()
  // The word is not part of the name 颜色转换, so the search has to look at more than the displayed
  // names.
  await search.fill('HEX')
  await page.getByRole('button', { name: '颜色转换' }).click()
  await expect(page).toHaveURL(/minitools\/color$/)
})

test('the hub keeps what it shows while the service is away, and a link can ask for one section', async ({
  page,
  account,
}) => {
  await account.signIn()
  // Set before the page is opened. The missing 分销中心 is checked after a tool has appeared, because
  // an empty page would hide that heading as well.
  await account.tenant({ is_review: 1 })
  await page.goto('/h5/#/pages/video-hub-new/index')
  const tool = page.getByRole('button', { name: '盲盒手办' })
  await expect(tool).toContainText('图片玩法相关功能')
  await expect(page.getByRole('heading', { name: '分销中心' })).toBeHidden()
  await tool.click()
  await expect(page).toHaveURL(/image\/imitate$/)
  // Ordered while the tool's page is open, so it meets the request made on the way back. The
  // message and the earlier tools must then stand together.
  await account.order('Tenant.GetVideoHubConfig', { html: true })
  await page.goBack()
  await expect(page.getByText('工具箱加载失败，请下拉重试')).toBeVisible()
  await expect(tool).toBeVisible()

  await page.goto('/h5/#/pages/video-hub-new/index?sectionId=3')
  await expect(onTop(page).getByRole('heading', { name: '声音工坊' })).toBeVisible()
  // The same tool was visible on the full hub, so its absence shows that sectionId=3 limits the
  // page to one section rather than scrolling to it.
  await expect(onTop(page).getByRole('button', { name: '盲盒手办' })).toBeHidden()
})
