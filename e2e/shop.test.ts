/*
 * Walks through the ordering pages of a shop from the form to the finished work and back into the
 * form. Each test signs in with a known number of points, orders something, disturbs the order
 * with a failure, a refusal, a lost answer or a second tab, and then compares the balance, the
 * recorded requests or the refilled form. The account fixture sets the pace of the work and the
 * next answer of a service, so its calls must come before the tap they are meant for.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, chooseFromAlbum, onTop, picture, tap } from './steps'

/**
 * Looks only inside what onTop returns. A plain string also matches as part of a longer name,
 * which is why several callers pass a pattern anchored at the start.
 */
const button = (page: Page, name: string | RegExp) => onTop(page).getByRole('button', { name })
/**
 * Takes the first card, so the work to be repeated has to stand at the head of the list.
 */
async function makeAgain(page: Page) {
  await page.locator('.works-card').getByRole('button', { name: '更多操作' }).first().click()
  await page.getByText('制作同款').click()
}
const media = (name: string) => `stand-in/media/${name}.webp`

test('a product video that fails is followed over a reload, found in the list, started once more and saved', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 0 })
  await page.goto('/h5/#/pages/agent/product-video')
  // The percent sign is not followed by two hex digits, so decoding this text once too often would
  // throw, and the ampersand would end a query value. The form must show it unchanged at the end.
  const link = 'https://shop.example/serum?title=100%棉&生成失败'
  await onTop(page).getByRole('textbox').fill(link)
  await onTop(page).getByText('京东', { exact: true }).click()
  await tap(page, /^开始智能生成/)
  await expect(onTop(page).getByText('抓取商品信息')).toBeInViewport()
  await page.reload()
  // Checked before the pace is raised, while the status still ends in 中, so the reload really
  // meets unfinished work.
  await expect(onTop(page).getByRole('status')).toHaveText(/中$/)

  await account.speed(50)
  await expect(onTop(page).getByRole('status')).toHaveText('失败')
  await tap(page, '查看历史记录')
  await button(page, '查看玻尿酸保湿精华 30ml').click()
  // The answer is lost, but the work has begun.
  await account.order('Agent.RetryWorkflow', { html: 'answer' })
  // A double click and a lost answer both invite a second order. The request count below allows
  // one.
  await button(page, '重新生成').dblclick()
  await expect(onTop(page).getByRole('status')).toHaveText('已完成')
  await expect(onTop(page).getByRole('img', { name: '已完成' })).toHaveCount(5)
  expect(await account.requests('Agent.RetryWorkflow')).toHaveLength(1)

  const download = page.waitForEvent('download')
  await tap(page, '下载视频')
  expect((await download).suggestedFilename()).toMatch(/\.mp4$/)
  await tap(page, '查看作品')
  await makeAgain(page)
  await expect(onTop(page).getByRole('textbox')).toHaveValue(link)
  await expect(onTop(page).getByRole('radio', { name: '京东' })).toBeChecked()
})

test('a failed marketing video gives its points back, and two open tabs pay for one more', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 25 })
  await account.speed(50)
  await page.goto('/h5/#/pages/agent/marketing-master')
  await onTop(page).getByRole('textbox').fill('咖啡杯生成失败')
  await chooseFromAlbum(button(page, '上传商品主图'), media('coffee'))
  await expect(button(page, '更换商品主图')).toBeVisible()
  await button(page, /^开始生成营销视频/).dblclick()
  await tap(page, '继续生成')
  await expect(onTop(page).getByRole('status')).toHaveText('失败')
  await expect(onTop(page).getByRole('button', { name: /25.*积分/ })).toBeVisible()
  // The failed video has cost nothing in the end: 25 points before, 25 after.
  expect(await account.points()).toBe(25)

  await tap(page, '我的作品')
  await button(page, '查看咖啡杯生成失败').click()
  await expect(button(page, /^重新生成/)).toContainText('消耗 10 积分')
  // A second page of the same context shares its storage, and with it the login.
  const second = await context.newPage()
  await second.goto(page.url())
  await expect(button(second, /^重新生成/)).toBeVisible()
  // Failed work gives its points back, so at a high pace the balance could have recovered before
  // it is read.
  await account.speed(1)
  await Promise.all([page, second].map((tab) => tap(tab, /^重新生成/)))
  for (const tab of [page, second]) await expect(onTop(tab).getByText('正在获取最新状态')).toBeVisible()
  // One retry costs 10, so 25 − 10 = 15. Had both tabs paid, 5 would be left.
  expect(await account.points()).toBe(15)
})

test('a fashion video keeps what was chosen while a garment is refused and the points are short', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 30 })
  await page.goto('/h5/#/pages/video/kelingMix')
  // The refused picture is in the middle: the message must count it as the second, and the other
  // two must stay.
  await chooseFromAlbum(button(page, '添加图片'), [picture('red'), picture('blocked'), picture('blue')])
  await expect(page.getByText('第2张：该图片不符合平台规则，请更换后重试')).toBeVisible()
  await expect(button(page, /^查看第 \d 个/)).toHaveCount(2)

  await chooseFiles(button(page, /上传模特/), media('girl'))
  await expect(button(page, '我的模特')).toHaveAttribute('aria-pressed', 'true')
  await button(page, '雪山湖边').click()
  await button(page, /自定义动作/).click()
  await tap(page, /^输入动作描述/)
  const action = page.getByRole('textbox', { name: '输入自定义动作' })
  await action.fill('模特转身微笑')
  // Leaving with the back button does not confirm the text, yet it has to be there when the field
  // is opened again.
  await page.goBack()
  await button(page, /自定义动作/).click()
  await tap(page, /^输入动作描述/)
  await expect(action).toHaveValue('模特转身微笑')
  await action.fill('模特转身微笑\n慢慢走向镜头')
  await tap(page, '确定')
  await expect(button(page, /^立即生成/)).toContainText('消耗 20 积分')

  // The refusal names 48 points although the button said 20. With 30 in the account, the page must
  // work out 48 − 30 = 18 missing from the service's text.
  await account.order('Template.generate', {
    refuse: { code: 2002, text: '本次需要 48 积分，余额不够', inside: true },
  })
  await tap(page, /^立即生成/)
  await expect(page.getByText('还差 18 积分')).toBeVisible()
  await tap(page, '取消')
  // The choices have to survive the reload, as the next order is sent without choosing anything
  // again.
  await page.reload()
  await expect(button(page, '雪山湖边')).toHaveAttribute('aria-pressed', 'true')
  await tap(page, /^立即生成/)
  await tap(page, '查看作品')
  await expect(page.locator('.works-card')).toHaveCount(1)
  // The refused order took nothing and the second one took 20, which leaves 10 of 30.
  expect(await account.points()).toBe(10)
  const orders = await account.requests('Template.generate')
  // The last order counts, since an earlier one was refused. The pattern also requires the red
  // picture to come before the blue one.
  expect(orders.at(-1)!.body).toMatchObject({
    model_id: 0,
    scene_id: 203,
    action_prompt: '模特转身微笑\n慢慢走向镜头',
    ref_images: expect.stringMatching(/red\.png.*blue\.png/),
  })
})

test('a picture and a note for a shop are made again with all that their orders had brought', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 15 })
  await account.speed(100)
  const pictures = onTop(page).locator('.uploads img')

  // Encoding is needed here, because a bare percent sign would make the query value malformed.
  await page.goto(`/h5/#/pages/video/video-sales?prompt=${encodeURIComponent('100%棉的裙子')}`)
  for (const [label, name] of Object.entries({ 商品图: 'serum', 模特图: 'girl', 背景图: 'lake' })) {
    await chooseFromAlbum(button(page, new RegExp(label)), media(name))
    // Each upload is awaited before the next begins; the button's new name shows that the picture
    // has been taken.
    await expect(button(page, new RegExp(`更换.*${label}`))).toBeVisible()
  }
  await account.order('VideoSales.Generate', { html: 'answer' })
  await tap(page, /^一键生成/)
  await expect(page.getByText('网络中断，任务可能已提交')).toBeVisible()
  await tap(page, '查看作品')
  await makeAgain(page)
  await expect(onTop(page).getByRole('textbox')).toHaveValue('100%棉的裙子')
  await expect(pictures).toHaveCount(3)
  // The order was charged although its answer was lost: 15 − 10 = 5. The note below takes the
  // remaining 5.
  expect(await account.points()).toBe(5)

  await tap(page, '返回')
  await page.goto('/h5/#/pages/video/product-note')
  await chooseFromAlbum(button(page, '添加图片'), media('serum'))
  await expect(pictures).toHaveCount(1)
  await onTop(page).getByRole('textbox').fill('保湿精华')
  await tap(page, /^立即生成/)
  await tap(page, '查看作品')
  await makeAgain(page)
  await expect(onTop(page).getByRole('textbox')).toHaveValue('保湿精华')
  await expect(pictures).toHaveCount(1)
  expect(await account.points()).toBe(0)
})
