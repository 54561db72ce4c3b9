/*
 * The tests write texts for 2 points each and then try to lose them: by reloading, leaving the
 * page, emptying the editor, a refused order or a second tab. A paid text and its edits have to be
 * found again, and the balance shows that nothing was charged twice. The last test takes a line
 * from the public collection to the writing page by way of the clipboard.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, tap } from './steps'

test('a text is paid once by an impatient user, and neither a reload nor a failed second try takes it away', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/copywriting/index')
  await tap(page, /深夜便利店/)
  await expect(onTop(page).getByRole('textbox', { name: '文案主题' })).toHaveValue('深夜便利店')
  // Both clicks together may cost 2 points, which the balance of 8 confirms later.
  await onTop(page)
    .getByRole('button', { name: /生成创作文案.*消耗 2 积分/ })
    .dblclick()

  const text = onTop(page).getByRole('button', { name: /【深夜便利店】/ })
  const editor = onTop(page).getByRole('textbox', { name: '文案' })
  await text.click()
  await editor.fill('今晚，灯给你留着。')
  // The phone drops the page before the edit is saved.
  await page.reload()
  // The editor is open again after the reload and holds the words that were not yet saved.
  await expect(editor).toHaveValue('今晚，灯给你留着。')
  await tap(page, '完成')
  const edited = onTop(page).getByRole('button', { name: '今晚，灯给你留着。' })
  await expect(edited).toBeVisible()
  await page.goBack()
  await page.goForward()
  await expect(edited).toBeVisible()
  await page.goBack()
  // The start page leads back to the last text, which has to be the edited version.
  await tap(page, /上次文案/)
  await expect(edited).toBeVisible()
  expect(await account.points()).toBe(8)

  await edited.click()
  // An empty text is not accepted. The edited one comes back, and the next steps click on it.
  await editor.fill('')
  await tap(page, '完成')
  await expect(page.getByText('文案不能为空，已恢复原文')).toBeVisible()

  // The refused order must leave both the user's words and the 8 points as they are.
  await account.order('Copywriting.Generate', { refuse: { code: 500, text: '模型繁忙', inside: true } })
  await edited.click()
  await tap(page, /^重新生成.*消耗 2 积分/)
  await expect(page.getByText('模型繁忙')).toBeVisible()
  await expect(editor).toHaveValue('今晚，灯给你留着。')
  expect(await account.points()).toBe(8)

  // What its user has written is still there behind the new one.
  await tap(page, /^重新生成/)
  // The new text has the same theme and so the same heading, which is why the first locator finds
  // it too. It costs 2 more points: 8 − 2 = 6.
  await expect(text).toBeVisible()
  expect(await account.points()).toBe(6)
  await tap(page, '看上一版')
  await expect(edited).toBeVisible()
  await tap(page, '看上一版')
  await expect(text).toBeVisible()
  await page.goto('/h5/#/pages/signin/index')
  // Writing a text also counts as a task on the sign-in page, so its progress has to be full.
  await expect(page.getByRole('progressbar', { name: '写一篇文案进度' })).toHaveAttribute(
    'aria-valuenow',
    '100',
  )
})

test('a text that was paid in another tab takes the place of the one that is edited here', async ({
  page,
  account,
  context,
}) => {
  await account.signIn({ points: 10 })
  // The function uses the locator that is declared below it. That works because it is first called
  // after that declaration has run.
  const write = async (tab: Page, theme: string) => {
    await tab.goto('/h5/#/pages/copywriting/create')
    await onTop(tab).getByRole('textbox', { name: '文案主题' }).fill(theme)
    await tap(tab, /^生成创作文案.*消耗/)
    await expect(text(tab, theme)).toBeVisible()
  }
  const text = (tab: Page, theme: string) => onTop(tab).getByRole('button', { name: `【${theme}】` })
  await write(page, '旧书店')
  await text(page, '旧书店').click()
  // Both tabs belong to one context and share its storage. The first one has its editor open and
  // must still change to the new text without a reload.
  await write(await context.newPage(), '新茶馆')
  await expect(text(page, '新茶馆')).toBeVisible()
  await page.reload()
  await expect(text(page, '新茶馆')).toBeVisible()
})

test('a text whose page was left is not ordered again while it is written, and finds its user', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  // A page of the app has to lie beneath the writing page, so that going back stays inside the
  // app.
  await page.goto('/h5/#/pages/toolbox/index')
  const order = async () => {
    await page.goto('/h5/#/pages/copywriting/create?topic=深夜便利店')
    // A tap that has opened the page does not order.
    await page.waitForTimeout(800)
    await tap(page, /^生成创作文案.*消耗 2 积分/)
  }
  // Five seconds are enough to leave the page and order the same theme again while the first text
  // is still being written.
  await account.order('Copywriting.Generate', { delay: 5000 })
  await order()
  await expect.poll(() => account.requests('Copywriting.Generate')).toHaveLength(1)
  await page.goBack()
  await order()
  await expect(page.getByText('相同的内容正在处理中，请先等它的结果')).toBeVisible()
  await tap(page, '查看结果')
  await expect(onTop(page).getByRole('button', { name: /【深夜便利店】/ })).toBeVisible()
  // The second order was stopped in the page: 10 − 2 = 8.
  expect(await account.points()).toBe(8)
})

test('a line that was found elsewhere waits on the clipboard, and the page says where it goes', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/copywriting')
  await expect(page.getByText('—— 公开素材库')).toBeVisible()
  await page.getByRole('button', { name: 'AI 改写' }).click()
  await expect(page.getByText('文案已复制')).toBeVisible()
  await page.getByRole('button', { name: '立即创作' }).click()
  const theme = page.getByPlaceholder('请输入文案主题或描述...')
  // Pasting with the keyboard reads the real clipboard. What the line says doesn't matter here,
  // only that something arrives.
  await theme.press('Control+V')
  await expect(theme).not.toHaveValue('')
})
