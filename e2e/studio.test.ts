import { expect, test } from './fixtures'

const copies = 'Video.Create'

test.describe('a studio whose copies are sent together', () => {
  test.beforeEach(async ({ page, account }) => {
    await account.signIn({ points: 45 })
    await page.goto('/h5/#/pages/image/banana')
    await expect(page.getByText('45 积分')).toBeVisible()
  })

  test('four copies are paid for once and wait in the works', async ({ page, account }) => {
    await account.order('Content.CheckText', { delay: 300 })
    await page.getByRole('textbox').fill('海边的猫')
    await page.getByText('4张').click()
    await expect(page.getByRole('button', { name: '立即生成' })).toContainText('消耗 40 积分')
    // The second tap falls into the check of the words, which takes a moment.
    await page.getByRole('button', { name: '立即生成' }).dblclick()
    await page.getByRole('button', { name: '查看作品' }).click()
    await expect(page).toHaveURL(/works\/index$/)
    expect(await account.requests(copies)).toHaveLength(4)
    expect(await account.points()).toBe(5)
  })

  test('refused words are refused again at once, and nothing is paid', async ({ page, account }) => {
    await page.getByRole('textbox').fill('赌博')
    for (const _ of [1, 2]) {
      await page.getByRole('button', { name: '立即生成' }).click()
      await expect(page.getByText('该内容不符合平台规则，请修改提示词后重试')).toBeVisible()
      await expect(page.getByText('该内容不符合平台规则，请修改提示词后重试')).toBeHidden()
    }
    await expect(page.getByRole('textbox')).toHaveValue('赌博')
    expect(await account.requests('Content.CheckText')).toHaveLength(1)
    expect(await account.requests(copies)).toHaveLength(0)
  })

  test('missing points are told before anything is sent, with the way to get them', async ({
    page,
    account,
  }) => {
    await account.order('Video.GetBalance', { answer: { balance: 9.5 }, times: 9 })
    await page.reload()
    await page.getByRole('textbox').fill('海边的猫')
    await page.getByRole('button', { name: '立即生成' }).click()
    await expect(page.getByText('还差 1 积分')).toBeVisible()
    await page.getByRole('button', { name: '立即充值' }).click()
    await expect(page).toHaveURL(/plans\/index\?returnPage=pages%2Fimage%2Fbanana$/)
    expect(await account.requests(copies)).toHaveLength(0)
    await page.goBack()
    await expect(page.getByRole('textbox')).toHaveValue('海边的猫')
  })

  test('a copy that the service refuses costs nothing, and the others go on', async ({ page, account }) => {
    await account.order(copies, { refuse: { code: 500, text: '排队已满' } })
    await page.getByRole('textbox').fill('海边的猫')
    await page.getByText('2张').click()
    await page.getByRole('button', { name: '立即生成' }).click()
    await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
    expect(await account.points()).toBe(35)
  })

  test('a login that ends meanwhile leads to the login page and keeps the form', async ({
    page,
    account,
  }) => {
    await account.order(copies, { expire: true })
    await page.getByRole('textbox').fill('海边的猫')
    await page.getByRole('button', { name: '立即生成' }).click()
    await expect(page).toHaveURL(/user\/login$/)
    await page.goBack()
    await expect(page.getByRole('textbox', { name: '图片描述' })).toHaveValue('海边的猫')
  })
})

test('a job whose answer is lost is looked for in the works, not paid for again', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000 })
  await account.order(copies, { drop: 'answer' })
  await page.goto('/h5/#/pages/demo/video-studio')
  await page.getByRole('textbox').fill('夕阳下的帆船')
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByText('任务可能已提交')).toBeVisible()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect(page.getByText('夕阳下的帆船')).toBeVisible()
  expect(await account.requests(copies)).toHaveLength(1)
})

test('a studio with a quoted price sends the first copy now and the others while the user goes on', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 1000 })
  await page.goto('/h5/#/pages/demo/video-studio')
  await page.getByText('10秒').click()
  await page.getByText('3个').click()
  await expect(page.getByRole('button', { name: '立即生成' })).toContainText('消耗 360 积分')
  await page.getByRole('textbox').fill('夕阳下的帆船')
  await page.getByRole('button', { name: '立即生成' }).click()
  await page.getByRole('button', { name: '查看作品' }).click()
  await expect.poll(() => account.points()).toBe(640)

  await page.goto('/h5/#/pages/demo/video-studio')
  await expect(page.getByRole('textbox')).toHaveValue('夕阳下的帆船')
  await expect(page.getByRole('radio', { name: '10秒' })).toBeChecked()
})
