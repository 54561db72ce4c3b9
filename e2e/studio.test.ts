import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack, openAnew, runAhead } from './steps'

const copies = 'Video.Create'
const banana = '/h5/#/pages/image/banana'
const videoStudio = '/h5/#/pages/demo/video-studio'

const prompt = (page: Page) => page.getByRole('textbox')
const generate = (page: Page) => page.getByRole('button', { name: /立即生成|生成中/ })

test.describe('a studio whose copies are sent together', () => {
  test.beforeEach(async ({ page, account }) => {
    await account.signIn({ points: 45 })
    await page.clock.install()
    await page.goto(banana)
    await expect(page.getByText('45 积分')).toBeVisible()
  })

  test('four copies are paid for once and wait in the works', async ({ page, account }) => {
    await account.order('Content.CheckText', { delay: 300 })
    await prompt(page).fill('海边的猫')
    await page.getByRole('radio', { name: /快速版/ }).check()
    await page.getByRole('radio', { name: '4张' }).check()
    await expect(generate(page)).toContainText('消耗 32 积分')
    // The second tap falls into the check of the words, which takes a moment.
    await generate(page).dblclick()
    await page.getByRole('button', { name: '查看作品' }).click()
    await expect(page).toHaveURL(/works\/index$/)
    expect(await account.requests(copies)).toHaveLength(4)
    expect(await account.points()).toBe(13)
  })

  test('refused words are refused again at once, and nothing is paid', async ({ page, account }) => {
    await prompt(page).fill('赌博')
    for (const _ of [1, 2]) {
      await generate(page).click()
      const reason = page.getByText('该内容不符合平台规则，请修改提示词后重试')
      await expect(reason).toBeVisible()
      await runAhead(page, expect(reason).toBeHidden())
    }
    await expect(prompt(page)).toHaveValue('赌博')
    expect(await account.requests('Content.CheckText')).toHaveLength(1)
    expect(await account.requests(copies)).toHaveLength(0)
  })

  test('missing points are told before anything is sent, with the way to get them', async ({
    page,
    account,
  }) => {
    await account.order('Video.GetBalance', { answer: { balance: 9.5 }, times: 9 })
    await page.reload()
    await prompt(page).fill('海边的猫')
    await generate(page).click()
    await expect(page.getByText('还差 1 积分')).toBeVisible()
    await page.getByRole('button', { name: '立即充值' }).click()
    await expect(page).toHaveURL(/plans\/index\?returnPage=pages%2Fimage%2Fbanana&/)
    expect(await account.requests(copies)).toHaveLength(0)
    await page.goBack()
    await expect(prompt(page)).toHaveValue('海边的猫')
  })

  test('a copy that the service refuses costs nothing, and the others go on', async ({ page, account }) => {
    await account.order(copies, { refuse: { code: 500, text: '排队已满' } })
    await prompt(page).fill('海边的猫')
    await page.getByRole('radio', { name: '2张' }).check()
    await generate(page).click()
    await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
    expect(await account.points()).toBe(35)
  })

  test('a login that ends meanwhile leads to the login page and keeps the form', async ({
    page,
    account,
  }) => {
    await account.order(copies, { expire: true })
    await prompt(page).fill('海边的猫')
    await generate(page).click()
    await expect(page).toHaveURL(/user\/login$/)
    await page.goBack()
    await expect(page.getByRole('textbox', { name: '图片描述' })).toHaveValue('海边的猫')
  })

  test('a reload brings back a half-filled form, and so does a new visit', async ({ page }) => {
    await prompt(page).fill('海边的猫')
    await page.getByRole('radio', { name: '2张' }).check()
    await page.reload()
    await expect(prompt(page)).toHaveValue('海边的猫')
    await expect(page.getByRole('radio', { name: '2张' })).toBeChecked()

    await openAnew(page, banana)
    await expect(prompt(page)).toHaveValue('海边的猫')
    await expect(page.getByRole('radio', { name: '2张' })).toBeChecked()
  })

  test('a reload behind “提交成功” does not offer the paid job again', async ({ page, account }) => {
    await prompt(page).fill('海边的猫')
    await generate(page).click()
    await expect(page.getByText('提交成功')).toBeVisible()
    await page.reload()
    await page.getByRole('button', { name: '查看作品' }).click()
    await expect(page.getByText('海边的猫')).toBeVisible()
    expect(await account.requests(copies)).toHaveLength(1)
  })
})

test.describe('going back during a submit', () => {
  test.beforeEach(async ({ page, account }) => {
    await account.signIn({ points: 45 })
    await page.goto('/h5/')
    // The way back leads here only once the page is there.
    await expect(page.getByRole('navigation', { name: '主导航' })).toBeVisible()
    await page.goto(banana)
    await prompt(page).fill('海边的猫')
  })

  test('cancels it while the words are looked at', async ({ page, account }) => {
    const answer = await holdBack(page, /Content\.CheckText/)
    await generate(page).click()
    await expect(page.getByText('提交中...')).toBeVisible()
    await page.goBack()
    await expect(page.getByText('已取消提交')).toBeVisible()
    await expect(prompt(page)).toHaveValue('海边的猫')
    answer()
    await page.waitForTimeout(500)
    expect(await account.requests(copies)).toHaveLength(0)
    expect(await account.points()).toBe(45)
  })

  test('leaves the page once the job is on its way, and says how it ended', async ({ page, account }) => {
    const answer = await holdBack(page, /App\.Video\.Create/)
    await generate(page).click()
    await expect.poll(() => account.requests(copies)).toHaveLength(1)
    await page.goBack()
    await expect(page).toHaveURL(/index\/index$|h5\/#?\/?$/)
    await expect(page.getByText('提交中...')).toBeHidden()
    answer()
    await expect(page.getByText('任务已提交，可在作品中查看')).toBeVisible()
    expect(await account.points()).toBe(35)
  })

  test('and then a reload, which loses the answer: the next visit tells of it', async ({ page, account }) => {
    await holdBack(page, /App\.Video\.Create/)
    await generate(page).click()
    await expect.poll(() => account.requests(copies)).toHaveLength(1)
    await page.goBack()
    await expect(page).toHaveURL(/index\/index$|h5\/#?\/?$/)
    await page.reload()
    await page.goto(banana)
    await expect(page.getByText('网络中断，任务可能已提交')).toBeVisible()
    await page.getByRole('button', { name: '关闭' }).click()
    await expect(prompt(page)).toHaveValue('海边的猫')
  })
})

for (const { what, order } of [
  { what: 'a lost network', order: { drop: 'answer' as const } },
  { what: 'a gateway’s error page', order: { html: 'answer' as const } },
]) {
  test(`a job whose answer was swallowed by ${what} is looked for in the works, not paid for again`, async ({
    page,
    account,
  }) => {
    await account.signIn({ points: 1000 })
    await account.order(copies, order)
    await page.goto(videoStudio)
    await prompt(page).fill('夕阳下的帆船')
    await generate(page).click()
    await expect(page.getByText('提交结果未知')).toBeVisible()
    await page.getByRole('button', { name: '查看作品' }).click()
    await expect(page.getByText('夕阳下的帆船')).toBeVisible()
    expect(await account.requests(copies)).toHaveLength(1)
  })
}

test('a studio with a quoted price sends the first copy now and the others while the user goes on', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000 })
  await page.goto(videoStudio)
  await page.getByRole('radio', { name: '10秒' }).check()
  await page.getByRole('radio', { name: '3个' }).check()
  await expect(generate(page)).toContainText('消耗 360 积分')
  await prompt(page).fill('夕阳下的帆船')
  await generate(page).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect.poll(() => account.points()).toBe(640)

  await expect(page).toHaveURL(/works\/index$/)
  await openAnew(page, videoStudio)
  await expect(page.getByRole('radio', { name: '10秒' })).toBeChecked()
  // What was ordered would otherwise be paid again by one tap.
  await expect(prompt(page)).toHaveValue('')
})

test('a price that the button did not name is named before anything is paid', async ({ page, account }) => {
  await account.signIn({ points: 1000 })
  const dear = { config: { banana: { model: { banana2: 25 } } } }
  await account.order('Tenant.GetPublicPointsConfig', { answer: dear })
  const answer = await holdBack(page, /GetPublicPointsConfig/)
  await page.goto(banana)
  await prompt(page).fill('海边的猫')
  await expect(generate(page)).toContainText('消耗 10 积分')
  await generate(page).click()
  answer()
  await expect(page.getByText('本次需要消耗 25 积分，确定提交吗？')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await account.requests(copies)).toHaveLength(0)
  await expect(generate(page)).toContainText('消耗 25 积分')
})
