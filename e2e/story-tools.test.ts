import { expect, test } from './fixtures'
import { chooseFromAlbum, holdBack, onTop, openAbove, picture, signInByPhone, tap } from './steps'

const videos = { name: 'sea.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(2000) }

test('a popular video becomes a prompt, which waits behind a closed sheet until it is the story', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/creator/index?openHotCopy=1')
  const story = page.getByRole('textbox', { name: '描述你的视频' })
  const sheet = page.getByRole('dialog')
  await page.getByRole('radio', { name: /短视频链接/ }).check()
  await sheet.getByRole('textbox').fill('三招拍好日落 https://v.douyin.com/a1/ 复制打开')
  await tap(page, '立即解析(2点算力)')
  await expect(sheet.getByText('解析成功，请确认后复刻')).toBeVisible()
  await tap(page, '立即复刻(1点算力)')
  await expect(sheet).toContainText('傍晚的海边')

  await page.mouse.click(200, 30)
  await expect(sheet).toHaveCount(0)
  await story.fill('湖边的猫')
  await tap(page, '爆款复刻')
  await expect(sheet).toContainText('傍晚的海边')
  // The link opens the sheet again.
  await page.reload()
  await tap(page, '立即使用')
  await expect(story).toHaveValue(/傍晚的海边/)
  // It is still there for whoever takes the old story back.
  await tap(page, '恢复原文')
  await expect(story).toHaveValue('湖边的猫')
  await tap(page, '爆款复刻')
  await tap(page, '立即使用')
  await expect(story).toHaveValue(/傍晚的海边/)
  expect(await account.points()).toBe(17)

  await tap(page, '爆款复刻')
  await chooseFromAlbum(sheet.getByRole('button', { name: '上传视频' }), videos)
  await page.getByText('不限').click()
  await tap(page, '立即复刻(1点算力)')
  await expect(sheet).toContainText('傍晚的海边')
  expect(await account.points()).toBe(16)
  await tap(page, '立即使用')
  await expect(story).not.toHaveValue(/全片/)
})

test('a prompt whose page was left while it was written is in the sheet of the next visit, and paid once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/toolbox/index')
  await openAbove(page, '/h5/#/pages/video/create')
  await tap(page, '爆款复刻')
  const sheet = page.getByRole('dialog', { name: '复刻爆款短视频' })
  await chooseFromAlbum(sheet.getByRole('button', { name: '上传视频' }), videos)
  // The check of the video names it, too.
  const method = /App\.Generate\.GenerateVideoPrompt/i
  const answer = await holdBack(page, method)
  // Until then, its price is read again behind the same cover.
  const isAsked = page.waitForRequest(method)
  await tap(page, '立即复刻(1点算力)')
  await isAsked
  await expect(page.getByRole('button', { name: /^生成提示词中/ })).toBeVisible()
  await page.goBack()
  await expect(page.getByText('完成后会保留在这里')).toBeVisible()
  await page.keyboard.press('Escape')
  await tap(page, '返回')
  await expect(onTop(page).getByRole('textbox', { name: /^描述你的/ })).toHaveCount(0)
  answer()

  await page.goto('/h5/#/pages/video/create')
  await tap(page, '爆款复刻')
  await expect(page.getByRole('dialog')).toContainText('傍晚的海边')
  expect(await account.points()).toBe(19)
})

test('a link to a tool opens its sheet also when its user has to sign in first', async ({
  page,
  account,
}) => {
  await page.goto('/h5/#/pages/creator/index?openHotCopy=1')
  await signInByPhone(page, account, '13800138000')
  await expect(page.getByRole('dialog', { name: '复刻爆款短视频' })).toBeVisible()
})

test('a storyboard takes the place of a story and its pictures, and all come back together', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/video/create')
  const story = onTop(page).getByRole('textbox', { name: /^描述你的/ })
  await story.fill('海边的猫')
  const files = [picture('cat'), picture('sea')]
  await chooseFromAlbum(onTop(page).getByRole('button', { name: '添加图片' }), files)
  const pictures = onTop(page).getByRole('button', { name: /^移除/ })
  await expect(pictures).toHaveCount(2)

  // Its code does not come at the first tap.
  const code = /storyboard-sheet.*js/
  await page.route(code, (route) => route.abort())
  await tap(page, 'AI分镜图')
  await expect(page.getByText('加载失败，请重试')).toBeVisible()
  await page.unroute(code)
  await tap(page, 'AI分镜图')
  await tap(page, /^生成分镜脚本/)
  await tap(page, /^生成分镜图片/)
  await tap(page, '立即使用')
  await expect(story).toHaveValue(/分镜一/)
  await expect(pictures).toHaveCount(1)
  await tap(page, '恢复原文')
  await expect(story).toHaveValue('海边的猫')
  await expect(pictures).toHaveCount(2)
})
