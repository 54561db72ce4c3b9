/*
 * Checks how pictures get from the phone, the asset library and the in-app album into the fields
 * of a form. Before each test a hook signs in an account with 120 assets and opens the demo page;
 * tests about other pages move on from there. Small helpers find a field by its heading and count
 * its pictures by their remove buttons, which keeps an assertion to one field even though several
 * fields share the page. Refusals, delays and lost connections have to be arranged before a
 * picture is chosen, because choosing it leads straight to the upload.
 */
import { fileURLToPath } from 'node:url'
import type { Page } from '@playwright/test'
import type { TestAccount } from './account'
import { expect, test } from './fixtures'
import { chooseFromAlbum, onTop, picture, signInByPhone } from './steps'

const field = (page: Page, title: string) =>
  page.locator('.ui-section', { has: page.getByRole('heading', { name: title, exact: true }) })
const tiles = (page: Page, title: string) => field(page, title).getByRole('button', { name: /^移除/ })

/**
 * Works while the field still has room: a full field hides its add button, and a field with a
 * single picture is changed through 更换 instead.
 */
const pick = (page: Page, title: string, files: ReturnType<typeof picture>[]) =>
  chooseFromAlbum(field(page, title).getByRole('button', { name: /^添加/ }), files)

/**
 * Shared by the hook and the later login, so that signing in again reaches the same account.
 */
const phone = '13912345678'

test.beforeEach(async ({ page, account }) => {
  // Four picture files are reused in turn, and the query makes each address unique. Id 7 has index
  // 6, and 6 % 4 + 1 = 3, which gives cat-3.webp?7. The library test recognises its choices by
  // that query.
  const assets = Array.from({ length: 120 }, (_, index) => ({
    id: index + 1,
    file_url: `/uploads/sample/cat-${(index % 4) + 1}.webp?${index + 1}`,
    file_type: 'image',
  }))
  await account.signIn({ phone, assets })
  await page.goto('/h5/#/pages/demo/media')
})

test('two of three images are taken, the service refuses one, and the progress is true', async ({
  page,
  context,
}) => {
  // The throttling goes through the Chrome DevTools Protocol, so this test needs a Chromium
  // browser. It has to be set before the pictures are picked; -1 leaves downloads unthrottled.
  const network = await context.newCDPSession(page)
  const limits = { offline: false, latency: 20, downloadThroughput: -1, uploadThroughput: 1e6 }
  await network.send('Network.emulateNetworkConditions', limits)
  await pick(page, '参考图片', [picture('a', 1e6), picture('blocked'), picture('c')])

  const progress = page.getByRole('progressbar', { name: '上传进度' })
  // Matches 10 to 99, so a bar that jumps from 0 straight to 100 fails.
  await expect(progress).toHaveAttribute('aria-valuenow', /^[1-9]\d$/)
  await expect(page.getByText('该图片不符合平台规则，请更换后重试')).toBeVisible()
  await expect(tiles(page, '参考图片')).toHaveCount(2)
  await expect(progress).toBeHidden()
})

test('the object store takes three images, and the audit refuses one of them', async ({ page, account }) => {
  const text = '该图片不符合平台规则，请更换后重试'
  // The order covers a single audit call, so one of the three pictures is refused and two tiles
  // remain.
  await account.order('Asset.auditRemoteMedia', { refuse: { code: 2002, text } })
  await pick(page, '直传图片', [picture('a'), picture('b'), picture('c')])
  await expect(field(page, '直传图片').getByRole('alert')).toHaveText(text)
  await expect(tiles(page, '直传图片')).toHaveCount(2)
})

test('a picture from the phone is seen at once, however late the service shows it', async ({ page }) => {
  // The handler neither answers nor continues the request, so pictures from the service stay
  // pending and the preview has to come from the chosen file itself.
  await page.route('**/uploads/**', () => undefined)
  const photo = fileURLToPath(new URL('../stand-in/media/cat-1.webp', import.meta.url))
  await chooseFromAlbum(field(page, '参考图片').getByRole('button', { name: /^添加/ }), photo)
  const picked = field(page, '参考图片').getByRole('button', { name: /^查看/ }).locator('img')
  // naturalWidth is 0 until the browser has decoded the image; a visible but empty img element
  // would prove nothing.
  await expect.poll(() => picked.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
})

test('a lost connection keeps what was there', async ({ page, account }) => {
  await pick(page, '人物照片', [picture('a')])
  await expect(tiles(page, '人物照片')).toHaveCount(1)
  await account.order('Asset.Upload', { drop: true })
  // The field already holds its picture, and the failed replacement must not remove it.
  await chooseFromAlbum(field(page, '人物照片').getByRole('button', { name: '更换' }), picture('b'))
  await expect(page.getByText('上传失败，请稍后重试')).toBeVisible()
  await expect(tiles(page, '人物照片')).toHaveCount(1)
})

test('going back during a slow upload cancels it: the page, its pictures and the typed text stay', async ({
  page,
  account,
}) => {
  await page.goto('/h5/#/pages/demo/clips')
  const text = page.getByRole('textbox', { name: '画面描述' })
  await text.fill('海边的猫')
  const card = page.getByRole('region', { name: '模特图片' })
  // Read before the replacement starts, to compare with the picture after the cancelled upload.
  const shown = await card.locator('img').getAttribute('src')

  // The long delay keeps the upload running while the test goes back, so it cannot finish by
  // itself first.
  await account.order('Asset.Upload', { delay: 15_000 })
  await chooseFromAlbum(card.getByRole('button', { name: '更换' }), picture('b'))
  await expect(page.getByText('正在处理…')).toBeVisible()
  await page.goBack()

  await expect(page.getByText('已取消上传')).toBeVisible()
  await expect(page.getByText('正在处理…')).toBeHidden()
  // The typed text would be gone if going back had left the page instead of cancelling the upload.
  await expect(text).toHaveValue('海边的猫')
  await expect(card.locator('img')).toHaveAttribute('src', shown!)
})

test.describe('a login that ends during an upload', () => {
  // Ends on the login page with the picture chosen but not stored. The two tests below part from
  // there: one signs in again, the other goes back.
  async function upload(page: Page, account: TestAccount) {
    await page.goto('/h5/#/pages/image/handhold')
    await account.order('Asset.Upload', { expire: true })
    await pick(page, '产品图片', [picture('product')])
    await expect(page).toHaveURL(/user\/login$/)
  }
  const taken = (page: Page) => onTop(page).getByRole('button', { name: /^移除/ })

  test('does not cost its user the picture', async ({ page, account }) => {
    await upload(page, account)
    await signInByPhone(page, account, phone)
    await expect(page).toHaveURL(/handhold$/)
    // The picture is chosen once, before the login, so its tile shows that the upload was resumed
    // afterwards.
    await expect(taken(page)).toHaveCount(1)
  })

  test('is told to whoever goes back without a new one', async ({ page, account }) => {
    await upload(page, account)
    await page.goBack()
    await expect(page.getByText('登录已失效，请登录后重新选择文件')).toBeVisible()
    await expect(taken(page)).toHaveCount(0)
  })
})

test('the bottom bar makes room for the sheet and comes back', async ({ page }) => {
  const bar = page.locator('.ui-actionbar')
  await field(page, '参考图片').getByRole('button', { name: '添加图片' }).click()
  await expect(bar).toBeHidden()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(bar).toBeVisible()
  await pick(page, '直传图片', [picture('a')])
  await expect(tiles(page, '直传图片')).toHaveCount(1)
  // The sheet of this field was opened and cancelled earlier; the picture picked later must not
  // land here.
  await expect(tiles(page, '参考图片')).toHaveCount(0)
  await expect(bar).toBeVisible()
})

test('a page beneath does not answer for the one on top', async ({ page }) => {
  await expect(page.getByRole('heading', { name: '素材上传' })).toBeVisible()
  await page.goto('/h5/#/pages/image/banana')
  // The demo page may still exist beneath the new one, so headings are looked up on the top page.
  await expect(onTop(page).getByRole('heading', { name: '素材上传' })).toHaveCount(0)
  await onTop(page).getByRole('button', { name: '添加图片' }).click()
  // Counted over the whole document, to notice if the page beneath opened a dialog of its own.
  await expect(page.getByRole('dialog', { name: '添加图片' })).toHaveCount(1)
  await page.goBack()
  // The first step back closes the dialog and keeps the address; the second one leaves the page.
  await expect(page).toHaveURL(/banana$/)
  await page.goBack()
  await expect(page.getByRole('heading', { name: '素材上传' })).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('the whole asset library is there, and no more is chosen than the field takes', async ({ page }) => {
  await field(page, '参考图片').getByRole('button', { name: '添加图片' }).click()
  await page.getByRole('button', { name: '从素材库选择' }).click()
  await expect(page.getByRole('button', { name: /^素材 \d+$/ })).toHaveCount(120)
  // The field takes three, so the fourth choice, 8, has no effect and the button stays at 3.
  for (const place of [120, 2, 7, 8])
    await page.getByRole('button', { name: `素材 ${place}`, exact: true }).click()
  await page.getByRole('button', { name: '确定(3)' }).click()
  const shown = field(page, '参考图片').locator('img')
  await expect(shown).toHaveCount(3)
  // Pictures must stand in the order of choice: 120, 2, 7. The & closes the number, as the pattern
  // for 2 would otherwise accept 20 to 29 too.
  for (const [index, id] of [120, 2, 7].entries())
    await expect(shown.nth(index)).toHaveAttribute('src', new RegExp(`webp\\?${id}&`))
  await expect(field(page, '参考图片').getByRole('button', { name: '添加图片' })).toBeHidden()
})

test('the album numbers the photos in the order of choice', async ({ page }) => {
  await page.getByRole('button', { name: '应用内相册' }).click()
  const photo = (place: number) => page.getByRole('button', { name: `照片 ${place}`, exact: true })
  // Five is the limit, so photo 6 is refused. The numbers are then 4→1, 1→2, 3→3, 2→4, 5→5, and
  // giving up photo 1 moves photo 5 from 5 to 4.
  for (const place of [4, 1, 3, 2, 5, 6]) await photo(place).click()
  await expect(page.getByText('最多选择5张')).toBeVisible()
  await photo(1).click()
  await expect(photo(5)).toHaveText('4')
  // The four choices have to survive scrolling through the album.
  await photo(48).scrollIntoViewIfNeeded()
  await expect(page.getByRole('heading', { name: '共 96 张' })).toBeVisible()
  await page.getByRole('button', { name: '完成(4)' }).click()
  await expect(field(page, '相册').getByRole('status')).toHaveText('已选 4 张')
})

test.describe('on a phone that demands consent', () => {
  // The user agent decides whether consent is asked for; without it, the tests above add a
  // portrait straight away.
  test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 13; OPPO R11) Chrome/140.0 Mobile' })

  test('a portrait is taken only after the user has agreed', async ({ page }) => {
    const add = field(page, '人物照片').getByRole('button', { name: '添加图片' })
    await add.click()
    await expect(page.getByRole('dialog', { name: '人脸信息使用授权' })).toBeVisible()
    await page.getByRole('button', { name: '不同意' }).click()
    await expect(page.getByText('需同意人脸信息使用授权')).toBeVisible()

    // A refusal is not final: the same button asks again, and agreeing leads on to the choice of
    // source.
    await add.click()
    await page.getByRole('button', { name: '同意并继续' }).click()
    await expect(page.getByRole('button', { name: '从相册选择' })).toBeVisible()
  })
})
