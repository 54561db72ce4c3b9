/*
 * Drives the picture tools in a browser from the choice of photos to the saved file, and checks on
 * the way what the user sees and pays. The photos are drawn in the page itself, half red and half
 * blue, so the size and middle colour of a download tell whether it was scaled, turned or cut as
 * asked. The account fixture sets the starting balance, delays or loses the answer to a charge,
 * and counts the requests. A download is listened for before the tap that causes it, because an
 * event that fires earlier would be missed.
 */
import { readFile } from 'node:fs/promises'
import type { Download, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { drawPhoto, pickPhotos } from './photos'
import { readCode } from './readCode'
import { onTop, openAnew, tap } from './steps'

/**
 * The tools differ only behind the "#", so a goto from one to another changes the route without
 * loading the document again. A test that needs a fresh document has to reload.
 */
const tool = (name: string) => `/h5/#/pages/minitools/${name}`

/** Marks a JPEG as one that a phone was turned for: what is stored at the left belongs on top. */
function onItsSide(photo: Buffer): Buffer {
  // The spaces only group the digits. They are taken out below, because Buffer.from stops reading
  // hex at the first character that is no hex digit.
  const orientation = 'ffe1 0022 457869660000 4d4d002a00000008 0001 0112 0003 00000001 00060000 00000000'
  // The two bytes that open a JPEG must stay first, so the mark goes in right behind them. The
  // pixels are untouched: a photo stored as 400 × 300 is merely to be shown as 300 × 400.
  // Buffer.concat copies, so the photo passed in stays as it was.
  return Buffer.concat([
    photo.subarray(0, 2),
    Buffer.from(orientation.replaceAll(' ', ''), 'hex'),
    photo.subarray(2),
  ])
}

/** The measures of a saved picture, and the colour in its middle. */
async function look(page: Page, download: Download) {
  // The file lies on the test runner's side, so it travels into the page as a data URL for the
  // browser to decode.
  const address = `data:image/jpeg;base64,${await readFile(await download.path(), 'base64')}`
  return page.evaluate(async (url) => {
    const photo = await createImageBitmap(await (await fetch(url)).blob())
    const { width, height } = photo
    const pen = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
    pen.drawImage(photo, 0, 0)
    // In an uncut photo from drawPhoto the middle is the very seam between red and blue. The
    // colour therefore says something only after a cut has moved the seam away, as in the crop
    // test.
    const [red, , blue] = pen.getImageData(width / 2, height / 2, 1, 1).data
    // JPEG does not keep pure colours exactly, hence a limit of 200 rather than 255.
    return { width, height, color: red! > 200 ? 'red' : blue! > 200 ? 'blue' : 'other' }
  }, address)
}

test('nine photos of 48 megapixels are compressed while the user sees how far it is, and saved', async ({
  page,
  account,
}) => {
  // Triples the time limit of the test, since two of the waits below may take up to two minutes
  // each.
  test.slow()
  await account.signIn({ points: 10 })
  await page.goto(tool('compress'))
  const photo = await drawPhoto(page, 8000, 6000)
  await pickPhotos(
    page,
    Array.from({ length: 9 }, (_, index) => ({ name: `${index}.jpg`, buffer: photo })),
  )
  await expect(onTop(page).getByText('9 / 9')).toBeVisible({ timeout: 120_000 })

  await tap(page, /开始压缩.*消耗/)
  // Any number from 2 to 9 will do, so the test need not catch one particular moment of the
  // progress.
  await expect(page.getByText(/压缩中 [2-9]\/9/).first()).toBeVisible()
  await expect(page.getByText('已处理 9 张')).toBeVisible({ timeout: 120_000 })
  // The batch costs 2 points as a whole, 10 - 2 = 8, not 2 for each photo.
  expect(await account.points()).toBe(8)

  const saved: Download[] = []
  // One tap brings nine downloads, so a lasting listener collects them; waitForEvent would give
  // just one.
  page.on('download', (download) => saved.push(download))
  await tap(page, /^全部保存/)
  await expect(page.getByText('保存完成，请到相册查看')).toBeVisible()
  expect(saved).toHaveLength(9)
  // The ninth file is looked at: 8000 × 6000 scaled to a width of 640 gives 480 rows.
  expect(await look(page, saved[8]!)).toMatchObject({ width: 640, height: 480 })
})

test('a sample follows the settings before a photo is there, which then takes its place', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  const sample = page.locator('.ui-sample')
  await page.goto(tool('compress'))
  await page.getByRole('radio', { name: '320px' }).check()
  await expect(sample).toContainText('320px 80%')
  await tap(page, '返回')

  await page.goto(tool('watermark'))
  await page.getByRole('textbox', { name: '水印文字' }).fill('海边的猫')
  await expect(sample).toHaveText('海边的猫')
  await pickPhotos(page, [{ name: 'a.jpg', buffer: await drawPhoto(page, 600, 400) }])
  await expect(page.getByRole('img', { name: '选择的图片' })).toBeVisible()
  await expect(sample).toHaveCount(0)

  // Both ways of coming back must bring the typed words into the sample again, although the photo
  // that had replaced it is gone.
  for (const comeBack of [() => page.reload(), () => openAnew(page, tool('watermark'))]) {
    await comeBack()
    await expect(sample).toHaveText('海边的猫')
  }
})

test('a photo that cannot be made smaller comes back as it is and costs nothing', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto(tool('compress'))
  // A quality of 0.1 leaves so little data that compressing again cannot gain anything.
  const photo = await drawPhoto(page, 600, 400, 0.1)
  await pickPhotos(page, [{ name: 'a.jpg', buffer: photo }])
  await tap(page, /开始压缩.*消耗/)
  await expect(page.getByText('图片已是最小，本次不扣积分')).toBeVisible()
  await expect.poll(account.points).toBe(10)
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: /已是最小，保留原图.*600 × 400/ }).click()
  // Compares the bytes, not the look: the original itself has to come back, not a newly encoded
  // copy.
  expect(photo.equals(await readFile(await (await download).path()))).toBe(true)
})

test('results that were paid for are still there after a reload, at the next visit and for the same photos', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto(tool('compress'))
  const buffer = await drawPhoto(page, 1600, 1200)
  // Both photos have the same bytes and differ only in name, yet they must count as two results.
  const photos = [1, 2].map((name) => ({ name: `${name}.jpg`, buffer }))
  await pickPhotos(page, photos)
  await tap(page, /开始压缩.*消耗/)
  await expect(page.getByText('已处理 2 张')).toBeVisible()
  await page.reload()

  const download = page.waitForEvent('download')
  await onTop(page).getByRole('button', { name: '第 2 张' }).click()
  expect(await look(page, await download)).toMatchObject({ width: 640, height: 480 })
  await tap(page, '返回')
  await page.goto(tool('compress'))
  const results = onTop(page).getByRole('region', { name: '压缩结果' })
  await tap(page, '上次结果')
  await expect(results.getByRole('listitem')).toHaveCount(2)

  await pickPhotos(page, photos)
  await expect(results).toHaveCount(0)
  // The label is part of the check: if the button still named a price, this tap would find
  // nothing.
  await tap(page, /开始压缩.*本次不扣积分/)
  await expect(results.getByRole('listitem')).toHaveCount(2)
  // Two runs over the same photos cost 2 points once, 10 - 2 = 8.
  expect(await account.points()).toBe(8)
})

test('photos whose page is left before they are paid are compressed all the same, and in view on return', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto(tool('compress'))
  await pickPhotos(page, [{ name: 'a.jpg', buffer: await drawPhoto(page, 1600, 1200) }])
  await account.order('ToolboxBilling.Charge', { delay: 2000 })
  await tap(page, /开始压缩.*消耗/)
  // Leaving must wait until the charge is on its way. Its answer is held back for two seconds, so
  // the page is left between request and answer.
  await expect.poll(() => account.requests('ToolboxBilling.Charge')).toHaveLength(1)
  await openAnew(page, tool('compress'))
  await expect(onTop(page).getByRole('region', { name: '压缩结果' }).getByRole('listitem')).toBeVisible()
  expect(await account.points()).toBe(8)
})

test('nine screenshots become a long picture that can be read', async ({ page, account }) => {
  await account.signIn({ points: 10 })
  await page.goto(tool('longimage'))
  const buffer = await drawPhoto(page, 1080, 1920)
  await pickPhotos(
    page,
    Array.from({ length: 9 }, (_, index) => ({ name: `${index}.jpg`, buffer })),
  )
  await tap(page, /生成长图/)
  const download = page.waitForEvent('download')
  await tap(page, '保存到相册')
  // At a width of 750, a picture of 1080 × 1920 is about 1333 high, so nine of them fill about
  // 12,000 of these rows. A missing picture would show at once.
  expect(await look(page, await download)).toMatchObject({ width: 750, height: 12_093 })
})

test('a long picture is seen before it is paid, and stays there to be changed', async ({ page, account }) => {
  await account.signIn({ points: 10 })
  await page.goto(tool('longimage'))
  const sizes = [
    [300, 600],
    [600, 300],
  ] as const
  const photos = sizes.map(async ([width, height]) => ({
    name: `${width}.jpg`,
    buffer: await drawPhoto(page, width, height),
  }))
  // Promise.all keeps the order of the sizes, so the upright photo is the first in the list.
  await pickPhotos(page, await Promise.all(photos))
  // The two photos have the ratios 0.5 and 2, so the shape of the first picture tells which of
  // them is on top.
  const shape = async () => {
    const { width, height } = (await page.getByRole('img', { name: '第 1 张' }).boundingBox())!
    return width / height
  }
  expect(await shape()).toBeCloseTo(0.5)
  await page.getByRole('button', { name: '下移' }).first().click()
  await expect.poll(shape).toBeCloseTo(2)

  await tap(page, /生成长图/)
  await expect(page.getByRole('region', { name: '拼接完成' })).toHaveCount(1)
  await expect(page.getByRole('button', { name: '保存到相册' })).toBeVisible()
  await page.getByRole('button', { name: '上移' }).last().click()
  await expect.poll(shape).toBeCloseTo(0.5)
  // Moving the second photo up restores the first order but not the paid state: the button names a
  // price again.
  await expect(page.getByRole('button', { name: /生成长图.*消耗 2 积分/ })).toBeVisible()
})

for (const drawn of ['beside the page', 'on the page, as older iPhones must'])
  test(`a photo that is stored on its side is cut as the user saw it, ${drawn}`, async ({
    page,
    account,
  }) => {
    // Has to run before the page is opened, because an init script takes effect only on documents
    // loaded after it.
    if (drawn.startsWith('on'))
      await page.addInitScript(() => Reflect.deleteProperty(window, 'OffscreenCanvas'))
    await account.signIn({ points: 10 })
    await page.goto(tool('crop'))
    await pickPhotos(page, [{ name: 'side.jpg', buffer: onItsSide(await drawPhoto(page, 400, 300)) }])
    await onTop(page).getByText('16:9').click()
    await onTop(page).getByText('靠下').click()
    // The size is that of the turned photo. A 16:9 cut over the full width of 300 is 300 × 9 / 16
    // = 168.75 high, rounded to 169.
    await expect(onTop(page).getByText('300 × 400 → 300 × 169')).toBeVisible()
    await tap(page, /生成裁剪图.*消耗/)

    const download = page.waitForEvent('download')
    await tap(page, '保存到相册')
    await expect(page.getByText('已保存到相册')).toBeVisible()
    // Turned upright, the photo is red in rows 0 to 199 and blue below. The lower cut covers rows
    // 231 to 399, so its middle is blue; a cut along the stored pixels would miss that size or
    // colour.
    expect(await look(page, await download)).toEqual({ width: 300, height: 169, color: 'blue' })

    // Another ratio has its price; the first one can still be saved.
    await onTop(page).getByText('4:3').click()
    await expect(page.getByRole('button', { name: /生成裁剪图.*消耗 2 积分/ })).toBeVisible()
    await expect(page.getByRole('region', { name: '裁剪结果' })).toContainText('保存到相册')
  })

test('a user short of points buys some, finds photo and settings, and pays once although the answer is lost', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1 })
  await page.goto(tool('crop'))
  await pickPhotos(page, [{ name: 'a.jpg', buffer: await drawPhoto(page, 400, 300) }])
  await onTop(page).getByText('9:16').click()
  await tap(page, /生成裁剪图.*消耗/)
  await tap(page, '立即充值')
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await page
    .frameLocator('iframe[title="支付"]')
    .getByRole('button', { name: '确认支付', exact: true })
    .click()
  await page.getByRole('dialog', { name: '充值成功' }).getByRole('button', { name: '知道了' }).click()

  // Photo and ratio have outlived the purchase: 300 × 9 / 16 gives a width of 169 again.
  await expect(onTop(page).getByText('400 × 300 → 169 × 300')).toBeVisible()
  await account.order('ToolboxBilling.Charge', { drop: 'answer' })
  await tap(page, /生成裁剪图.*消耗/)
  await expect(page.getByText('裁剪完成')).toBeVisible()
  await expect(onTop(page).getByRole('button', { name: '保存到相册' })).toBeVisible()
  // 1 point at the start, 1400 bought and 2 spent make 1399.
  expect(await account.points()).toBe(1399)
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(1)
})

test('what cannot be read or is refused stays out, and the others are there', async ({ page, account }) => {
  await account.signIn()
  await page.goto(tool('longimage'))
  const photo = await drawPhoto(page, 400, 300)
  // The second photo has the same bytes as the first and differs only in its name; the third
  // breaks off after 40 bytes. Two fail and one stays.
  await pickPhotos(page, [
    { name: 'a.jpg', buffer: photo },
    { name: 'blocked.jpg', buffer: photo },
    { name: 'broken.jpg', buffer: photo.subarray(0, 40) },
  ])
  await expect(page.getByText('2 张图片添加失败，请更换图片重试')).toBeVisible()
  await expect(onTop(page).getByText('图片（1/9)')).toBeVisible()
  await tap(page, /生成长图/)
  await expect(page.getByText('至少选择 2 张图片')).toBeVisible()
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(0)
})

test('a text becomes a code that can be read; one that is too long costs nothing', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto(tool('qrcode'))
  const field = onTop(page).getByRole('textbox', { name: '输入内容' })
  // Each x is one byte, so this is 272 bytes, two above the limit.
  await field.fill('x'.repeat(272))
  await tap(page, /生成二维码/)
  await expect(page.getByText('内容过长（272 字节），请精简到 270 字节以内')).toBeVisible()
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(0)

  await field.fill(' 海边的猫 https://a.b/?q=1 ')
  await tap(page, /生成二维码/)
  const download = page.waitForEvent('download')
  await tap(page, '保存到相册')
  const { width, text } = await readCode(page, await readFile(await (await download).path()))
  // The blanks at both ends are not in the code, while the one in the middle is kept.
  expect({ width, text }).toEqual({ width: 627, text: '海边的猫 https://a.b/?q=1' })
})
