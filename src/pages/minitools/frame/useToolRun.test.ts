/*
 * Drives the run button of a charged tool through real pages on a real page stack, with `serve`
 * standing in for the network and a mock for the work itself. A small service in memory keeps
 * balance, free uses and a count of uses, so a test can tell what a use cost from the numbers left
 * as well as from the requests sent. `open` shows a page, `run` taps with a new text, `leave`
 * closes the page, and `beforeEach` puts the service back to its usual numbers. The stack is
 * mounted once for the whole run, while each visit hands its own state to the shared variables.
 */
import { createApp, defineComponent, h, nextTick, onUnmounted, ref } from 'vue'
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { ApiError } from '@/service/http'
import { modal, refuse, sentMethods, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import { handleOf } from '@/shell/files'
import { keptFiles } from '@/shell/keptFiles'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/screen/PageStack.vue'
import { pause } from '@/utils/pause'
import { useToolboxBilling } from './useToolboxBilling'
import { type ToolRunState, useToolRun } from './useToolRun'

// Only `untilSeen` is replaced and resolves at once. The rest of the module stays real, so the
// pauses in these tests and in the tool run still take their time.
vi.mock('@/utils/pause', async (load) => ({ ...(await load<object>()), untilSeen: async () => undefined }))

/**
 * For an image tool `useToolRun` does not hide the old result when the input changes. That is why
 * a test below calls `hide` by hand.
 */
const tool = { cat: 'image', toolId: 'crop', toolName: '图片裁剪' } as const
const cut = vi.fn()
const close = vi.fn()
const text = ref('文字')
/**
 * Set anew by the setup of every page opened. A test that opens a second page therefore reads that
 * page here, not the one it left.
 */
let result: ReturnType<typeof useToolRun>['result']
let hide: () => void
let state: ToolRunState
let billing: ReturnType<typeof useToolboxBilling>

/**
 * A page is registered as a loader of a module, like a lazy import. `setup` runs inside that of
 * the component, because the hooks of the composables need a current component.
 */
const code = (setup: () => void) => () =>
  Promise.resolve({ default: defineComponent({ setup: () => (setup(), () => h('p')) }) })
const view = createApp(PageStack)
beforeAll(() => {
  // An animation counts as finished at once, so nothing that waits for its `finished` holds a test
  // up.
  Element.prototype.animate = () => ({ finished: Promise.resolve() }) as unknown as Animation
  const checks = () => [!text.value && '请先输入文字']
  // Compared with the text at the moment of the call, after `make` has ended. A mock that answers
  // with `text.value` thus yields a worthless result.
  const worthless = (made: unknown) => made === text.value && '没有变化'
  pageStack.start({
    'pages/index/index': { tab: 0, page: code(() => undefined) },
    'pages/minitools/crop': {
      page: code(() => {
        const input = () => text.value
        const own = useToolRun({ tool, checks, input, make: cut, worthless, loading: '生成中' })
        ;({ result, hide, run: state } = own)
        // Registered after the hooks of `useToolRun`, and Vue runs them in that order. Once
        // `close` has been called, the charge already knows that its page is gone.
        onUnmounted(close)
      }),
    },
    'pages/minitools/hot': { page: code(() => (billing = useToolboxBilling(tool))) },
    'pages/user/login': { page: code(() => undefined) },
  })
  view.mount(document.body.appendChild(document.createElement('div')))
})
afterAll(() => view.unmount())

/** The service: what it charges, how many uses stand in the ledger, and what it answers to the charge. */
const usual = { amount: 2, price: 2, free: 0, balance: 10, enabled: 1, login: 0, uses: 3, hasLedger: true }
const service = { ...usual }
type Reply = ShellReply | ShellFailure | Promise<ShellReply>
/**
 * Replaces the reply to the charge or the refund alone; the others go on reading the numbers of
 * `service` at each request. Calling it with nothing brings the usual replies back, also after
 * `serve` was used directly.
 */
function answer(charge?: () => Reply, refund?: () => Reply) {
  serve((method) => {
    const { amount, price, free, balance, enabled, login } = service
    if (method === 'ToolboxBilling.Quote')
      return success({ amount, price, free_left: free, balance, enabled, need_login: login })
    if (method === 'ToolboxBilling.Charge') return charge?.() ?? pay()
    if (method === 'ToolboxBilling.Refund') return refund?.() ?? giveBack()
    if (method === 'Video.GetBalance') return success({ balance })
    if (method === 'Tenant.tenantPointsLog') return ledger()
    return success()
  })
}
/**
 * The uses of the toolbox stand in one merged row with a count, behind a newer row of another
 * project that must not be mistaken for a use. Without a ledger the request fails, which leaves
 * the balance as the only trace of a charge.
 */
function ledger() {
  const day = { project_code: 'toolbox', _merged: true, count: service.uses, created_at: '2026-05-03' }
  const other = { project_code: 'kling', change_points: -8, created_at: '2026-05-03 09:00:00' }
  return service.hasLedger ? success({ list: [other, day] }) : lost()
}
/**
 * With the usual numbers the balance goes from 10 to 8 and the uses from 3 to 4. At amount 0 the
 * balance stays and a free use goes instead, but the use is counted too.
 */
function pay() {
  service.balance -= service.amount
  service.uses++
  if (!service.amount) service.free--
  return success({ log_id: 77, amount: service.amount, balance: service.balance })
}
/**
 * Only the points come back. The use stays in the count, so after a charge and its refund the
 * ledger still says 4.
 */
function giveBack() {
  service.balance += service.amount
  return success({})
}
const lost = () => new ShellFailure('request', 'timeout')

async function open(route = '/pages/minitools/crop') {
  await pageStack.open(route)
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  await nextTick()
  // The label is empty until the first quote has arrived. A tap before that would have promised 0
  // points, and the real price would then call for a question.
  await vi.waitFor(() => expect((route.endsWith('crop') ? state.billing : billing).costLabel).not.toBe(''))
}
const start = async () => {
  // `start` of the tool run returns without a word while a use is under way, so a tap made too
  // early would be lost.
  await vi.waitFor(() => expect(state.isBusy).toBe(false))
  await state.start()
}
/** Makes something of a new text, unless there is none. */
let texts = 0
async function run() {
  // A text used before could be answered from its kept result without a charge, hence the counter,
  // which runs on across tests. `&&=` leaves an empty text empty for the tests of missing input.
  text.value &&= `文字 ${++texts}`
  await start()
  // Counts the calls so far in the test, not those of this run: a second successful run answers 2.
  return cut.mock.calls.length
}
/** The user leaves while the tool is at work. */
async function startAndLeave() {
  let finish!: (picture: string) => void
  cut.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  await open()
  const tap = run()
  // Leaving before the tool is at work would be another case, since the charge might not have been
  // made yet.
  await vi.waitFor(() => expect(cut).toHaveBeenCalled())
  await leave()
  // The promise of the tap travels inside an object. Returned bare it would be awaited by the
  // async function, which would then hang until `finish` is called.
  return { tap, finish }
}
async function leave() {
  // Forgets the pages closed earlier, so that the wait below ends with this one.
  close.mockClear()
  await pageStack.back()
  await vi.waitFor(() => expect(close).toHaveBeenCalled())
}
/**
 * Counts requests sent, including those refused or lost.
 */
const charges = () => sentMethods().filter((method) => method === 'ToolboxBilling.Charge').length
const told = () => toast.mock.calls.map(([{ title }]) => title)

beforeEach(() => {
  text.value = '文字'
  cut.mockResolvedValue('图片')
  Object.assign(service, usual)
  useUserStore().setToken('me')
  answer()
})

describe('a use', () => {
  it.each([
    { when: 'it is paid', paid: 1 },
    { when: 'it is free today, so that the service counts it', set: { amount: 0, free: 2 }, paid: 1 },
    { when: 'nothing is charged for the tool', set: { enabled: 0 }, paid: 0 },
    { when: 'a visitor meets a tool without a price', set: { login: 1, price: 0 }, paid: 0 },
  ])('goes ahead when $when', async ({ set = {}, paid }) => {
    Object.assign(service, set)
    await open()
    expect(await run()).toBe(1)
    expect(charges()).toBe(paid)
  })

  it.each([
    { when: 'nothing is charged for the tool', set: { enabled: 0 } },
    { when: 'it is free today', set: { amount: 0, free: 2 } },
  ])('needs no network when $when', async ({ set }) => {
    Object.assign(service, set)
    await open()
    // From here on the quote fails too, and `check` falls back on the one shown. A tool that is
    // not charged passes at once; for a free use the charge is tried, and its lost answer is
    // accepted because the amount is 0.
    serve(lost)
    expect(await run()).toBe(1)
    expect(told()).toEqual([])
  })

  it.each([
    { when: 'something is missing', empty: true, says: '请先输入文字' },
    { when: 'a visitor has to pay', set: { login: 1 }, opens: 'pages/user/login' },
    { when: 'the points are short', set: { balance: 1.5 }, isShort: true },
  ])('costs nothing and does not begin when $when', async ({ set = {}, empty, says, opens, isShort }) => {
    Object.assign(service, set)
    if (empty) text.value = ''
    await open()
    expect(await run()).toBe(0)
    expect(charges()).toBe(0)
    if (says) expect(told()).toContain(says)
    if (opens) await vi.waitFor(() => expect(pageStack.top?.route).toBe(opens))
    if (isShort) expect(state.billing.shortage).toMatchObject({ isOpen: true, cost: 2 })
  })

  it('finds the points that were bought meanwhile', async () => {
    service.balance = 1
    await open()
    expect(await run()).toBe(0)
    service.balance = 7
    state.billing.shortage.isOpen = false
    Object.assign(service, { amount: 9, balance: 7 })
    await pageStack.back()
    await open()
    await vi.waitFor(() => expect(state.billing.costLabel).toBe('消耗 9 积分'))
    // Raised at the service alone. The use goes ahead because `check` reads the balance again
    // after the tap, and 20 covers the price of 9.
    service.balance = 20
    expect(await run()).toBe(1)
  })

  it('opens the login once that has ended, and asks about no price', async () => {
    await open()
    serve(refuse(401, '登录已过期'))
    expect(await run()).toBe(0)
    await vi.waitFor(() => expect(pageStack.top?.route).toBe('pages/user/login'))
    expect(modal).not.toHaveBeenCalled()
  })

  it('is charged once, however often the button is tapped', async () => {
    await open()
    // Three taps in one tick, without the wait for `isBusy` that the helper makes: the first has
    // to claim the work before the others get their turn.
    await Promise.all([state.start(), state.start(), state.start()])
    expect(charges()).toBe(1)
    expect(cut).toHaveBeenCalledOnce()
  })
})

it('is not paid again for the same text, wherever the user has been meanwhile', async () => {
  await open()
  await run()
  await state.start()
  expect(state.costLabel).toBe('本次不扣积分')
  const made = text.value
  text.value = '另一段'
  expect(state.costLabel).toBe('消耗 2 积分')
  // After a second in view the result counts as seen and waits aside at the next visit. The test
  // after this one leaves at once and finds it in view.
  await pause(1000)
  await leave()
  await open()

  // What belongs to another text waits until it is asked for.
  await vi.waitFor(() => expect(state.isAside).toBe(true))
  expect(result.value).toBeUndefined()
  text.value = made
  await state.start()
  expect(result.value).toBe('图片')
  expect(charges()).toBe(1)
  expect(cut).toHaveBeenCalledOnce()
})

it('is in view at the next visit when its user left at the moment it was made', async () => {
  await open()
  await run()
  text.value = '另一段'
  await leave()
  await open()
  await vi.waitFor(() => expect(result.value).toBe('图片'))
})

it('costs no more than the button says unless the user agrees', async () => {
  Object.assign(service, { amount: 0, price: 1, free: 1 })
  await open()
  expect(state.billing.costLabel).toContain('限时免费')
  // The last free use went to another phone.
  Object.assign(service, { amount: 1, free: 0 })
  // The button promised 0 and the fresh quote says 1, so the user is asked. That quote is stored
  // even though the answer is no, which makes 1 the promised price of the next tap.
  modal.mockResolvedValueOnce({ confirm: false, text: '' })
  expect(await run()).toBe(0)
  expect(charges()).toBe(0)
  expect(modal.mock.lastCall![0].content).toBe('本次需要消耗 1 积分，确定使用吗？')

  // What the button says by now needs no question.
  expect(await run()).toBe(1)
  expect(modal).toHaveBeenCalledOnce()
})

it('asks nobody on another page about a price that comes late', async () => {
  await open()
  let release = () => {}
  const price = new Promise<ShellReply>((resolve) => {
    release = () => resolve(success({ amount: 9, price: 9, enabled: 1 }))
  })
  // Holds back the quote alone. The balance of 10 covers the 9, and 9 is more than the 2 shown, so
  // only the check for a user who has left keeps the question away.
  serve((method) => (method === 'ToolboxBilling.Quote' ? price : success({ balance: 10 })))
  const tap = run()
  await vi.waitFor(() => expect(state.isBusy).toBe(true))
  close.mockClear()
  await pageStack.back()
  await vi.waitFor(() => expect(close).toHaveBeenCalled())
  release()
  expect(await tap).toBe(0)
  expect(modal).not.toHaveBeenCalled()
})

describe('a charge', () => {
  it.each([
    { that: 'is refused', charge: () => refuse(500, '系统繁忙'), says: '系统繁忙' },
    {
      that: 'is refused within a successful reply',
      // The request itself succeeds and the refusal is in its body; it must still stop the use and
      // be told.
      charge: () => success({ ret: 403, code: 403, msg: '今日次数已用完' }),
      says: '今日次数已用完',
    },
    {
      that: 'finds the points spent elsewhere',
      // The balance drops during the charge, after `check` has found 10 points enough. The reload
      // that follows the refusal then sees 1.
      charge: () => ((service.balance = 1), refuse(402, '积分不足')),
      isShort: true,
    },
  ])('that $that stops the use and says why', async ({ charge, says, isShort = false }) => {
    answer(charge)
    await open()
    expect(await run()).toBe(0)
    if (says) expect(told()).toContain(says)
    expect(state.billing.shortage.isOpen).toBe(isShort)
  })

  it.each([
    { when: 'the balance has a fraction', set: { balance: 4.1, hasLedger: false } },
    { when: 'points are bought meanwhile', bought: 100 },
    { when: 'the service makes it 20 seconds later', seconds: 20 },
  ])('whose answer is lost is found when $when', async ({ set = {}, bought = 0, seconds = 0 }) => {
    // Without a ledger the charge must be recognised by the balance, and 4.1 - 2 is
    // 2.0999999999999996 in floating point, so an exact comparison with 2.1 would miss it.
    Object.assign(service, set)
    const arrive = () => {
      pay()
      // With 100 bought the balance goes from 10 to 108 and hides the charge; the count in the
      // ledger, 3 to 4, still shows it.
      service.balance += bought
    }
    answer(() => {
      if (seconds) setTimeout(arrive, seconds * 1000)
      else arrive()
      return lost()
    })
    await open()
    // Switched on only after the page is open and before the tap, so that the late charge and the
    // search for it share one clock.
    vi.useFakeTimers()
    const tap = run()
    await vi.advanceTimersByTimeAsync(seconds * 1000 + 2000)
    vi.useRealTimers()
    expect(await tap).toBe(1)
    expect(charges()).toBe(1)
  })

  it('that never arrived is made at the next tap, whatever was spent elsewhere', async () => {
    answer(() => {
      // Three points go elsewhere while the count of uses stays at 3. The drop must not pass for
      // the charge of 2, and the retry ends at 10 - 3 - 2 = 5.
      service.balance -= 3
      return lost()
    })
    await open()
    vi.useFakeTimers()
    const tap = run()
    await vi.advanceTimersByTimeAsync(32_000)
    vi.useRealTimers()
    expect(await tap).toBe(0)
    expect(told()).toContain('网络中断，本次没有扣费，请重试')
    answer()
    expect(await run()).toBe(1)
    expect(service.balance).toBe(5)
  })

  it('is looked for at the next tap when the network was gone', async () => {
    answer(() => {
      pay()
      // The charge is booked first, then every later request fails, so the search cannot say
      // whether it was made. The next tap finds it, and the balance stays at 8.
      serve(lost())
      return lost()
    })
    await open()
    expect(await run()).toBe(0)
    expect(told()).toContain('网络中断，暂时查不到本次是否已扣费，请稍后重试')
    answer()
    expect(await run()).toBe(1)
    expect(service.balance).toBe(8)
  })

  it.each([
    { when: 'the phone cannot draw', make: () => Promise.reject(new ShellFailure('drawing', 'no memory')) },
    { when: 'the service refuses', make: () => Promise.reject(new ApiError('服务繁忙')) },
    {
      when: 'its answer is lost',
      make: () => Promise.reject(new ApiError('网络异常', { isAnswerLost: true })),
    },
    { when: 'the text comes back as it was', make: () => Promise.resolve(text.value) },
  ])('is given back when $when', async ({ make }) => {
    cut.mockImplementationOnce(make)
    await open()
    await run()
    // The run does not wait for its refund, so the balance may come back to 10 only after the tap
    // has ended.
    await vi.waitFor(() => expect(service.balance).toBe(10))
    expect(await run()).toBe(2)
    expect(service.balance).toBe(8)
  })

  it('keeps its result although the next one is worth nothing', async () => {
    await open()
    await run()
    const paid = text.value
    cut.mockImplementationOnce(() => Promise.resolve(text.value))
    await run()
    expect(result.value).toBe(text.value)
    text.value = paid
    // `start` and not `run`, which would change the text. The first text finds its kept result,
    // and the count of charges stays at 2.
    await start()
    expect(result.value).toBe('图片')
    expect(charges()).toBe(2)
    await pageStack.back()
    await open()
    await vi.waitFor(() => expect(result.value).toBe('图片'))
  })

  it('is not made again by who leaves and comes back before its result, which is then shown', async () => {
    const { tap, finish } = await startAndLeave()
    await open()
    expect(state.isBusy).toBe(true)
    // Called directly, because the helper would wait for the end of a use that ends only with
    // `finish` below.
    await state.start()
    // The photo is gone with its page.
    text.value = ''
    finish('晚来的图片')
    await tap
    await vi.waitFor(() => expect(result.value).toBe('晚来的图片'))
    expect(charges()).toBe(1)
    expect(service.balance).toBe(8)
  })

  it('shows its result before the next one takes its place, although other things stand there by now', async () => {
    const { tap, finish } = await startAndLeave()
    await open()
    text.value = '另一张'
    hide()
    finish('晚来的图片')
    await tap
    await vi.waitFor(() => expect(state.isAside).toBe(true))
    expect(result.value).toBeUndefined()
    // The late result is shown instead of starting a new use, so this tap costs nothing; the next
    // one is charged.
    await start()
    expect(result.value).toBe('晚来的图片')
    expect(charges()).toBe(1)
    await start()
    expect(result.value).toBe('图片')
    expect(charges()).toBe(2)
  })

  it.each([
    { who: 'is there is kept, and they save it now', says: '离开前请先保存到相册', balance: 8 },
    { who: 'has left is given back', leaves: true, says: '本次不扣积分', balance: 10 },
  ])('for a picture that finds no room on the phone, whose user $who', async ({ leaves, says, balance }) => {
    // No file is written, so the result cannot be kept. Whether it is paid then depends on the
    // page: still open, the user has the picture; closed, nobody would find it.
    vi.spyOn(keptFiles, 'write').mockResolvedValueOnce(undefined)
    const picture = handleOf(new File(['x'], 'picture.jpg'))
    if (leaves) {
      const { tap, finish } = await startAndLeave()
      finish(picture)
      await tap
    } else {
      cut.mockResolvedValueOnce(picture)
      await open()
      await run()
      expect(result.value).toBe(picture)
    }
    expect(told().at(-1)).toContain(says)
    await vi.waitFor(() => expect(service.balance).toBe(balance))
  })

  it.each([
    { when: 'there are points for the next use', balance: 10, waits: false },
    { when: 'it has to pay for the next use', balance: 2, waits: true },
  ])('that is given back slowly is waited for only if $when: $waits', async ({ balance, waits }) => {
    Object.assign(service, { balance })
    cut.mockRejectedValueOnce(new ApiError('服务繁忙'))
    await open()
    let arrive = () => {}
    // The points return at the service only when `arrive` is called, so the balance stays lowered
    // until then.
    answer(undefined, () => new Promise((resolve) => (arrive = () => resolve(giveBack()))))
    await run()
    const next = run()
    // From 10 points 8 are left, enough for a second charge. From 2 none are left, and the next
    // use hangs until the refund arrives; awaiting it here would never end, so a short pause shows
    // that it is still waiting.
    await (waits ? pause(100) : next)
    expect(charges()).toBe(waits ? 1 : 2)
    arrive()
    await next
    expect(result.value).toBe('图片')
    await vi.waitFor(() => expect(service.balance).toBe(balance - 2))
  })
})

it('names the price of the next use', async () => {
  Object.assign(service, { amount: 0, price: 3, free: 1 })
  await open()
  await vi.waitFor(() => expect(state.billing.costLabel).toBe('限时免费 · 今日剩 1 次'))
  answer(() => {
    // Paid before the price changes: the other way round the free use would cost 3. The quote
    // loaded after the charge then names the new price.
    const reply = pay()
    service.amount = 3
    return reply
  })
  await run()
  await vi.waitFor(() => expect(state.billing.costLabel).toBe('消耗 3 积分'))
})

it.each([
  { that: 'did not arrive', fault: lost },
  { that: 'met a busy service', fault: () => refuse(500, '系统繁忙') },
  { that: 'came too often', fault: () => refuse(429, '请求过于频繁') },
])('gives a refund that $that at the next chance, and only once', async ({ fault }) => {
  useUserStore().USERINFO = { id: 5, phone: '13800138000', points: 10, productions: 0, level: 0 }
  let isDown = true
  answer(undefined, () => (isDown ? fault() : success({})))
  await open('/pages/minitools/hot')
  expect(await billing.check()).toBe(true)
  await billing.refund()
  // The refund failed once and stays noted. The next visit sends it again, and the visit after
  // that must find nothing left to give back: two requests in total.
  isDown = false
  await pageStack.back()
  await open('/pages/minitools/hot')
  await pageStack.back()
  await open('/pages/minitools/hot')
  const refunds = () => sentMethods().filter((method) => method === 'ToolboxBilling.Refund').length
  await vi.waitFor(() => expect(refunds()).toBe(2))
})

it('has the next use paid by points that the service refuses to give back', async () => {
  answer(undefined, () => refuse(400, '不能退回'))
  cut.mockRejectedValueOnce(new ApiError('服务繁忙'))
  await open()
  await run()
  await vi.waitFor(() => expect(state.costLabel).toBe('上次已扣费，本次免费'))
  await run()
  expect(result.value).toBe('图片')
  // One charge for two runs, 10 - 2 = 8: the second is paid by the points that could not be
  // returned.
  expect(service.balance).toBe(8)
  await vi.waitFor(() => expect(state.billing.costLabel).toBe('消耗 2 积分'))
})
