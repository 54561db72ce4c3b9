/*
 * Follows the music form from a description through lyrics to an order, with answers that are
 * lost, cancelled or late. Each test signs in, fills in the form and then looks at the recorded
 * Music.create requests to see whether an order was sent and with what. Where work takes long, the
 * page's clock is installed before the page opens and runAhead moves it while an expectation is
 * awaited.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { holdBack, runAhead } from './steps'

/**
 * Long enough not to bring up the offer to add more, which the five characters used in a later
 * test do.
 */
const description = '一首关于夏天晚风的民谣，木吉他伴奏，安静温柔'
const box = (page: Page, name: string) => page.getByRole('textbox', { name })

test('a description becomes lyrics although an answer is lost, and then a song that plays', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 60 })
  await account.speed(20)
  await page.clock.install()
  await page.goto('/h5/#/pages/music/index')
  await box(page, '歌曲描述').fill(description)
  // A first try without lyrics: the page asks for them instead of ordering.
  await page.getByRole('button', { name: /立即生成.*消耗 50 积分/ }).click()
  await expect(page.getByText('请先AI生成歌词')).toBeVisible()

  // One query about the lyrics goes unanswered, and the page has to go on asking by itself.
  await account.order('Music.query', { drop: true })
  await page.getByRole('button', { name: 'AI生成歌词' }).click()
  await expect(page.getByRole('heading', { name: '歌词生成中' })).toBeVisible()
  // After the first line no opening bracket may follow up to the end, so lyrics still carrying
  // marks such as [Verse] would fail.
  await runAhead(page, expect(box(page, '歌词内容')).toHaveValue(/^傍晚的风 翻过旧城墙\n[^[]*$/))
  await expect(page.getByRole('radio', { name: '自定义歌曲' })).toBeChecked()

  await page.getByRole('button', { name: '民谣' }).click()
  await page.getByRole('radio', { name: '男声' }).check()
  await page.getByRole('button', { name: /立即生成/ }).dblclick()
  await page.getByRole('button', { name: '查看作品' }).click()
  // The double click may produce one order only, so the rest of the list has to be empty.
  const [order, ...others] = await account.requests('Music.create')
  expect(others).toEqual([])
  // No title was typed. It is put together from the chosen style and the first line of the lyrics.
  expect(order!.body).toMatchObject({ title: 'folk·傍晚的风 翻过旧城墙', custom_mode: 1, gender: 'male' })
  // One song costs 50, so 60 − 50 = 10.
  expect(await account.points()).toBe(10)

  await account.speed(100)
  await runAhead(page, expect(page.getByRole('button', { name: '下载' })).toBeVisible())
  await page.getByRole('button', { name: /傍晚的风/ }).click()
  await page.getByRole('button', { name: '播放', exact: true }).click()
  await expect(page.getByRole('button', { name: '暂停', exact: true })).toBeVisible()
})

test('cancelled lyrics leave the description as it is', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/music/index')
  await box(page, '歌曲描述').fill(description)
  await page.getByRole('button', { name: 'AI生成歌词' }).click()
  const cover = page.getByRole('heading', { name: '歌词生成中' })
  await expect(cover).toBeVisible()
  await page.getByRole('button', { name: '取消生成' }).click()
  await expect(page.getByText('已取消生成')).toBeVisible()
  // The cover has to be gone as well, otherwise the description would be kept but out of reach.
  await expect(cover).toBeHidden()
  await expect(box(page, '歌曲描述')).toHaveValue(description)
})

test('a short description may be ordered, or made longer first', async ({ page, account }) => {
  await account.signIn({ points: 60 })
  await page.goto('/h5/#/pages/music/index')
  await expect(page.getByRole('radio', { name: '女声' })).toBeVisible()
  await page.getByRole('radio', { name: '纯音乐' }).check()
  await box(page, '歌曲描述').fill('安静的钢琴')
  await page.getByRole('button', { name: /立即生成/ }).click()
  await page.getByRole('button', { name: '再补充一下' }).click()
  // Choosing to add more closes the question without ordering. The same tap then leads to an order
  // once the user insists.
  expect(await account.requests('Music.create')).toEqual([])
  await page.getByRole('button', { name: /立即生成/ }).click()
  await page.getByRole('button', { name: '继续生成' }).click()
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  // Without a title, the short description itself is used as one.
  await expect(box(page, '歌名')).toHaveValue('安静的钢琴')
})

test('an order waits until the service has told what can be chosen', async ({ page, account }) => {
  await account.signIn({ points: 60 })
  // Set up before the page opens so that it catches the first request. The function it returns
  // lets the answer through.
  const answer = await holdBack(page, /getProviderConfig/)
  await page.goto('/h5/#/pages/music/index')
  await page.getByRole('radio', { name: '纯音乐' }).check()
  await page.getByRole('radio', { name: 'BlueJay' }).check()
  await box(page, '歌曲描述').fill(description)
  // Tapped while the options are still unknown. Their arrival changes the chosen model, so the
  // page asks for a new look and sends nothing.
  await page.getByRole('button', { name: /立即生成/ }).click()
  answer()
  await expect(page.getByText('可选项已更新，请确认后再提交')).toBeVisible()
  await expect(page.getByRole('radio', { name: 'V4.5' })).toBeChecked()
  expect(await account.requests('Music.create')).toEqual([])

  await page.getByRole('radio', { name: '男声' }).check()
  await page.getByRole('button', { name: /立即生成/ }).click()
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  const orders = await account.requests('Music.create')
  // Arrays are compared with their length, so this also proves that the earlier tap did not send
  // an order later.
  expect(orders.map(({ body }) => body)).toMatchObject([{ gender: 'male', model: 'chirp-fenix' }])
})
