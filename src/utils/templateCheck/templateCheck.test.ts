/*
 * Drives checkTemplate from the tap to the callback, with dialogs and the service answered by
 * mocks while the page stack, events and user store are real. Signed-in tests follow the free,
 * members and sold templates through confirmation, charge and refusal. Signed-out tests check that
 * a template waits for the login, and is dropped when the user leaves without one. The page on top
 * matters throughout, because an answer counts just for the page that asked.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { pageStack } from '@/shell/pages'
import { useUserStore } from '@/stores/user'
import { apiClient } from '@/utils/http'
import { openLogin } from '@/utils/openLogin'
import { checkTemplate, type GatedTemplate } from '.'

const modal = vi.spyOn(dialogs, 'modal')
const toast = vi.spyOn(dialogs, 'toast')
const post = vi.spyOn(apiClient, 'post')

const answerDialogs = (confirm: boolean) => modal.mockResolvedValue({ confirm, text: '' })
const answerService = (data: object) => post.mockResolvedValue({ code: 200, ret: 200, msg: '', data })
const openPages = () => pageStack.pages.map(({ fullPath }) => fullPath)

function signIn() {
  const user = useUserStore()
  user.setToken('token')
  user.USERINFO = { points: 10, productions: 0, level: 0 }
}

// Connects the login request to the login page, as the signed-out tests expect. The last test
// takes this listener off again.
events.on('showLogin', openLogin)
pageStack.start({
  'pages/index/index': { tab: 0 },
  'pages/image/banana': {},
  'pages/user/login': {},
  'pages/plans/index': {},
})

// The defaults are a signed-out user, dialogs that are confirmed and a service that allows the
// use. Tests override them after this point.
beforeEach(async () => {
  setActivePinia(createPinia())
  useUserStore().clearUserInfo()
  vi.clearAllMocks()
  answerDialogs(true)
  answerService({ allowed: 1 })
  await pageStack.relaunch('/pages/image/banana')
})

/**
 * The price of 99 is above the user's 10 points on purpose: a members template is never priced
 * here, so it must not lead to the top-up dialog.
 */
const forMembers: GatedTemplate = { id: 7, template_level: '1', points_cost: 99 }
/**
 * The cost is cut to whole points, so "10.9" becomes 10. That equals the balance and can still be
 * paid, while 11 below is one point too many.
 */
const sold: GatedTemplate = { id: 7, template_level: 2, points_cost: '10.9' }
const tooDear: GatedTemplate = { id: 7, template_level: 2, points_cost: 11 }

describe('a signed-in user with 10 points', () => {
  beforeEach(signIn)

  it.each([
    { what: 'no template', template: null },
    { what: 'a free template', template: { template_level: 0, points_cost: 5 } },
    { what: 'a template of an unknown level', template: { template_level: 3, points_cost: 5 } },
    { what: 'their own template', template: { ...sold, is_own: 1 } },
    { what: 'a template they bought', template: { ...sold, purchased: true } },
    { what: 'a sold template without a price', template: { ...sold, points_cost: 'x' } },
  ])('uses $what at once', ({ template }) => {
    const next = vi.fn()
    // Not awaited: a free template has to call next before checkTemplate first waits, or the next
    // line fails.
    void checkTemplate(template, next)
    expect(next).toHaveBeenCalledOnce()
    expect(modal).not.toHaveBeenCalled()
    expect(post).not.toHaveBeenCalled()
  })

  it.each([
    { template: forMembers, answer: { allowed: 1, points_deducted: 0 }, used: true, reads: [] },
    {
      template: forMembers,
      answer: { need_member: 1 },
      used: false,
      reads: ['此模板为会员专属，开通会员后即可使用'],
    },
    { template: forMembers, answer: { reason: '已下架' }, used: false, reads: ['已下架'] },
    { template: forMembers, answer: {}, used: false, reads: ['暂无权限使用该模板'] },
    {
      template: sold,
      answer: { allowed: 1, points_deducted: 10 },
      used: true,
      reads: ['本创作者模板消耗 10 积分，确定使用吗？', '已扣除 10 积分'],
    },
  ])('reads $reads when the service answers $answer', async ({ template, answer, used, reads }) => {
    answerService(answer)
    const next = vi.fn()
    await checkTemplate(template, next)
    expect(next).toHaveBeenCalledTimes(used ? 1 : 0)
    // Dialog texts come first and toasts after them, whatever order they appeared in.
    expect([
      ...modal.mock.calls.map(([{ content }]) => content),
      ...toast.mock.calls.map(([{ title }]) => title),
    ]).toEqual(reads)
    // Even a refused use asks the service once, and the request carries the template id but no
    // price.
    expect(post).toHaveBeenCalledExactlyOnceWith(
      'TemplateLevel.checkUse',
      { template_id: 7 },
      { silent: true },
    )
  })

  it('is told when the service cannot be reached, and may try again', async () => {
    post.mockRejectedValueOnce(new Error('offline'))
    const next = vi.fn()
    await checkTemplate(forMembers, next)
    expect(modal).toHaveBeenCalledWith({ title: '提示', content: '操作失败，请稍后重试', showCancel: false })
    // The second try gets through because the page's waiting mark is cleared after a failure too.
    // If it stayed, this call would return without asking.
    await checkTemplate(forMembers, next)
    expect(next).toHaveBeenCalledOnce()
  })

  it('pays nothing after a refusal', async () => {
    answerDialogs(false)
    await checkTemplate(sold)
    expect(post).not.toHaveBeenCalled()
  })

  it('pays once for two taps', async () => {
    const next = vi.fn()
    // The first call marks the page as waiting before it first pauses, so the second returns at
    // once without running next.
    await Promise.all([checkTemplate(sold, next), checkTemplate(sold, next)])
    expect(post).toHaveBeenCalledOnce()
    expect(next).toHaveBeenCalledOnce()
  })

  it('can buy missing points and find the page as it was', async () => {
    // 11 points against 10 skips the price question and offers the plans, which the default answer
    // accepts. They open on top, so the page beneath stays.
    await checkTemplate(tooDear)
    expect(modal.mock.calls[0]![0]).toMatchObject({ title: '积分不足', confirmText: '去充值' })
    expect(openPages()).toEqual([
      '/pages/image/banana',
      '/pages/plans/index?returnPage=pages%2Fimage%2Fbanana',
    ])
    expect(post).not.toHaveBeenCalled()
  })
})

describe('a signed-out user', () => {
  const first = vi.fn()
  const second = vi.fn()

  beforeEach(async () => {
    await checkTemplate(sold, first)
    // The second request takes the place of the first, and the login page is still on the stack
    // just once.
    await checkTemplate(forMembers, second)
    expect(openPages()).toEqual(['/pages/image/banana', '/pages/user/login'])
  })

  it('goes on with the last template once the login page has closed', async () => {
    signIn()
    // The login page is still on top here, so the check has to hold back until the user returns to
    // the page that asked.
    events.emit('loginSuccess')
    await nextTick()
    expect(post).not.toHaveBeenCalled()

    await pageStack.back()
    await vi.waitFor(() => expect(second).toHaveBeenCalledOnce())
    // A later login must not run the same request again, as it was used up by the first return.
    events.emit('loginSuccess')
    await nextTick()
    expect(post).toHaveBeenCalledOnce()
    expect(first).not.toHaveBeenCalled()
  })

  it.each([
    { when: 'they come back without a login', leave: () => pageStack.back() },
    { when: 'the page closes', leave: () => pageStack.relaunch('/pages/image/banana') },
  ])('is not asked about it later when $when', async ({ leave }) => {
    // Leaving without a login has to discard the waiting request; otherwise the login below would
    // bring up a dialog for a template the user has left behind.
    await leave()
    signIn()
    events.emit('loginSuccess')
    await nextTick()
    expect(modal).not.toHaveBeenCalled()
    expect(post).not.toHaveBeenCalled()
  })
})

it('a login popup leaves the page in view: the template is checked right after the login', async () => {
  // With no listener the login page does not open and the asking page stays on top, as under a
  // popup. No return to the page follows, so the login event alone must start the check.
  events.off('showLogin', openLogin)
  const next = vi.fn()
  await checkTemplate(forMembers, next)
  signIn()
  events.emit('loginSuccess')
  await vi.waitFor(() => expect(next).toHaveBeenCalledOnce())
})
