/*
 * Follows a user from own photos through a trained face model to a finished portrait, and checks
 * the ways off that path: too few photos, too few points, and no sign-in. Photos go in through one
 * helper, and the names given to them decide which are taken. Requests for training and for
 * portraits are counted, because each must be sent once even on a double click.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFromAlbum, onTop, picture } from './steps'

const portraits = '/h5/#/pages/ai-photo/index'
const [train, generate] = ['AiPhoto.TrainModel', 'AiPhoto.Generate']

const addPhotos = (page: Page, names: string[]) =>
  chooseFromAlbum(
    page.getByRole('button', { name: '添加照片' }),
    names.map((name) => picture(name)),
  )

test('own photos become a face model and then a portrait in the works, and an impatient user pays once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 17 })
  await page.goto(portraits)
  await page.getByText('水墨江南').click()
  await expect(page.getByText('请先完成数字分身训练')).toBeVisible()

  await page.getByRole('button', { name: '立即生成我的写真' }).click()
  const start = page.getByRole('button', { name: '开始训练（消耗 15 积分）' })
  // Ten names are given but the blocked one is refused, which leaves nine, one short of the ten
  // that training needs.
  await addPhotos(page, [...'12345', 'blocked', ...'6789'])
  await expect(page.getByText('已选 9/20 张（至少10张）')).toBeVisible()
  await expect(start).toBeDisabled()
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '立即生成我的写真' }).click()
  // The sheet was closed in between and must still hold the nine photos, so one more is enough to
  // enable the start.
  await addPhotos(page, ['10'])
  await start.dblclick()
  await page.getByRole('button', { name: '去作品页查看' }).click()
  await expect(page).toHaveURL(/works\/index$/)
  await expect(onTop(page).getByText('数字分身')).toBeVisible()
  expect(await account.requests(train)).toHaveLength(1)

  // Set before the page is opened again, which then finds the model ready.
  await account.speed(100_000)
  await page.goto(portraits)
  await expect(page.getByText('数字分身已就绪')).toBeVisible()
  await page.getByText('水墨江南').click()
  // Holds the answer back so that the second click comes while the first request is still open.
  await account.order(generate, { delay: 300 })
  await page.getByRole('button', { name: '立即生成', exact: true }).dblclick()
  await expect(page).toHaveURL(/works\/index$/)
  await expect(page.getByRole('tab', { name: '图文', selected: true })).toBeVisible()
  await expect(onTop(page).getByText('水墨江南')).toBeVisible()
  expect(await account.requests(generate)).toHaveLength(1)
  // Training takes 15 of the 17 points and the portrait the last 2.
  expect(await account.points()).toBe(0)
})

test('missing points lead to the plans and back to the uploaded photos', async ({ page, account }) => {
  await account.signIn({ points: 14.5 })
  await page.goto(portraits)
  await page.getByRole('button', { name: '立即生成我的写真' }).click()
  await addPhotos(page, [...'0123456789'])
  await page.getByRole('button', { name: /^开始训练/ }).click()
  // 15 - 14.5 is half a point, which is shown rounded up to 1.
  await expect(page.getByText('还差 1 积分')).toBeVisible()
  await page.getByRole('button', { name: '立即充值' }).click()
  await expect(page).toHaveURL(/plans\/index/)
  await page.goBack()
  await expect(page.getByText('已选 10/20 张（至少10张）')).toBeVisible()
  // Phones drop pages in the background.
  await page.reload()
  // A reload empties the memory of the page, so the ten photos must have been kept outside it.
  await expect(page.getByText('已选 10/20 张（至少10张）')).toBeVisible()
})

test('a visitor sees the styles, is asked to sign in only by a tap, and can ask again for styles that failed', async ({
  page,
  account,
}) => {
  // Only the first load of the styles fails; the tap on the button that loads them again gets an
  // answer.
  await account.order('AiPhoto.GetTemplates', { drop: true })
  await page.addInitScript(() =>
    localStorage.setItem('KEY_BOT_PRIVACY_POLICY_AGREED', '{"data":true,"expiresAt":null}'),
  )
  await page.goto(portraits)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(page.getByText('水墨江南')).toBeVisible()
  await expect(page.getByRole('dialog', { name: '登录' })).toBeHidden()
  // Merely looking at the styles must not ask for anything that belongs to an account.
  expect(await account.requests('AiPhoto.GetMyModel')).toHaveLength(0)
  await page.getByText('水墨江南').click()
  await expect(page.getByRole('dialog', { name: '登录' })).toBeVisible()
})
