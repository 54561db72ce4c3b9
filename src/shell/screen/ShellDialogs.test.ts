/*
 * Asks through `dialogs` and `withLoading` and checks in the DOM what the mounted host makes of
 * it: the order of modals, the focus, equal notices, withdrawal and the loading card. Requests
 * live in module state outside the host, so they can be made before `mount`, and a test's
 * leftovers would reach the next one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { dialogs, layers } from '../dialogs'
import { withLoading } from '../dialogs/loading'
import DialogHost from './DialogHost.vue'

let app: App
const mount = () => (app = createApp(DialogHost)).mount(document.body)
const confirmButton = () => document.querySelector<HTMLElement>('.van-dialog__confirm')!
const titleInView = () => document.querySelector('.van-dialog__header')?.textContent

beforeEach(() => void (document.body.innerHTML = ''))
afterEach(() => {
  app.unmount()
  // Emptied after the unmount, so that the next test's host starts with nothing to draw.
  layers.modals = []
  layers.sheet.open = layers.preview.open = false
})

it('a double tap answers only the modal in view', async () => {
  const answers: string[] = []
  void dialogs.modal({ title: '删除作品' }).then(() => answers.push('删除作品'))
  void dialogs.modal({ title: '购买积分' }).then(() => answers.push('购买积分'))
  mount() // Both were asked before anything could be drawn.

  await vi.waitFor(() => expect(titleInView()).toBe('删除作品'))
  confirmButton().click()
  // Comes in the same tick, before Vue can draw again, so it hits the button of the modal that was
  // just answered.
  confirmButton().click()
  await vi.waitFor(() => expect(titleInView()).toBe('购买积分'))
  expect(answers).toEqual(['删除作品'])
  confirmButton().click()
  await vi.waitFor(() => expect(answers).toEqual(['删除作品', '购买积分']))
})

it.each([
  { what: 'question', ask: () => dialogs.modal({ title: '删除作品' }), name: '删除作品' },
  { what: 'choice', ask: () => dialogs.actionSheet({ items: ['删除记录'] }), name: '请选择' },
  { what: 'picture', ask: () => dialogs.previewImages({ urls: ['a.png'] }), name: '图片预览' },
])('a $what that nobody could draw yet has the focus once it is there', async ({ ask, name }) => {
  void ask()
  mount()
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('aria-label')).toBe(name))
})

it('the same notice is shown once, and again after it was answered', async () => {
  mount()
  const notice = { title: '失败', content: '服务器繁忙，请稍后重试', showCancel: false }
  // Both are asked before either is answered. The single click below has to settle both promises,
  // or `both` would stay pending.
  const both = Promise.all([dialogs.modal(notice), dialogs.modal(notice)])
  await vi.waitFor(() => expect(titleInView()).toBe('失败'))
  confirmButton().click()
  expect(await both).toHaveLength(2)

  const answered = vi.fn()
  void dialogs.modal(notice).then(answered)
  // The first notice may still be in view and has the same title, so the title cannot tell when
  // the second is there. The click is repeated until one is answered.
  await vi.waitFor(() => {
    confirmButton().click()
    expect(answered).toHaveBeenCalled()
  })
})

it('a question that is withdrawn gives way to the next one', async () => {
  mount()
  const withdrawal = new AbortController()
  const answer = dialogs.modal({ title: '继续支付', signal: withdrawal.signal })
  await vi.waitFor(() => expect(titleInView()).toBe('继续支付'))
  // Asked while the first is still open, so it has to wait until the withdrawal makes room. The
  // withdrawn question resolves as not confirmed instead of rejecting.
  void dialogs.modal({ title: '支付成功' })
  withdrawal.abort()
  expect(await answer).toMatchObject({ confirm: false })
  await vi.waitFor(() => expect(titleInView()).toBe('支付成功'))
})

it('running work catches taps at once, shows its card to who waits, and gives way to a dialog', async () => {
  mount()
  const card = () => document.querySelector<HTMLElement>('.van-toast--loading')
  // Replaced by the promise's own `resolve` once the work starts, so the test decides when the
  // work ends.
  let finish = () => {}
  const work = withLoading('提交中...', () => new Promise<void>((resolve) => (finish = resolve)))
  await vi.waitFor(() => expect(document.querySelector('.shell-dialogs__shield')).not.toBeNull())
  // The shield is there before the card, which quick work would therefore never show.
  expect(card()).toBeNull()
  await vi.waitFor(() => expect(card()?.textContent).toContain('提交中...'))

  finish()
  await work
  void dialogs.modal({ title: '提交失败' })
  await vi.waitFor(() => expect(titleInView()).toBe('提交失败'))
  // The card is still in the document after the work has ended, so its class is checked, not its
  // absence.
  expect(card()!.className).toContain('shell-dialogs__replaced')
})
