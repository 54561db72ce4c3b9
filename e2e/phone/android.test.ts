import type { Page } from '@playwright/test'
import { onTop, tap } from '../steps'
import { expect, Refusal, test } from './playedPhone'
import { PlayedWechat } from './playedWechat'

test.use({
  userAgent: 'Mozilla/5.0 (Linux; Android 14; Pixel 8 Build/AP1A; wv) AppleWebKit/537.36 Chrome/131.0 Mobile',
})

test('a cancelled payment costs nothing, and the next one brings the points', async ({
  page,
  phone,
  account,
  baseURL,
}) => {
  const pay = 'CapacitorWechat.sendPaymentRequest'
  phone.ways[pay] = () => {
    throw new Refusal('User cancelled', '-2')
  }
  await account.signIn({ points: 0 })
  await page.goto('https://localhost/#/pages/plans/index')
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await expect(page.getByText('支付已取消')).toBeVisible()
  expect(await account.points()).toBe(0)

  phone.ways[pay] = async ({ prepayId: prepayid, timeStamp }) => {
    // Ten digits are a time in seconds, sent as text; milliseconds would have thirteen.
    expect(timeStamp).toMatch(/^\d{10}$/)
    // Stands in for WeChat and pays at the server, which spells the field prepayid, before the
    // plugin call returns.
    await page.request.post(`${baseURL}/payment/pay`, { data: { prepayid } })
  }
  await tap(page, '立即支付')
  await expect(page.getByRole('dialog', { name: '充值成功' })).toContainText('到账积分600')
  expect(await account.points()).toBe(600)
})

test.describe('an app that the phone ends', () => {
  /** Resolves to what the web view has written to disk before it all. */
  async function typePrompt(page: Page) {
    await page.goto('https://localhost/')
    // The copy is taken before anything is typed. A restart from it lacks whatever localStorage
    // received later, so the app has to find that elsewhere.
    const onDisk = await page.evaluate(() => ({ ...localStorage }))
    await page.getByRole('button', { name: '工具箱' }).click()
    await tap(page, '文字生图')
    await onTop(page).getByRole('textbox').first().fill('海边的猫')
    return onDisk
  }

  test('goes on where it was, with the points and what was typed', async ({
    page,
    phone,
    account,
    baseURL,
  }) => {
    const wechat = new PlayedWechat(phone)
    await account.signIn({ points: 0 })
    const onDisk = await typePrompt(page)
    await tap(page, /生成/)
    await tap(page, /充值/)
    await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
    await tap(page, '立即支付')
    await expect.poll(() => wechat.opened).toEqual(['sendPaymentRequest'])
    const { prepayId } = wechat.given('sendPaymentRequest')
    // The order is paid at the server while the plugin call reports nothing back here, so the
    // restarted app has to find out about the points by itself.
    await page.request.post(`${baseURL}/payment/pay`, { data: { prepayid: prepayId } })

    const anew = await phone.restart(onDisk)
    await expect(anew.getByRole('dialog', { name: '充值成功' })).toContainText('到账积分600')
    await tap(anew, '知道了')
    await expect(onTop(anew).getByRole('textbox').first()).toHaveValue('海边的猫')
  })

  for (const state of ['hidden', 'visible'] as const)
    test(`tells of what it has ordered while ${state}`, async ({ page, phone, account }) => {
      await account.signIn({ points: 10 })
      const onDisk = await typePrompt(page)
      // The delay lets the phone turn hidden or visible before the answer arrives.
      await account.order('Video.Create', { delay: 1000 })
      await tap(page, /生成/)
      await phone.turn(state)
      // The restart must wait until the file on the phone records the order as taken, because the
      // older copy in onDisk knows nothing of it.
      await expect.poll(() => phone.left['last-stored.json']).toContain('taken')

      const anew = await phone.restart(onDisk)
      await expect(anew.getByText('您的图片任务已提交')).toBeVisible()
      expect(await account.points()).toBe(0)
    })
})

test('who stays in WeChat with a card can share the same work again, and then another', async ({
  page,
  phone,
  account,
}) => {
  const wechat = new PlayedWechat(phone)
  // The shares below are expected as cards of a mini program, which the tenant gets an id for
  // here.
  await account.tenant({ miniapp_original_id: 'gh_1' })
  await account.signIn({ works: 'samples' })
  await page.goto('https://localhost/#/pages/works/index')
  // The first title comes twice, which covers sharing the same work again, and the third entry is
  // the other work.
  for (const [index, title] of ['小猫玩偶抬头', '小猫玩偶抬头', '小船出海清晨'].entries()) {
    await page.locator('.works-card', { hasText: title }).locator('.works-card__open').click()
    // Taps again if WeChat has not opened within a second. The index plus one is the number of
    // openings so far, and the final count of three rules out extra ones.
    await expect(async () => {
      await tap(page, '分享')
      await expect.poll(() => wechat.opened.length, { timeout: 1000 }).toBe(index + 1)
    }).toPass()
    expect(wechat.given('share')).toMatchObject({
      type: 'miniprogram',
      title: expect.stringContaining(title),
    })
    await wechat.leave()
  }
  // The request before was replaced, which is no reason to send its card in another form.
  await page.waitForTimeout(500)
  expect(wechat.opened).toHaveLength(3)
})

test('a link that another app has copied is pasted with one tap', async ({ page, phone, account }) => {
  phone.ways['Clipboard.read'] = () => ({
    value: '看看这个 https://v.douyin.com/abc/ 复制打开',
    type: 'text/plain',
  })
  await account.signIn()
  await page.goto('https://localhost/#/pages/video/removeWatermark')
  await tap(page, '从剪贴板粘贴')
  await expect(onTop(page).getByRole('textbox').first()).toHaveValue(/v\.douyin\.com/)
})

test('a link to the web client opens the page in the app, where its user is signed in', async ({
  page,
  phone,
  account,
  baseURL,
}) => {
  const content = `<a href="${baseURL}/h5/#/pages/image/banana">去试一试</a>`
  await account.signIn()
  await account.order('Tenant.GetPopupNotice', {
    answer: { list: [{ id: 1, type: 3, title: '新', content }] },
  })
  await phone.page.goto('https://localhost/')
  await page.getByRole('dialog').getByText('去试一试').click()
  await expect(page).toHaveURL('https://localhost/#/pages/image/banana')
})

test('a picture is in sight although its address is an old one without https', async ({
  page,
  phone,
  account,
}) => {
  // Only the https address is answered here, although the account holds the one with http.
  await phone.page.route('https://pictures.test/me.png', (route) =>
    route.fulfill({ path: 'e2e/phone/logo.png' }),
  )
  await account.signIn({ avatar: 'http://pictures.test/me.png' })
  await page.goto('https://localhost/#/pages/user/index')
  const avatar = page.locator('img[src*="me.png"]').first()
  // The natural width stays 0 until an image has loaded, so a broken picture fails even though its
  // element is there.
  await expect.poll(() => avatar.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
})

test('a long video comes into the album whole', async ({ page, phone, account }) => {
  // The bytes repeat every 251 places, which does not divide the piece size of 3,145,728, so a
  // swapped or repeated piece would change the content.
  const video = Buffer.from(Array.from({ length: 7_000_001 }, (_, index) => index % 251))
  const written: Record<string, Buffer[]> = {}
  // First and later pieces are gathered in order under their path. Each is decoded on its own, as
  // each arrives as separate base64 text.
  const write = ({ path, data }: Record<string, unknown>) =>
    void (written[String(path)] ??= []).push(Buffer.from(String(data), 'base64'))
  phone.ways['Filesystem.writeFile'] = write
  phone.ways['Filesystem.appendFile'] = write
  phone.ways['Filesystem.getUri'] = ({ path }) => ({ uri: `file:///cache/${path}` })
  phone.ways['Media.getAlbumsPath'] = () => ({ path: '/storage/emulated/0/Android/media/com.example.create' })
  const saved: Record<string, unknown>[] = []
  phone.ways['Media.saveVideo'] = (given) => void saved.push(given)

  await account.signIn({ works: 'samples' })
  // Only the download made with fetch gets these bytes; a video element asking for the same file
  // falls through to the other handlers. The header lets a page of another origin read the answer.
  await page.route(/\.mp4/, (route) =>
    route.request().resourceType() === 'fetch'
      ? route.fulfill({ body: video, headers: { 'access-control-allow-origin': '*' } })
      : route.fallback(),
  )
  await page.goto('https://localhost/#/pages/works/index')
  const card = page.locator('.works-card', { hasText: '小猫玩偶抬头' })
  await card.getByRole('button', { name: '下载' }).click()
  await expect(page.getByText('保存成功')).toBeVisible()
  const [[path, pieces]] = Object.entries(written) as [[string, Buffer[]]]
  // The album lies under Pictures although the plugin names a folder in Android/media. Its name
  // must arrive with quotes, & and $1 untouched, which a replacement string could read as
  // patterns.
  expect(saved).toEqual([
    {
      path: `file:///cache/${path}`,
      fileName: expect.stringMatching(/^vesk_\d+$/),
      albumIdentifier: "/storage/emulated/0/Pictures/例子 & 'AI'创作$1",
    },
  ])
  // Two full pieces make 6,291,456 bytes, which leaves 708,545 for the rest. The size is a
  // multiple of 3, so a full piece needs no base64 padding.
  expect(pieces.map(({ length }) => length).slice(0, 2)).toEqual([3_145_728, 3_145_728])
  expect(Buffer.concat(pieces).equals(video)).toBe(true)
  // The file in the cache may go only after the album has taken it over, so its removal has to be
  // the last call.
  expect(phone.calls.at(-1)).toBe('Filesystem.deleteFile')
})

test('an album that is closed to the app is opened in the settings', async ({ page, phone, account }) => {
  // The refused folder must lead to an offer to open the settings, which has to be the last call
  // the phone receives.
  phone.ways['Filesystem.mkdir'] = () => {
    throw new Refusal('Unable to do file operation, user denied permission request.', 'OS-PLUG-FILE-0007')
  }
  await account.signIn()
  await page.goto('https://localhost/#/pages/minitools/qrcode')
  await tap(page, /生成二维码/)
  await tap(page, '保存到相册')
  await tap(page, '去设置')
  await expect.poll(() => phone.calls.at(-1)).toBe('NativeSettings.open')
})

test('the back button leaves a page, and the app from its first one', async ({ page, phone, account }) => {
  await account.signIn()
  await page.goto('https://localhost/')
  await page.getByRole('button', { name: '工具箱' }).click()
  await tap(page, '文字生图')
  await expect(page).toHaveURL(/image\/gpt-image/)
  await phone.tell('App.backButton', { canGoBack: true })
  await expect(page).toHaveURL(/toolbox/)
  await phone.tell('App.backButton', { canGoBack: false })
  await expect.poll(() => phone.calls.at(-1)).toBe('App.minimizeApp')

  // Forces a fresh start on an inner page with none of the app's pages beneath it. The phone still
  // reports that it can go back, yet the button has to lead home and not to the blank page.
  await page.goto('about:blank')
  await page.goto('https://localhost/#/pages/works/role')
  await expect(page.getByRole('button', { name: '新增角色' })).toBeVisible()
  await phone.tell('App.backButton', { canGoBack: true })
  await expect(page).toHaveURL(/index\/index/)
})

test('WeChat hears of a phone only after its user has agreed to the privacy policy', async ({
  page,
  phone,
}) => {
  const meets = () => phone.calls.filter((call) => call.startsWith('CapacitorWechat'))
  await page.goto('https://localhost/')
  const question = page.getByRole('dialog', { name: '隐私政策提示' })
  await expect(question).toBeVisible()
  // An empty list means something only once the question is on screen, since before that the app
  // might simply not have started.
  expect(meets()).toEqual([])
  // Without exact, the name would also match a longer one that contains it, such as 不同意.
  await question.getByRole('button', { name: '同意', exact: true }).click()
  await expect.poll(meets).toEqual(['CapacitorWechat.initialize', 'CapacitorWechat.isInstalled'])
})
