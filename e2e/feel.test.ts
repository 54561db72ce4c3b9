/*
 * Checks how the app feels in the hand: controls that react to a press, hints at what is missing,
 * and boxes that grow with enlarged letters. The press test takes the computed styles around a
 * control before and during a press and wants them to differ. The pages are left to finish loading
 * before their styles or sizes are read.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, tab, tap } from './steps'

/** What can change about a control, and about what lies around and in it, while a finger rests on it. */
const lookOf = (control: Locator) =>
  control.evaluate((element) => {
    // A missing li or parent is null here and is replaced by the control itself below, so both
    // snapshots keep the same order and can be compared entry by entry.
    const parts = [element.closest('li'), element.parentElement, element, ...element.querySelectorAll('*')]
    return parts.map((part) => {
      const { opacity, transform, backgroundColor } = getComputedStyle(part ?? element)
      return [opacity, transform, backgroundColor].join(' ')
    })
  })

/** The mouse stands for a finger: the browser of the tests shows no pressed looks to its own touches. */
async function expectToLookPressed(control: Locator) {
  const { mouse } = control.page()
  // The pointer rests on the control before the first snapshot, so a mere hover look cannot pass
  // for a pressed one.
  await control.hover()
  const before = await lookOf(control)
  await mouse.down()
  // Polling leaves time for a transition. The locator as text tells which control failed.
  await expect.poll(() => lookOf(control), String(control)).not.toEqual(before)
  // Let go beside it, it does nothing.
  await mouse.move(0, 0)
  await mouse.up()
}

test('whatever a finger touches looks pressed', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  const button = (name: string) => onTop(page).getByRole('button', { name }).first()

  await page.goto('/h5/#/pages/works/index')
  await page.waitForLoadState('networkidle')
  await expectToLookPressed(tab(page, '我的'))
  await expectToLookPressed(onTop(page).getByRole('tab', { name: '图文' }))
  for (const name of ['漫画推文', '问题反馈', '刷新', '小猫玩偶抬头看镜头', '下载', '更多操作'])
    await expectToLookPressed(button(name))

  await page.goto('/h5/#/pages/image/banana')
  await page.waitForLoadState('networkidle')
  for (const name of [
    '返回',
    '菜单',
    '清空',
    'AI智能优化',
    '查看全部',
    '把自己做成盲盒手办',
    '添加图片',
    '《用户协议》',
  ])
    await expectToLookPressed(button(name))
  await expectToLookPressed(onTop(page).locator('.ui-option', { hasText: '4张' }))
})

const overlooked = (page: Page) => onTop(page).locator('.is-missing')

test('what is missing is pointed out where it belongs', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/image/banana')
  await tap(page, /^立即生成/)
  await expect(page.getByText('请先输入提示词')).toBeVisible()
  await expect(onTop(page).getByRole('textbox')).toBeFocused()

  await page.goto('/h5/#/pages/plans/index')
  await tap(page, /立即支付/)
  // The mark must appear and then go away by itself, as nothing is touched between these two
  // checks.
  await expect(overlooked(page)).toContainText('我已阅读并同意')
  await expect(overlooked(page)).toHaveCount(0)
})

test('on phones that enlarge all letters, whatever holds a word grows with it', async ({ page, account }) => {
  await account.signIn({ works: 'samples' })
  for (const name of ['index/index', 'works/index', 'image/banana']) {
    await page.goto(`/h5/#/pages/${name}`)
    await page.waitForLoadState('networkidle')
    // Just the hash changes between the three addresses, so the tag from the first page still
    // stands while the next one is being built.
    await page.addStyleTag({ content: 'html { -webkit-text-size-adjust: 150% !important }' })
    const words = onTop(page).locator(
      '[class*="ri-"], .ui-tag, .ui-chip, .ui-btn, .ui-balance, .ui-tabs button',
    )
    const tooSmall = words.evaluateAll((all) =>
      all
        .filter((one) => one.scrollWidth > one.clientWidth + 1 || one.scrollHeight > one.clientHeight + 1)
        .map((one) => `${one.className}: ${one.textContent}`),
    )
    // One pixel more than the box is allowed for rounding: 41 in 40 passes, 42 is reported.
    // Comparing with an empty list makes a failure name the class and text of what was too small.
    expect(await tooSmall, name).toEqual([])
  }
})
