/*
 * The tests cover two pages that sell photos: cropping to a size for 1 point, and a new background
 * for 5. Each test signs in with a known balance and has the service delay or lose an answer where
 * needed. That has to be arranged before the click that sends the request. Afterwards the balance
 * and the recorded requests show whether double clicks, reloads and repeated choices were paid for
 * more than once.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, openAnew, picture } from './steps'

const choosePhoto = (page: Page, name: string) =>
  chooseFiles(page.getByRole('button', { name }), picture('me'))

test('a photo whose sheet was closed too early is still there, and is saved and paid for once', async ({
  page,
  account,
}) => {
  const crop = 'CertificatePhoto.CropToSize'
  await account.signIn({ points: 10 })
  // The answer takes 1.5 seconds, which leaves time to close the sheet while the crop is still
  // running.
  await account.order(crop, { delay: 1500 })
  await page.goto('/h5/#/pages/certificate-photo/index')
  await page.getByRole('button', { name: '二寸 像素尺寸:413×579px' }).click()
  await choosePhoto(page, '点击上传照片')
  // The second click of the pair must not start another crop. The single request and the 9 points
  // left at the end prove it.
  await page.getByRole('button', { name: '开始裁剪' }).dblclick()
  await expect(page.getByText('AI 正在处理中，请稍候...')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()

  // The next size waits for its turn.
  await page.getByRole('button', { name: '照片尺寸裁剪' }).click()
  await expect(page.getByText('裁剪完成')).toBeVisible()
  await expect(page.getByRole('dialog', { name: '选择裁剪尺寸' })).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()

  // Not even a reload costs what was paid for.
  await page.reload()
  // The wait begins before the click, because a download that starts earlier than its listener
  // would be missed.
  const saved = page.waitForEvent('download')
  await page.getByRole('button', { name: '保存到相册' }).click()
  expect((await saved).suggestedFilename()).toMatch(/^cert_\d+\.png$/)
  await expect(page.getByText('已保存到相册')).toBeVisible()
  // Against an array, toMatchObject compares the length too, so a second request would fail here.
  expect(await account.requests(crop)).toMatchObject([{ body: { size_type: 'two_inch' } }])
  expect(await account.points()).toBe(9)
})

test('one photo is cropped to several sizes, and each of them is paid for once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/certificate-photo/index')
  const crop = async (size: string) => {
    // The name has to begin with the size, so a longer name that merely ends in the same words is
    // not matched.
    await page.getByRole('button', { name: new RegExp(`^${size} 像素尺寸`) }).click()
    await page.getByRole('button', { name: '开始裁剪' }).click()
    await expect(page.getByRole('img', { name: '裁剪后的照片' })).toBeVisible()
    await page.getByRole('button', { name: '关闭' }).click()
  }
  await page.getByRole('button', { name: '照片尺寸裁剪' }).click()
  await choosePhoto(page, '点击上传照片')
  await page.getByRole('button', { name: '关闭' }).click()
  await crop('一寸')
  await crop('二寸')
  // This size was already cropped with the same photo, so it must neither cost a point nor add an
  // entry.
  await crop('一寸')
  const finished = page.getByRole('region', { name: '裁剪结果' }).getByRole('listitem')
  // The later crop stands first, and asking for 一寸 again has not moved it up. An array given to
  // toContainText lets further entries pass, which is why the count is checked as well.
  await expect(finished).toContainText(['二寸', '一寸'])
  await expect(finished).toHaveCount(2)
  expect(await account.points()).toBe(8)
})

test('a new background is paid for once, and a lost answer sends the user to the points ledger', async ({
  page,
  account,
}) => {
  const change = 'CertificatePhoto.ChangeBackground'
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/certificate-photo/change-bg')
  // The label changes while a photo is being made. The pattern covers both labels, so the same
  // locator works throughout.
  const save = page.getByRole('button', { name: /保存图片|处理中/ })
  await save.click()
  await expect(page.getByText('请先上传照片')).toBeVisible()
  await choosePhoto(page, '点击上传你的照片')
  await page.getByRole('radio', { name: '透明' }).check()
  await save.dblclick()
  await page.getByRole('button', { name: '取消' }).click()
  // What is finished is saved for nothing.
  await save.click()
  await page.getByRole('button', { name: '取消' }).click()
  // Three clicks on save have led to one request. The choice 透明 goes out as #FFFFFF.
  expect(await account.requests(change)).toMatchObject([{ body: { background_color: '#FFFFFF' } }])

  await page.getByRole('radio', { name: '浅蓝' }).check()
  // The service does the work and takes its 5 points, but the page doesn't hear of it. That is why
  // the balance is 20 − 5 − 5 = 10 further down.
  await account.order(change, { drop: 'answer' })
  await save.click()
  await page.getByRole('button', { name: '查看积分' }).click()
  await expect(page).toHaveURL(/bill\/point/)
  await page.goBack()
  await expect(page.getByRole('button', { name: '更换照片' })).toBeVisible()
  // The way to the ledger and back must not cost the user the photo or the colour.
  await expect(page.getByRole('radio', { name: '浅蓝' })).toBeChecked()
  expect(await account.points()).toBe(10)

  await save.click()
  // The same photo with the same colour may already be paid for, so the page asks first.
  // Cancelling leaves the balance at 10.
  await expect(page.getByText('可能重复扣费')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await account.points()).toBe(10)
  // Another background is another order.
  await page.getByRole('radio', { name: '红色', exact: true }).check()
  await save.click()
  // The two are 透明 and 红色. The light blue one was paid for but never reached the page, so it isn't
  // among them.
  await expect(page.getByRole('button', { name: '预览图片' })).toHaveCount(2)
  await expect.poll(account.points).toBe(5)
})

test('whoever comes back after a reload has cut off the answer is told once that a photo may be paid for', async ({
  page,
  account,
}) => {
  const change = 'CertificatePhoto.ChangeBackground'
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/certificate-photo/change-bg')
  await choosePhoto(page, '点击上传你的照片')
  await account.order(change, { delay: 3000 })
  await page.getByRole('button', { name: /^保存图片/ }).click()
  // The reload has to wait until the service has the request. A reload before that could stop the
  // order itself, and nothing would have been paid.
  await expect.poll(() => account.requests(change)).toHaveLength(1)
  await page.reload()
  const told = page.getByRole('dialog', { name: '没有收到照片' })
  await told.getByRole('button', { name: '关闭' }).click()
  await page.reload()
  // A dialog is also hidden while the page is still loading. Waiting for the restored photo first
  // gives the next check its meaning.
  await expect(page.getByRole('button', { name: '更换照片' })).toBeVisible()
  await expect(told).toBeHidden()
  // Closing the dialog settles only the message. The doubt about this photo stays, so another save
  // still asks.
  await page.getByRole('button', { name: /^保存图片/ }).click()
  await expect(page.getByText('可能重复扣费')).toBeVisible()
})

test('each paid photo stays, as do the own photo and the colour chosen for it, also after a reload', async ({
  page,
  account,
}) => {
  const change = 'CertificatePhoto.ChangeBackground'
  const address = '/h5/#/pages/certificate-photo/change-bg'
  await account.signIn({ points: 20 })
  await page.goto(address)
  const save = page.getByRole('button', { name: /^保存图片/ })
  const finished = page.getByRole('region', { name: '处理结果' }).getByRole('listitem')
  const make = async (colour: string) => {
    await page.getByRole('radio', { name: colour, exact: true }).check()
    await save.click()
    await page.getByRole('button', { name: '取消' }).click()
  }
  await choosePhoto(page, '点击上传你的照片')
  await make('红色')
  await make('蓝色')
  await expect(finished).toHaveCount(2)

  const expectAll = async () => {
    // The photo has to be restored before the other checks say anything about the page as it was
    // left.
    await expect(page.getByRole('button', { name: '更换照片' })).toBeVisible()
    await expect(page.getByRole('radio', { name: '蓝色', exact: true })).toBeChecked()
    await expect(finished).toHaveCount(2)
    // The button names a price only for a photo that has yet to be made. Blue is finished, so no
    // points are mentioned.
    await expect(save).not.toContainText('积分')
  }
  await openAnew(page, address)
  await expectAll()
  await page.reload()
  await expectAll()

  // The older photo is offered again for nothing.
  await make('红色')
  const saved = page.waitForEvent('download')
  await finished.nth(1).getByRole('button', { name: '保存到相册' }).click()
  await saved
  // Three rounds of make, two of them red, have cost two orders: 20 − 2 × 5 = 10.
  expect(await account.requests(change)).toHaveLength(2)
  expect(await account.points()).toBe(10)
})
