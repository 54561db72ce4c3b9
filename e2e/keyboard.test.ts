/*
 * Uses the pages by keyboard and checks where the focus goes: into a dialog when it opens, round
 * inside it, and back to the control that opened it. The focus is read either on a control known
 * beforehand or as the words met over several presses of Tab. A key goes to whatever has the focus
 * at that moment, so the checks between two presses are also what the next press waits for.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/**
 * The whole name has to match. Without exact, "清空" would also find "已清空，点击撤销", the button that
 * takes its place.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })

/** One way around with Tab: what the user meets, by its words. */
async function stops(page: Page, count: number): Promise<string[]> {
  const words: string[] = []
  // Stops without words are passed over and do not count, so there may be more presses than count.
  // Where no stop has any words, the loop ends only with the time limit of the test.
  while (words.length < count) {
    await page.keyboard.press('Tab')
    const word = await page.evaluate(() => {
      const { activeElement } = document
      // With nothing focused the browser reports the body, whose text would be that of the whole
      // page; the empty string keeps it out of the list.
      return activeElement === document.body ? '' : activeElement!.textContent!.trim()
    })
    if (word) words.push(word)
  }
  return words
}

test('the consent comes first, and there is no way around it', async ({ page }) => {
  await page.goto('/h5/')
  await expect(dialog(page, '隐私政策提示')).toBeFocused()
  // Escape must leave this dialog open, or the round with Tab below would meet the controls of the
  // page instead.
  await page.keyboard.press('Escape')
  // The dialog has five stops, so ten presses make two rounds and the last five words are the
  // second one. That they are the same five shows that Tab does not get out at the end.
  expect((await stops(page, 10)).slice(-5)).toEqual([
    expect.stringContaining('感谢您信任'),
    '《用户协议》',
    '《隐私政策》',
    '不同意',
    '同意',
  ])
  // The last stop of the round was "同意", so this press agrees.
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // The page has the focus, so the arrow keys scroll it.
  await page.keyboard.press('End')
  await expect(button(page, '回到顶部')).toBeVisible()
})

test('Enter behind “提交成功” pays for nothing, and the focus comes back to where it was', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.goto('/h5/#/pages/image/banana')
  await page.getByRole('textbox').fill('海边的猫')
  const generate = page.getByRole('button', { name: '立即生成' })
  await generate.press('Enter')
  await expect(dialog(page, '提交成功')).toBeFocused()
  // The dialog itself has the focus and none of its buttons, so Enter sets off nothing. Escape
  // does not close it either: the presses of Tab that follow still find its buttons.
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  // Two buttons and three stops: the third is the first button again, so the focus stays inside.
  expect(await stops(page, 3)).toEqual(['继续生成', '查看作品', '继续生成'])

  await page.keyboard.press('Enter')
  await expect(generate).toBeFocused()
  // A single request in the whole test shows that the extra Enter did not order a second picture.
  expect(await account.requests('Video.Create')).toHaveLength(1)

  await button(page, '快捷模板').press('Enter')
  await expect(dialog(page, '快捷文案模板')).toBeFocused()
  // Tries to pull the focus out from under the open dialog by script; the page behind must not
  // take it.
  await generate.focus()
  await expect(generate).not.toBeFocused()
  await page.keyboard.press('Escape')
  await expect(button(page, '快捷模板')).toBeFocused()
})

test('a work is opened, looked at and deleted by keyboard; back on the page before, the place is kept', async ({
  page,
  account,
}) => {
  await account.signIn({ works: 'samples' })
  await page.goto('/h5/#/pages/works/index')
  const work = page.getByRole('listitem').filter({ hasText: '小猫玩偶抬头看镜头' })
  const more = work.getByRole('button', { name: '更多操作' })
  await work.getByRole('heading').getByRole('button').press('Enter')
  await expect(dialog(page, '作品详情')).toBeFocused()
  await page.keyboard.press('Escape')

  await more.press('Enter')
  await expect(dialog(page, '请选择')).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(more).toBeFocused()

  // The focus is back on the button, so this press opens the same menu a second time.
  await page.keyboard.press('Enter')
  await button(page, '删除记录').press('Enter')
  const question = dialog(page, '确认删除')
  await expect(question).toBeFocused()
  await expect(question).toHaveAccessibleDescription('删除后不可恢复，确定删除？')
  // Whoever presses Enter once too often deletes nothing.
  await page.keyboard.press('Enter')
  await expect(question).toBeVisible()
  await question.getByRole('button', { name: '取消' }).press('Enter')
  await expect(more).toBeFocused()

  // This button leads to another page, so the focus has to be found again after a change of page
  // and not only after a dialog.
  await button(page, '问题反馈').press('Enter')
  await expect(page).toHaveURL(/complaint/)
  await page.goBack()
  await expect(button(page, '问题反馈')).toBeFocused()
})

test('a tab list is one stop, and the arrow keys choose in it', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  await page.goto('/h5/#/pages/works/index')
  const tabs = page.getByRole('tablist', { name: '作品类型' }).getByRole('tab')
  // A key press is sent once and not repeated, so the test first waits for the shell of the app to
  // stand.
  await expect(page.locator('.shell-dialogs')).toBeAttached()
  await tabs.first().focus()
  await page.keyboard.press('ArrowRight')
  await expect(tabs.nth(1)).toBeFocused()
  await expect(tabs.nth(1)).toHaveAttribute('aria-selected', 'true')
  await page.keyboard.press('Tab')
  // One press of Tab has to leave the list altogether. If the focus merely went to the next tab,
  // the list would be as many stops as it has tabs.
  expect(await tabs.evaluateAll((all) => all.includes(document.activeElement as HTMLElement))).toBe(false)
  await page.keyboard.press('Shift+Tab')
  await expect(tabs.nth(1)).toBeFocused()
  // From the second tab the first press leads to the first one, and the second press goes round to
  // the last.
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('ArrowLeft')
  await expect(tabs.last()).toBeFocused()
})

test('a control that goes when it is used hands the focus on', async ({ page, account }) => {
  await account.signIn({ points: 100, works: 'samples' })
  await page.goto('/h5/#/pages/music/index')
  await expect(page.locator('.shell-dialogs')).toBeAttached()
  await page.getByRole('textbox', { name: '歌曲描述' }).fill('夏天的晚风')
  await button(page, '清空').press('Enter')
  await expect(button(page, '已清空，点击撤销')).toBeFocused()

  await page.goto('/h5/#/pages/signin/index')
  await button(page, '领取').first().press('Enter')
  await expect(page.getByText('领取成功')).toBeVisible()
  // The pressed button goes with the reward it claimed. The focus must then be on a button in the
  // list, whichever of the two words it carries, and not fall back to the body.
  await expect(page.getByRole('listitem').locator('button:focus')).toHaveText(/领取|去做/)

  await page.goto('/h5/#/pages/dh/avatar-digital-human')
  await button(page, '开始录制').press('Enter')
  await expect(button(page, '停止录制')).toBeFocused()
})

test('the focus comes back to a button that was tapped, also on phones that give it none', async ({
  page,
  account,
}) => {
  await account.signIn()
  // Stops the default action of mousedown, by which a browser focuses the button under the
  // pointer, so the app cannot learn from the focus which button opened the dialog. It has to be
  // added before the page loads, because an init script runs only in documents that load
  // afterwards.
  await page.addInitScript(() => addEventListener('mousedown', (event) => event.preventDefault(), true))
  await page.goto('/h5/#/pages/image/banana')
  await button(page, '快捷模板').click()
  await expect(dialog(page, '快捷文案模板')).toBeFocused()
  await button(page, '关闭').click()
  await expect(button(page, '快捷模板')).toBeFocused()
})

test('what the Tab key reaches lies between the bars of the page', async ({ page, account }) => {
  await account.signIn()
  // A low window leaves little room between the bars, so the page has to scroll as the focus moves
  // on.
  await page.setViewportSize({ width: 390, height: 600 })
  await page.goto('/h5/#/pages/video/kling')
  await page.getByRole('textbox').focus()
  // Asks what is drawn at the centre of the focused control. It counts as covered unless that is
  // the control itself, something inside it, or a part of the label around it, as a label may
  // stand in for its input. A centre outside the window gives null, which contains answers with
  // false, so that counts as covered too.
  const isCovered = () =>
    page.evaluate(() => {
      const control = document.activeElement!
      const { x, y, width, height } = control.getBoundingClientRect()
      const seen = document.elementFromPoint(x + width / 2, y + height / 2)
      return !(control.closest('label') ?? control).contains(seen)
    })
  // The check follows each single press, since a later stop may scroll an earlier one back into
  // view.
  for (let stop = 0; stop < 12; stop++) {
    await page.keyboard.press('Tab')
    expect(await isCovered()).toBe(false)
  }
})
