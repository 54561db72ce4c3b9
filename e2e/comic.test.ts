/*
 * The tests order films on the comic page, in its story mode and in the mode that mixes the user's
 * own clips. They compare the order that was sent with what the page showed at that time. Uploads
 * are held back, and deletions, lists and orders are made to fail. A clip or a piece of music that
 * the page can't show must not slip into an order.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, holdBack, onTop, tap } from './steps'

const text = (page: Page, name: string) => onTop(page).getByRole('textbox', { name })
/**
 * The sentence has 17 characters, so this makes 68. Its first 16, without the full stop, serve
 * below to find the work.
 */
const narration = '清晨的海边，小猫追着浪花跑来跑去。'.repeat(4)

test('a story is made with the voice, music and subtitles that the page shows', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/comic')
  await onTop(page).getByText('悬疑惊悚').click()
  // The wave in front is not part of the order: story_text further down equals the narration
  // alone.
  await text(page, '故事文案').fill(`🌊${narration}`)
  await onTop(page).getByText('20镜 · 40s').click()
  await tap(page, '城市漫步')
  await tap(page, '查看全部')
  const picker = page.getByRole('dialog', { name: '选择配音音色' })
  await picker.getByRole('radio').nth(1).check()
  await tap(page, '确定使用')
  await tap(page, /淡入$/)
  await onTop(page).getByText('16:9 横屏').click()
  await expect(page.locator('summary', { hasText: '字幕效果预览' })).toContainText('横屏')
  await tap(page, /^开始生成漫画/)
  await tap(page, '查看作品')
  await expect(onTop(page).getByText(narration.slice(0, 16))).toBeVisible()
  expect(await account.points()).toBe(80)
  const [order] = await account.requests('AiComic.Create')
  // The subtitle settings travel as one JSON text, so the chosen 淡入 is looked for in it as
  // fade_in. For the music, any value that isn't empty will do.
  expect(order!.body).toMatchObject({
    story_text: narration,
    style: '悬疑惊悚',
    scene_count: 20,
    bgm: expect.stringMatching(/./),
    subtitle: expect.stringContaining('"animation":"fade_in"'),
  })
})

test('an own clip is uploaded while the text is written, and cannot be ordered once it is deleted', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/comic')
  await onTop(page).getByText('混剪推文').click()
  // The upload stands still until letGo is called, so the order below surely comes while it is
  // running.
  const letGo = await holdBack(page, /Asset\.Upload/)
  const clip = { name: 'cat.mp4', mimeType: 'video/mp4', buffer: readFileSync('stand-in/media/clip-cat.mp4') }
  await chooseFiles(onTop(page).getByRole('button', { name: '上传素材' }), clip)
  await text(page, '解说文案').fill(narration)
  // A film that is ordered now would show another clip.
  await tap(page, /^开始混剪/)
  await expect(page.getByText('素材上传中，请稍候，或先选择其他素材')).toBeVisible()
  letGo()
  const own = onTop(page).getByRole('button', { name: /^我的素材/ })
  // The finished clip is selected by itself, and the text typed in the meantime is still there.
  await expect(own).toHaveAttribute('aria-pressed', 'true')
  await expect(text(page, '解说文案')).toHaveValue(narration)

  await tap(page, /^预览我的素材/)
  // The first deletion gets an HTML page as its answer and has to be reported as failed. The clip
  // must stay, since the second try starts from the same preview.
  await account.order('AiComic.deleteMaterial', { html: true })
  await tap(page, '删除')
  await tap(page, '确认')
  await expect(page.getByText('删除失败')).toBeVisible()
  await tap(page, '删除')
  await tap(page, '确认')
  await expect(own).toHaveCount(0)
  await tap(page, /^开始混剪/)
  await expect(page.getByText('请选择视频素材')).toBeVisible()
  // Neither the order during the upload nor the one after the deletion may have reached the
  // service.
  expect(await account.requests('AiComic.Create')).toHaveLength(0)
})

test('a film has only the clip and the music that the page can still show', async ({ page, account }) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/video/comic')
  // This music is chosen in the story mode and matters at the end, when its list can't be loaded.
  await tap(page, '城市漫步')
  await onTop(page).getByText('混剪推文').click()
  await text(page, '解说文案').fill(narration)
  // The page can't read the answer to saving the clip, yet the clip has to turn up and be
  // selected.
  await account.order('AiComic.saveMaterial', { html: 'answer' })
  const clip = { name: 'cat.mp4', mimeType: 'video/mp4', buffer: readFileSync('stand-in/media/clip-cat.mp4') }
  await chooseFiles(onTop(page).getByRole('button', { name: '上传素材' }), clip)
  const own = onTop(page).getByRole('button', { name: /^我的素材/ })
  await expect(own).toHaveAttribute('aria-pressed', 'true')

  // The refusal says that the clip is gone, and the empty list agrees. The page has to drop its
  // selection, so the next tap asks for a clip instead of ordering.
  await account.order('AiComic.Create', { refuse: { code: 400, text: '视频素材不存在或已删除' } })
  await account.order('AiComic.getMyMaterials', { answer: { list: [] } })
  await tap(page, /^开始混剪/)
  // While an order is sent, no page is on top, and no clip would be found there.
  await expect(onTop(page).getByText('暂无我的素材')).toBeVisible()
  await expect(own).toHaveCount(0)
  await tap(page, /^开始混剪/)
  await expect(page.getByText('请选择视频素材')).toBeVisible()
  // The empty list was answered once. The retry gets the real one, and the clip is back but has to
  // be chosen by hand.
  await onTop(page).getByRole('button', { name: '点击重试' }).click()
  await own.click()

  // After the reload the page has no music to show. The order must then say 'none' and not carry
  // the earlier choice unseen.
  await account.order('AiComic.getBgmList', { html: true })
  await page.reload()
  await expect(onTop(page).getByText('音乐加载失败')).toBeVisible()
  await expect(own).toHaveAttribute('aria-pressed', 'true')
  await tap(page, /^开始混剪/)
  await expect(page.getByRole('button', { name: '查看作品' })).toBeVisible()
  const orders = await account.requests('AiComic.Create')
  // The pattern allows digits and no comma, so exactly one clip is in the order.
  expect(orders.at(-1)!.body).toMatchObject({ bgm: 'none', material_ids: expect.stringMatching(/^\d{2,}$/) })
})
