/*
 * Follows a template from the first tap to the call of `next` that uses it, against a service
 * played by the tests. What that service holds lies in `shop`, and the handler given to `serve`
 * looks there at each request, so a test can change the answers between two taps. The template,
 * the shop and the page stack are set anew before each test. Outcomes show in the calls of `next`
 * with the points spent, in the texts of dialogs and toasts, in the open pages and in the number
 * of requests for a use.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { http, modal, refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { openLogin } from '@/service/openLogin'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { ShellFailure } from '@/shell/failure'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { checkTemplate } from '.'
import { templateTag, type PromptTemplateItem } from '../promptTemplates'
import { checkLibraryTemplate } from './library'

const [checkUse, templateList] = ['TemplateLevel.checkUse', 'PromptTemplate.GetPublicList']
/**
 * Its 99 points must never be asked for: a price counts at level 2 alone.
 */
const forMembers: PromptTemplateItem = { id: 7, template_level: '1', points_cost: 99 }

/** Each case sells another template, since the app remembers what was bought. */
let lastId = 100
let sold: PromptTemplateItem
/** The service's side: what it holds, and what the request for a use meets there. */
let shop: { points: number; purchased: number; use: () => Answer; list: () => Answer }
/**
 * A ShellFailure stands for a request without a reply, a promise for a reply that comes late.
 */
type Answer = ShellReply | ShellFailure | Promise<ShellReply>

/**
 * A second call takes no points but still reports 10, so paying twice shows in `payments()` and
 * not in `shop.points`.
 */
function buy() {
  if (!shop.purchased) shop.points -= 10
  shop.purchased = 1
  return success({ allowed: 1, points_deducted: 10 })
}
/**
 * The id comes back as text and `purchased` as it is at the time of the request. With a total of 1
 * the search ends after one page.
 */
const templatePage = () =>
  success({ list: [{ ...sold, id: String(sold.id), purchased: shop.purchased }], total: 1 })
/**
 * Counts requests for a use, including those that were refused or whose answer was lost.
 */
const payments = () => sentMethods().filter((method) => method === checkUse).length
/**
 * All dialogs come before all toasts, whatever their order in time, so the last entry is a toast
 * if there was one.
 */
const spoken = () => [
  ...modal.mock.calls.map(([{ content }]) => content),
  ...toast.mock.calls.map(([{ title }]) => title),
]
/**
 * Asks the hook that was added last first and stops at the one that returns true, which means the
 * press was taken and the page stays.
 */
const goBack = () => [...pageStack.top!.hooks.systemBack].reverse().some((hook) => hook() === true)
const openPaths = () => pageStack.pages.map(({ fullPath }) => fullPath)

/**
 * The store starts with 0 points, so a price of 10 can only be covered by the balance that the
 * service tells.
 */
function signIn(id = 1) {
  const user = useUserStore()
  user.setToken(`token ${id}`)
  user.USERINFO = { id, points: 0, productions: 0, level: 0, phone: '13900000000' }
}

pageStack.start({
  'pages/index/index': { tab: 0 },
  'pages/image/banana': {},
  'pages/user/login': {},
  'pages/plans/index': {},
})
events.on('showLogin', openLogin)

beforeEach(async () => {
  // The price is text with a fraction: 10 points are asked and paid, while the tag shows 10.9.
  sold = { id: ++lastId, template_level: 2, points_cost: '10.9', category_id: 3 }
  // The points cover exactly one purchase.
  shop = { points: 10, purchased: 0, use: buy, list: templatePage }
  modal.mockResolvedValue({ confirm: true, text: '' })
  serve((method) => {
    if (method === checkUse) return shop.use()
    if (method === 'Video.GetBalance') return success({ balance: shop.points })
    if (method === templateList) return shop.list()
    return success()
  })
  // Leaves a single page open, from which the expected paths start.
  await pageStack.relaunch('/pages/image/banana')
})

describe('a signed-in user with 10 points', () => {
  beforeEach(() => signIn())

  it.each([
    { what: 'no template', template: null },
    { what: 'a free template', template: { template_level: 0, points_cost: 5 } },
    { what: 'a template of an unknown level', template: { template_level: 3, points_cost: 5 } },
    { what: 'their own template', template: { template_level: 2, points_cost: 5, is_own: 1 } },
    { what: 'a template they bought', template: { template_level: 2, points_cost: 5, purchased: true } },
    { what: 'a sold template without a price', template: { template_level: 2, points_cost: 'x' } },
  ])('uses $what at once', ({ template }) => {
    const next = vi.fn()
    // Not awaited: `next` must have run by the time the call returns, before any request.
    void checkTemplate(template, next)
    expect(next).toHaveBeenCalledExactlyOnceWith(0)
    expect(sentMethods()).toEqual([])
  })

  // A need for membership has its own words, a reason from the service is shown as it is, and an
  // answer without data is a refusal with a default text. The text '0' also means no.
  it.each([
    { answer: { allowed: 1, points_deducted: 0 }, used: 1, reads: [] },
    { answer: { need_member: 1 }, used: 0, reads: ['此模板为会员专属，开通会员后即可使用'] },
    { answer: { allowed: '0', reason: '已下架' }, used: 0, reads: ['已下架'] },
    { answer: null, used: 0, reads: ['暂无权限使用该模板'] },
  ])('reads $reads when the service says $answer about a template for members', async (given) => {
    shop.use = () => success(given.answer)
    const next = vi.fn()
    await checkTemplate(forMembers, next)
    expect(next).toHaveBeenCalledTimes(given.used)
    expect(spoken()).toEqual(given.reads)
  })

  it('pays once for a sold template, for two taps and in every list', async () => {
    const next = vi.fn()
    const hearsPoints = vi.fn()
    events.on('points:changed', hearsPoints)
    // The second tap starts while the first is still under way, and adds no question, charge or
    // call of `next`.
    await Promise.all([checkTemplate(sold, next), checkTemplate(sold, next)])
    expect(next).toHaveBeenCalledExactlyOnceWith(10)
    expect(spoken()).toEqual([
      '本创作者模板消耗 10 积分，确定使用吗？\n生成作品另外计费，下一步再付',
      '已扣除 10 积分',
    ])
    expect(hearsPoints).toHaveBeenCalledOnce()

    // The test never marks `sold` as purchased; the tag knows it from the remembered key.
    expect(templateTag(sold)?.text).toBe('已购')
    // A copy stands for the same template in another list: the key is made of ids, not of the
    // object.
    await checkTemplate({ ...sold }, next)
    expect(next).toHaveBeenLastCalledWith(0)
    expect(payments()).toBe(1)

    // The key begins with the account's id, so the purchase of account 1 does not count for
    // account 2.
    signIn(2)
    expect(templateTag(sold)?.text).toBe('10.9积分')
  })

  it('pays nothing for what was bought since the list was loaded', async () => {
    // Only the service knows of this purchase. The template at hand still looks unpaid until the
    // list is read anew.
    shop.purchased = 1
    const next = vi.fn()
    await checkTemplate(sold, next)
    expect(next).toHaveBeenCalledExactlyOnceWith(0)
    expect([payments(), spoken()]).toEqual([0, []])
  })

  it('pays nothing after a refusal', async () => {
    modal.mockResolvedValue({ confirm: false, text: '' })
    await checkTemplate(sold)
    expect(payments()).toBe(0)
  })

  it('can buy missing points and find the page as it was', async () => {
    // One point short of the price of 10. The plans page is told the whole price, not the missing
    // point.
    shop.points = 9
    await checkTemplate(sold)
    expect(modal.mock.calls[0]![0]).toMatchObject({ title: '积分不足', confirmText: '去充值' })
    expect(openPaths()).toEqual([
      '/pages/image/banana',
      '/pages/plans/index?returnPage=pages%2Fimage%2Fbanana&cost=10',
    ])
    expect(payments()).toBe(0)
  })

  it.each([
    { lost: 'no answer comes', reply: new ShellFailure('request', 'timeout') },
    { lost: 'the gateway answers', reply: http(502, '<html>') },
    { lost: 'half the answer comes', reply: http(200, '{"ret":200,"da') },
  ])('has what was paid for when $lost, and pays nothing when it was not', async ({ reply }) => {
    // Nothing is bought here: the list still says so, and the first error is passed on.
    shop.use = () => reply
    const next = vi.fn()
    await checkTemplate(sold, next)
    expect(next).not.toHaveBeenCalled()
    expect(spoken().at(-1)).toBe('操作失败，请稍后重试')

    // Now the service charges before the answer is lost. The list then shows the purchase, and the
    // price of 10 counts as charged.
    shop.use = () => {
      buy()
      return reply
    }
    await checkTemplate(sold, next)
    expect(next).toHaveBeenCalledExactlyOnceWith(10)
    expect(shop.points).toBe(0)
  })

  it('is told when the list cannot tell either, and does not pay again later', async () => {
    const noNetwork = new ShellFailure('request', 'timeout')
    shop.use = () => {
      buy()
      // The list fails only from here on, since it had to answer before the price could be asked.
      shop.list = () => noNetwork
      return noNetwork
    }
    const next = vi.fn()
    await checkTemplate(sold, next)
    expect(spoken().at(-1)).toMatch(/^网络中断，未能确认购买结果。请稍后再试/)
    // Reading the template anew fails first, so no second request for a use goes out.
    await checkTemplate(sold, next)
    expect(spoken().at(-1)).toBe('操作失败，请稍后重试')
    expect(next).not.toHaveBeenCalled()

    shop.list = templatePage
    await checkTemplate(sold, next)
    expect(next).toHaveBeenCalledExactlyOnceWith(0)
    expect(payments()).toBe(1)
  })

  it('may leave a slow purchase: the form stays as it is, and the template is bought all the same', async () => {
    let answer!: () => void
    // `buy` runs only when `answer` is called; until then the service has sold nothing.
    shop.use = () => new Promise((resolve) => (answer = () => resolve(buy())))
    const next = vi.fn()
    const first = checkTemplate(sold, next)
    // Going back is tried only once the request is out, when there is a purchase to leave behind.
    await vi.waitFor(() => expect(payments()).toBe(1))
    expect(goBack()).toBe(true)
    await first
    // The second tap waits for the purchase in place of starting another.
    const second = checkTemplate(sold, next)
    await nextTick()
    expect(next).not.toHaveBeenCalled()
    answer()
    await second
    // The 0 comes from the second tap, which finds the template bought. The first tap was left, so
    // its `next` stays uncalled.
    expect(next).toHaveBeenCalledExactlyOnceWith(0)
    expect(payments()).toBe(1)
  })

  it('signs in again when the login ends meanwhile, and goes on', async () => {
    shop.use = () => refuse(401, '登录已过期')
    const next = vi.fn()
    await checkTemplate(sold, next)
    expect(openPaths()).toEqual(['/pages/image/banana', '/pages/user/login'])
    shop.use = buy
    signIn()
    // Closing the login page with an account present resumes the attempt.
    await pageStack.back()
    await vi.waitFor(() => expect(next).toHaveBeenCalledExactlyOnceWith(10))
  })
})

describe('a signed-out user', () => {
  const first = vi.fn()
  const second = vi.fn()

  beforeEach(async () => {
    await checkTemplate(forMembers, first)
    // This mark does not hold for the account that signs in later: the service lists the template
    // as not purchased, so 10 points are due.
    await checkTemplate({ ...sold, purchased: 1 }, second)
    expect(openPaths()).toEqual(['/pages/image/banana', '/pages/user/login'])
  })

  it('goes on with the last template once the login page has closed, as the new account', async () => {
    signIn()
    // The login page still covers the form, so the event alone must not send anything.
    events.emit('loginSuccess')
    await nextTick()
    expect(sentMethods()).toEqual([])

    await pageStack.back()
    await vi.waitFor(() => expect(second).toHaveBeenCalledExactlyOnceWith(10))
    // Only one attempt waits for a login; the second has replaced the first.
    expect(first).not.toHaveBeenCalled()
  })

  it.each([
    { when: 'they come back without a login', leave: () => pageStack.back() },
    { when: 'the page closes', leave: () => pageStack.relaunch('/pages/image/banana') },
  ])('is not asked about it later when $when', async ({ leave }) => {
    // Leaving drops the waiting attempt, so a login made afterwards finds nothing to resume.
    await leave()
    signIn()
    events.emit('loginSuccess')
    await nextTick()
    expect(modal).not.toHaveBeenCalled()
    expect(sentMethods()).toEqual([])
  })
})

it('a login popup leaves the page in view: the template is checked right after the login', async () => {
  // Without this listener no login page opens, so there is no closing to wait for and the event
  // itself resumes the check. It stays off for the tests below, where the library calls
  // `openLogin` directly.
  events.off('showLogin', openLogin)
  const next = vi.fn()
  await checkTemplate(forMembers, next)
  signIn()
  events.emit('loginSuccess')
  await vi.waitFor(() => expect(next).toHaveBeenCalledOnce())
})

describe('in the template library', () => {
  const question = (price: number) =>
    `本创作者模板消耗 ${price} 积分，确定使用吗？\n生成作品另外计费，下一步再付`
  // The library offers no membership, so `need_member` leads to the default refusal.
  const declined = { use: () => success({ allowed: 0, need_member: 1 }) }

  it.each([
    { what: 'a free one', template: { template_level: 0, points_cost: 5 }, asked: [], isUsed: true },
    { what: 'one they own', template: { is_own: 1 }, asked: [question(10)], isUsed: true },
    { what: 'one that costs 0', template: { points_cost: 0 }, asked: [question(0)], isUsed: true },
    { what: 'one bought elsewhere meanwhile', shop: { purchased: 1 }, asked: [], isUsed: true },
    {
      what: 'one that the points do not cover',
      shop: { points: 0, use: () => success({ allowed: 0, reason: '积分不足' }) },
      asked: [question(10), '积分不足'],
    },
    { what: 'one for members', template: forMembers, shop: declined, asked: ['暂无权限使用该模板'] },
  ])('a user reads $asked before $what is used', async ({ template, shop: given, asked, isUsed = false }) => {
    signIn()
    Object.assign(shop, given)
    // Changes `sold` itself, so that the list of the service shows the same template.
    Object.assign(sold, template)
    const next = vi.fn()
    await checkLibraryTemplate(sold, next)
    // Toasts are left out, since a paid use also reports its points there.
    expect(modal.mock.calls.map(([{ content }]) => content)).toEqual(asked)
    expect(next).toHaveBeenCalledTimes(isUsed ? 1 : 0)
  })

  it('a login ends the attempt: nothing is bought when the user comes back', async () => {
    const next = vi.fn()
    // The price is asked from the template at hand and agreed to before the login page opens.
    await checkLibraryTemplate(sold, next)
    expect(openPaths()).toEqual(['/pages/image/banana', '/pages/user/login'])
    signIn()
    events.emit('loginSuccess')
    await pageStack.back()
    expect([payments(), next.mock.calls]).toEqual([0, []])
  })
})
