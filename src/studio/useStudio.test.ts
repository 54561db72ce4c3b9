/*
 * Drives the studio composable as a user would, through a mounted page stack with a mocked
 * service. Some studio definitions are registered as pages, a test opens one, fills the form of
 * the shared `state`, submits, and then reads the outcome from toasts, questions, sent requests,
 * the route on top and storage. `state` belongs to the studio page whose setup ran last, so a test
 * has to open its page before touching it. Before each test the visit's storage is emptied, a
 * token is set and the usual answers are served again. Tests that need a certain moment hold an
 * answer back and release it by hand.
 */
import { createApp, defineComponent, h, nextTick } from 'vue'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { modal, refuse, sentMethods, sentRequests, serve, success, toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { ShellFailure } from '@/shell/failure'
import type { ShellReply } from '@/shell/net'
import { pageStack } from '@/shell/pages'
import { handOffs } from '@/shell/pages/handoffs'
import PageStack from '@/shell/screen/PageStack.vue'
import { storage, visitStorage } from '@/shell/storage'
import { hasPoints } from './checks'
import { orderBook } from './orderBook'
import { defineStudio } from './studio'
import { useStudio } from './useStudio'

/**
 * Both `settle` and the remembered fields ask this list, so 4k depends on the model: it is valid
 * for "pro", while for "fast" the same size falls back to 720p.
 */
const sizesOf = (model: string) => (model === 'pro' ? ['720p', '1080p', '4k'] : ['720p', '1080p'])

/**
 * The standard studio of most tests. Its `job` reads certain prompts as switches, so a test picks
 * the ending of a submit simply by the words it types.
 */
const studio = defineStudio({
  form: { prompt: '', images: [] as string[], model: 'fast', size: '720p', count: 1 },
  projects: ['demo'],
  // Only "pro" is priced by a request of its own. For other models undefined means that there is
  // nothing to ask, and `job` takes the price from the tenant's list.
  quote: ({ model }) => (model === 'pro' ? { method: 'Video.Quote', body: { model } } : undefined),
  settle(form) {
    if (!sizesOf(form.model).includes(form.size)) form.size = '720p'
  },
  // The tenant's offer replaces the model. Without an offer the text is empty, and `||` keeps the
  // model the form already has.
  adapt(form, prices) {
    form.model = prices.text(['demo', 'offers']) || form.model
  },
  takes: {
    // An address without a prompt must not blank the field, so the assignment happens only for a
    // non-empty value. `void` drops the result of the `&&` chain.
    query: (form, { prompt }) => void (prompt && Object.assign(form, { prompt })),
    choice: (form, { model }) => void (model && Object.assign(form, { model })),
  },
  remembers: {
    key: 'demo_user_prefs',
    fields: { model: ['fast', 'pro'], size: ({ model }) => sizesOf(model), prompt: true, count: true },
  },
  // A quote without a usable cost gives NaN or 0, which `||` turns into undefined, meaning that
  // the price is unknown. Otherwise the list price counts, with 10 as the page's own figure when
  // the list has none. An unknown price is still sent, as `points_cost: 0`.
  job({ prompt, model, count, ...form }, prices, quote) {
    const price = model === 'pro' ? Number(quote?.cost) || undefined : prices.price(['demo', 'base'], 10)
    return {
      price,
      copies: count,
      checks: [hasPoints, !prompt && '请输入提示词'],
      request: { method: 'Video.Submit', body: { ...form, prompt, points_cost: price ?? 0 } },
      works: { nav: 'works', delay: 50 },
      success: {
        ending: prompt === '直接看作品' ? 'works' : prompt === '留在这里' ? 'page' : 'popup',
        toast: prompt === '留在这里' ? '已提交' : undefined,
        partly: prompt === '部分也算成功' ? () => '' : undefined,
      },
      report: {
        module_code: 'demo',
        module_title: '示例',
        module_icon: '🎬',
        // What the service says it charged wins over the expected price: with `charged: 12` the
        // report says 12 although the price was 10. Without `charged` the default steps in.
        cost: ({ charged = price }) => Number(charged),
      },
    }
  },
})

/** Its answer is the result, which no list has. */
const tool = defineStudio({
  ...studio,
  // Overrides the job taken over from `studio`. The model "free" costs 0, which lets a test tell a
  // lost answer that may have cost points from one that cannot have. There are no checks, so
  // neither the balance nor an empty prompt stops it.
  job: ({ prompt, model }) => ({
    price: model === 'free' ? 0 : 2,
    checks: [],
    request: { method: 'Video.Submit', body: { prompt } },
    // A returned string is the message of a failure, an object is the page to show. Saving is
    // handed over as `keep` instead of being done here, so nothing is stored until the caller runs
    // it.
    result({ url }) {
      if (!url) return '没有找到视频'
      const keep = () => storage.set('kept', url)
      return { route: `/pages/demo/result?url=${url}`, keep }
    },
    failed: '去水印失败',
    report: { module_code: 'tool', module_title: '去水印', module_icon: '💧' },
  }),
})

/** Its answer takes so long that the user goes on meanwhile. */
const slow = defineStudio({
  ...studio,
  // `leavesPageOpen` is what sets this job apart: the user can go on typing while the request is
  // out, so the form at the time of the answer may differ from the one that was sent.
  job: ({ prompt }) => ({
    price: 2,
    checks: [],
    request: { method: 'Video.Submit', body: { prompt } },
    leavesPageOpen: true,
    works: { nav: 'works' },
  }),
})

/** It is paid with creation counts, which the tenant's settings name. */
const counted = defineStudio({
  form: studio.form,
  // The price is read from `tenant.known` whenever the job is worked out, so it follows what
  // `renew` has fetched last. `isInCounts` marks it as creation counts, and a points balance of 0
  // does not stop such a job.
  job: ({ prompt }) => ({
    price: tenant.known,
    isInCounts: true,
    checks: [hasPoints],
    request: { method: 'Video.Submit', body: { prompt } },
    works: { nav: 'works' },
  }),
})
/**
 * `known` is the price the page has read so far, `counts` is what a fresh read would bring, and
 * `isThere` says whether that read succeeds. A price rise is therefore `known: 1` with `counts:
 * 5`.
 */
const tenant = { known: 1, counts: 1, isThere: true }
const settings = {
  isKnown: () => tenant.known > 0,
  // Copies the current price into `known` and reports success. On failure `known` keeps its old
  // value and false is returned, so the caller can tell a confirmed price from a stale one.
  async renew() {
    if (tenant.isThere) tenant.known = tenant.counts
    return tenant.isThere
  },
}

/**
 * Each studio page's setup overwrites this. After a second `open` it no longer refers to the page
 * below, even though that page may still be on the stack.
 */
let state: ReturnType<typeof useStudio<typeof studio.form>>
/**
 * Gives a page the shape of a lazily imported module: a function whose promise resolves to `{
 * default: component }`. The given setup runs first, inside the component, where a composable may
 * register its hooks, and the page then renders an empty paragraph.
 */
const code = (setup: () => void) => () =>
  Promise.resolve({ default: defineComponent({ setup: () => (setup(), () => h('p')) }) })
const view = createApp(PageStack)

beforeAll(() => {
  // Page slides wait for `finished`. The stub resolves it at once, so pages settle without real
  // animation time, and a test can still override a single slide.
  Element.prototype.animate = () => ({ finished: Promise.resolve() }) as unknown as Animation
  pageStack.start({
    'pages/index/index': { tab: 0, page: code(() => undefined) },
    'pages/works/index': { tab: 1, page: code(() => undefined) },
    'pages/assistant/index': { page: code(() => undefined) },
    'pages/demo/studio': { page: code(() => (state = useStudio(studio))) },
    'pages/demo/counted': { page: code(() => (state = useStudio(counted, { settings }))) },
    'pages/demo/slow': { page: code(() => (state = useStudio(slow))) },
    'pages/demo/tool': { page: code(() => (state = useStudio(tool))) },
    'pages/demo/result': { page: code(() => undefined) },
    'pages/bill/point': { page: code(() => undefined) },
    'pages/user/login': { page: code(() => undefined) },
  })
  view.mount(document.body.appendChild(document.createElement('div')))
})
afterAll(() => view.unmount())

/**
 * Setup runs only after the page's code has been loaded, so `state` is up to date once the page is
 * shown. The extra tick lets watchers that were triggered by the filled form run before the test
 * looks at it.
 */
async function open(route = '/pages/demo/studio') {
  await pageStack.open(route)
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  await nextTick()
}
/**
 * Waits for the end of the submit by `isBusy`, whatever the outcome, so it also returns when a
 * check has refused or the tap was ignored. Passing undefined uses the default prompt, while an
 * empty string stays empty.
 */
async function submit(prompt = '海边的猫') {
  state.form.prompt = prompt
  state.submit()
  await vi.waitFor(() => expect(state.isBusy).toBe(false))
}
const isSent = () => sentMethods().includes('Video.Submit')
const told = () => toast.mock.calls.map(([{ title }]) => title)
const asked = () => modal.mock.calls.map(([{ content }]) => content)
/** What the phone's back button does before it leaves the page. */
const goBack = () => [...pageStack.top!.hooks.systemBack].reverse().some((hook) => hook() === true)

/** The service's answers by method. */
function answer(own: Record<string, ShellReply | ShellFailure | Promise<ShellReply>> = {}) {
  // With these answers an order of one copy goes through: the balance of 30 covers the price of
  // 10. That 10 equals the page's own figure, so the button does not change when the list arrives.
  const usual: Record<string, ShellReply> = {
    'Video.GetBalance': success({ balance: '30' }),
    'Video.Submit': success({ task_id: 7 }),
    'Tenant.GetPublicPointsConfig': success({ config: { demo: { base: 10 } } }),
  }
  // A test's own answer comes first, then the usual one, then a bare success. Each call of
  // `answer` starts from the usual set again, so whatever is not named loses an earlier override.
  serve((method) => own[method] ?? usual[method] ?? success())
}
/**
 * A promise runs its executor synchronously, so `release` is already the real resolver when it is
 * returned. Until it is called, each request that was given `wait` stays open.
 */
function held(reply: ShellReply) {
  let release = () => {}
  const wait = new Promise<void>((resolve) => (release = resolve)).then(() => reply)
  return { wait, release }
}

// Drafts and other things kept for the visit would otherwise leak into the next test. This empties
// `visitStorage` but not `storage`, which is why some tests remove the remembered preferences
// themselves.
beforeEach(() => {
  visitStorage.keys().forEach(visitStorage.remove)
  useUserStore().setToken('me')
  answer()
})

describe('what another page leaves for a studio', () => {
  const template = { prompt: '模板', image_url: 'https://a.b/1.png' }
  const work = { prompt: '旧作', image: 'https://a.b/2.png' }
  it.each([
    { what: 'a template', left: { $promptTemplate: template }, prompt: '模板' },
    {
      what: 'a work to make again, which counts more than a template',
      left: { $promptTemplate: template, $remakeData: work },
      prompt: '旧作',
    },
  ])('fills the form: $what', async ({ left, prompt }) => {
    // The cast satisfies the signature of `write` for either name. In the second case both
    // hand-offs are present, and a single picture in the form shows that the template was not
    // mixed into the work.
    for (const [name, value] of Object.entries(left))
      handOffs.write(name as '$remakeData', value, '/pages/demo/studio')
    await open()
    expect(state.form.prompt).toBe(prompt)
    expect(state.form.images).toHaveLength(1)
  })

  it('brings no video as a picture', async () => {
    // The address ends in a query, so the video has to be recognised by the extension before the
    // question mark. The prompt is still taken over.
    handOffs.write('$remakeData', { ...work, image: 'https://a.b/2.mp4?x=1' }, '/pages/demo/studio')
    await open()
    expect(state.form).toMatchObject({ prompt: '旧作', images: [] })
  })
})

// The remembered size 1080p is a preference and stays. The old prompt and the 3 copies belong to
// the last order and would describe or multiply something else, so they are reset to an empty
// prompt and 1.
it('a work without words gets neither those of the last order nor its copies, but its size', async () => {
  storage.set('demo_user_prefs', JSON.stringify({ size: '1080p', prompt: '上次的描述', count: 3 }))
  handOffs.write('$remakeData', { image: 'https://a.b/2.png' }, '/pages/demo/studio')
  await open()
  expect(state.form).toMatchObject({ size: '1080p', prompt: '', count: 1 })
  storage.remove('demo_user_prefs')
})

describe('a studio that the assistant has opened', () => {
  // The assistant has to lie under the studio on the stack, since the tests expect to land on it
  // again. The context is written between the two opens so that the studio finds it on arrival.
  beforeEach(async () => {
    await open('/pages/assistant/index')
    const context = { from: 'assistant', module_code: 'poster', module_title: '' }
    handOffs.write('$createContext', context, '/pages/demo/studio')
    await open()
  })

  // A refusal must not use up the context, otherwise the second, successful submit would end in
  // the popup instead of returning.
  it('answers there after the first submit that succeeds', async () => {
    answer({ 'Video.Submit': refuse(500, '排队已满') })
    await submit()
    expect(pageStack.top?.route).toBe('pages/demo/studio')
    expect(told()).toContain('排队已满')

    answer({ 'Video.Submit': success({ task_id: 7, charged: 12 }) })
    await submit()
    expect(pageStack.top?.route).toBe('pages/assistant/index')
    // The context's `module_code` wins over the "demo" of the report, while its empty title gives
    // way to the report's. The numeric task id arrives as text, and the cost is the 12 that was
    // charged, not the price of 10.
    const result = { module_code: 'poster', module_title: '示例', task_id: '7', cost: 12 }
    expect(handOffs.take('$createResult')).toMatchObject(result)
    expect(state.success.isOpen).toBe(false)
    expect(told().at(-1)).toBe('任务已提交，可在作品中查看')
  })

  it('says there which copies were refused', async () => {
    // Two copies mean two requests, and `shift` gives each the next answer: the first is taken,
    // the second refused. One accepted copy is enough to return to the assistant.
    const answers = [success({ task_id: 7 }), refuse(500, '排队已满')]
    serve((method) => (method === 'Video.Submit' ? answers.shift()! : success({ balance: 99 })))
    state.form.count = 2
    await submit()
    expect(pageStack.top?.route).toBe('pages/assistant/index')
    expect(told()).toEqual(['部分任务提交失败 (1/2)；已提交 1 个，未提交 1 个'])
  })

  // The first studio has already taken the context. The query makes this a page of its own on top
  // of it, and that page must end in its normal popup.
  it('does not send the user of another studio there', async () => {
    await open('/pages/demo/studio?second=1')
    await submit()
    expect(pageStack.top?.fullPath).toBe('/pages/demo/studio?second=1')
    expect(state.success.isOpen).toBe(true)
  })
})

describe('an answer that is the result', () => {
  const found = success({ url: 'clean.mp4' })
  const resultPage = '/pages/demo/result?url=clean.mp4'

  it('is shown at once, and kept', async () => {
    answer({ 'Video.Submit': found })
    await open('/pages/demo/tool')
    await submit()
    expect(pageStack.top?.fullPath).toBe(resultPage)
    expect(storage.get('kept')).toBe('clean.mp4')
    expect(asked()).toEqual([])
  })

  // Leaving must wait until the request is out, because before that the back button cancels the
  // submit. The user is then on another page, so a question comes before the result page opens.
  it('finds a user who has left the page', async () => {
    const { wait, release } = held(found)
    answer({ 'Video.Submit': wait })
    await open('/pages/demo/tool')
    state.submit()
    await vi.waitFor(() => expect(isSent()).toBe(true))
    await pageStack.back()
    await nextTick()
    release()
    await vi.waitFor(() => expect(pageStack.top?.fullPath).toBe(resultPage))
    expect(asked()).toEqual(['您刚才提交的“去水印”已有结果'])
    expect(storage.get('kept')).toBe('clean.mp4')
  })

  // A result has a page of its own to show, so it is not handed back to the assistant as an
  // ordinary task would be.
  it('is shown here, also when the assistant has asked for it', async () => {
    answer({ 'Video.Submit': found })
    await open('/pages/assistant/index')
    const context = { from: 'assistant', module_code: '', module_title: '' }
    handOffs.write('$createContext', context, '/pages/demo/tool')
    await open('/pages/demo/tool')
    await submit()
    expect(pageStack.top?.fullPath).toBe(resultPage)
    expect(storage.get('kept')).toBe('clean.mp4')
  })

  // The last two cases differ only in price. With a price of 2 a lost answer may have cost points,
  // so a question leads to the bill; with "free" the price is 0 and a toast that invites a retry
  // is enough.
  it.each([
    { when: 'is nothing', reply: success({}), tells: ['没有找到视频'], asks: [] },
    { when: 'is refused without a word', reply: success({ ret: 400 }), tells: ['去水印失败'], asks: [] },
    {
      when: 'is lost on the way, and may have been paid for',
      reply: new ShellFailure('request', 'timeout'),
      tells: [],
      asks: ['网络中断，没有收到结果，但积分可能已扣除，请先查看积分明细，再决定是否重试'],
      leadsTo: 'pages/bill/point',
    },
    {
      when: 'is lost on the way, but was free',
      model: 'free',
      reply: new ShellFailure('request', 'timeout'),
      tells: ['网络中断，没有收到结果，请重试'],
      asks: [],
    },
  ])('$when', async ({ reply, tells, asks, model = 'fast', leadsTo = 'pages/demo/tool' }) => {
    answer({ 'Video.Submit': reply })
    await open('/pages/demo/tool')
    state.form.model = model
    await submit()
    expect(told()).toEqual(tells)
    expect(asked()).toEqual(asks)
    expect(pageStack.top?.route).toBe(leadsTo)
  })
})

// While the success popup is open a further submit is ignored, so the count stays at 1.
// `startAnew` answers the popup and makes the next order possible.
it('orders nothing more until the user has answered “提交成功”', async () => {
  await open()
  await submit()
  await submit()
  const orders = () => sentMethods().filter((method) => method === 'Video.Submit')
  expect(orders()).toHaveLength(1)
  state.startAnew()
  await submit()
  expect(orders()).toHaveLength(2)
})

describe('the points', () => {
  // Both checks fail here, and `hasPoints` even stands first in the job's list. The missing prompt
  // must still win, so that nobody is asked to buy points for an order that could not be sent
  // anyway.
  it('are not sold for a form that still lacks something', async () => {
    answer({ 'Video.GetBalance': success({ balance: 0 }) })
    await open()
    await submit('')
    expect(told()).toEqual(['请输入提示词'])
    expect(state.shortage.isOpen).toBe(false)
  })

  // The price is 10, so 9.99 is short and exactly 10 is enough. An unreadable balance counts as
  // neither: the order goes out and the service has the last word.
  it.each([
    { when: 'they are short', balance: success({ balance: 9.99 }), sent: false },
    { when: 'they are just enough', balance: success({ balance: 10 }), sent: true },
    { when: 'they cannot be read, so the service decides', balance: refuse(500, '服务器错误'), sent: true },
  ])('let a job go: $sent, when $when', async ({ balance, sent }) => {
    answer({ 'Video.GetBalance': balance })
    await open()
    await submit()
    expect(isSent()).toBe(sent)
    expect(state.shortage).toMatchObject(sent ? { isOpen: false } : { isOpen: true, cost: 10 })
  })

  // The service refuses for lack of points although the balance reads 30. If the price is now 40,
  // the shortage is real and is shown with cost 40. If it is still 10, the figures contradict the
  // refusal, so no amount is named and a plain question appears instead.
  it.each([
    { when: 'the price has risen', base: 40, shortage: { isOpen: true, cost: 40 }, asks: 0 },
    { when: 'they cover the price', base: 10, shortage: { isOpen: false }, asks: 1 },
  ])('are told to be short, and by how many only if $when', async ({ base, shortage, asks }) => {
    await open()
    await vi.waitFor(() => expect(state.total).toBe(10))
    answer({
      'Video.Submit': refuse(402, '积分不足'),
      'Tenant.GetPublicPointsConfig': success({ config: { demo: { base } } }),
    })
    await submit()
    expect(state.shortage).toMatchObject(shortage)
    expect(asked()).toHaveLength(asks)
  })
})

// This prompt ends the order on the page itself, with neither a popup nor a change of page to
// absorb the second tap. The 100 ms stand for the gap within a double tap, after the first answer
// has already arrived.
it('a double tap does not pay again where the answer comes in between and the page stays', async () => {
  await open()
  state.form.prompt = '留在这里'
  state.submit()
  await vi.waitFor(() => expect(told()).toEqual(['已提交']))
  await new Promise((resolve) => setTimeout(resolve, 100))
  state.submit()
  await vi.waitFor(() => expect(state.isBusy).toBe(false))
  expect(sentMethods().filter((method) => method === 'Video.Submit')).toHaveLength(1)
})

// In all three cases the job is sent twice, since the default answer to a question is yes. What
// varies is whether a question comes first: only a repeat on the same visit within a short time is
// suspicious.
it.each([
  { when: 'at once', asks: 1 },
  { when: 'minutes later', minutes: 3, asks: 0 },
  { when: 'on a new visit', isNew: true, asks: 0 },
])('$when, the same job on a page that stays is asked about: $asks', async ({ minutes = 0, isNew, asks }) => {
  await open()
  await submit('留在这里')
  // The argument is worked out after the spy is in place, but the spy still passes through to the
  // real clock at that point. From then on time stands still, until `mockRestore` sets it going
  // again before the expectations.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + minutes * 60_000)
  if (isNew) await open()
  await submit('留在这里')
  clock.mockRestore()
  expect(asked()).toHaveLength(asks)
  expect(sentMethods().filter((method) => method === 'Video.Submit')).toHaveLength(2)
})

// The works open 50 ms after the answer, as the job's `delay` says. The second tap comes after 20
// ms, so it falls into the gap in which the studio is still on screen.
it('another tap before the works have opened does not pay again', async () => {
  await open()
  state.form.prompt = '直接看作品'
  state.submit()
  await vi.waitFor(() => expect(isSent()).toBe(true))
  await new Promise((resolve) => setTimeout(resolve, 20))
  state.submit()
  await vi.waitFor(() => expect(pageStack.top?.route).toBe('pages/works/index'))
  expect(sentMethods().filter((method) => method === 'Video.Submit')).toHaveLength(1)
})

describe('nobody pays more than the button has said', () => {
  const dear = success({ config: { demo: { base: 15 } } })

  // The button shows the page's own 10 while the list is held back. The list then says 15, so the
  // tap agreed to less than the real price and a question is due. After the refusal the button
  // shows 15, and the next tap goes through without another question.
  it('a tap before the tenant’s price has come is asked about it', async () => {
    const { wait, release } = held(dear)
    answer({ 'Tenant.GetPublicPointsConfig': wait })
    await open()
    expect(state.total).toBe(10)
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    state.form.prompt = '海边的猫'
    state.submit()
    release()
    await vi.waitFor(() => expect(state.isBusy).toBe(false))
    expect(asked()).toEqual(['本次需要消耗 15 积分，确定提交吗？'])
    expect(isSent()).toBe(false)

    // Now the button says 15.
    await submit()
    expect(asked()).toHaveLength(1)
    expect(isSent()).toBe(true)
  })

  // With the list refused, 3 copies at the page's own 10 make a total of 30, which is marked as a
  // lower bound. An order on such a figure needs a question even though the button named a number.
  it('a price of the page’s own is only the least, and asked about', async () => {
    answer({ 'Tenant.GetPublicPointsConfig': refuse(500, '服务器错误') })
    await open()
    state.form.count = 3
    await vi.waitFor(() => expect(state).toMatchObject({ total: 30, isLeast: true }))
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await submit()
    expect(asked()).toEqual([expect.stringContaining('查不到本次价格')])
    expect(isSent()).toBe(false)
  })

  // The button has shown 15 from a list that was read successfully. The submit reads the list
  // again, and when that fails the old figure no longer counts as confirmed.
  it('a price that could not be read again may have risen, and is asked about', async () => {
    answer({ 'Tenant.GetPublicPointsConfig': dear })
    await open()
    await vi.waitFor(() => expect(state.total).toBe(15))
    answer({ 'Tenant.GetPublicPointsConfig': refuse(500, '服务器错误') })
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await submit()
    expect(asked()).toEqual([expect.stringContaining('查不到本次价格')])
    expect(isSent()).toBe(false)
  })

  // The usual answer to the quote carries no cost, so "pro" starts without a total. A quote of 20
  // is asked about and sent as 20. If the quote fails, the question says that the price is
  // unknown, and the request carries 0.
  it.each([
    { when: 'the service names it', quote: success({ cost: 20 }), question: /消耗 20 积分/, sent: 20 },
    { when: 'nobody can', quote: refuse(500, '服务器错误'), question: /查不到本次价格/, sent: 0 },
  ])('a price that the button did not name is asked about: $when', async ({ quote, question, sent }) => {
    await open()
    state.form.model = 'pro'
    expect(state.total).toBeUndefined()
    answer({ 'Video.Quote': quote })
    await submit()
    expect(asked()).toEqual([expect.stringMatching(question)])
    const request = sentRequests().find(({ url }) => url.includes('Video.Submit'))
    expect(request?.data).toMatchObject({ points_cost: sent })
  })

  it.each([
    { when: 'they are the same', now: {}, question: [] },
    { when: 'they have risen', now: { counts: 5 }, question: ['本次需要消耗 5 次创作次数，确定提交吗？'] },
    {
      when: 'the settings cannot be read',
      now: { isThere: false },
      question: [expect.stringMatching(/查不到本次价格.*扣除创作次数/)],
    },
  ])('creation counts are asked about like points: $when', async ({ now, question }) => {
    answer({ 'Video.GetBalance': success({ balance: 0 }) })
    // `tenant` is shared by the whole module and changed by `renew`, so the defaults are put back
    // before a case applies its own values. The balance of 0 shows that points do not matter to a
    // job paid in counts.
    Object.assign(tenant, { known: 1, counts: 1, isThere: true }, now)
    await open('/pages/demo/counted')
    await submit()
    expect(asked()).toEqual(question)
    expect(isSent()).toBe(true)
  })

  // A 401 to the quote leaves the price unknown too, but here the login page must open. A question
  // about the price would be pointless for a user who cannot order.
  it('a login that has ended is no missing price: it opens', async () => {
    await open()
    state.form.model = 'pro'
    answer({ 'Video.Quote': refuse(401, '登录已过期') })
    await submit()
    await vi.waitFor(() => expect(pageStack.top?.route).toBe('pages/user/login'))
    expect(asked()).toEqual([])
    expect(isSent()).toBe(false)
  })

  // Both sources start at 12 and one of them rises to 15. Each case raises the source its model
  // pays by and leaves the other at 12, so reading the wrong one would send the order without a
  // question.
  it.each([
    { of: 'the tenant’s list', model: 'fast', now: { prices: 15, quote: 12 } },
    { of: 'the service’s quote', model: 'pro', now: { prices: 12, quote: 15 } },
  ])('a price in $of that has risen since is asked about', async ({ model, now }) => {
    const tell = ({ prices: base, quote: cost }: typeof now) =>
      answer({
        'Tenant.GetPublicPointsConfig': success({ config: { demo: { base } } }),
        'Video.Quote': success({ cost }),
      })
    tell({ prices: 12, quote: 12 })
    await open()
    state.form.model = model
    await vi.waitFor(() => expect(state.total).toBe(12))
    tell(now)
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await submit()
    expect(asked()).toEqual(['本次需要消耗 15 积分，确定提交吗？'])
    expect(isSent()).toBe(false)
  })
})

describe('the back button during a submit', () => {
  // The held balance keeps the submit before its request. `goBack` returns true because a hook has
  // consumed the button: it cancels the order and the page stays.
  it('cancels it as long as nothing was sent', async () => {
    const { wait, release } = held(success({ balance: 30 }))
    answer({ 'Video.GetBalance': wait })
    await open()
    state.form.prompt = '海边的猫'
    state.submit()
    expect(goBack()).toBe(true)
    release()
    await vi.waitFor(() => expect(state.isBusy).toBe(false))
    expect(told()).toEqual(['已取消提交'])
    expect(isSent()).toBe(false)
  })

  // A balance of 0 would normally open the shortage dialog. The extra timer turn after the points
  // have arrived lets the rest of the submit run, as the dialog would otherwise be looked for too
  // early.
  it('offers no points for what was cancelled', async () => {
    const { wait, release } = held(success({ balance: 0 }))
    answer({ 'Video.GetBalance': wait })
    await open()
    state.form.prompt = '海边的猫'
    state.submit()
    expect(goBack()).toBe(true)
    release()
    await vi.waitFor(() => expect(useUserStore().points).toBe(0))
    await new Promise((resolve) => setTimeout(resolve))
    expect(state.shortage.isOpen).toBe(false)
  })

  // Once the request is out nothing can be cancelled, so the hooks let the button through. The
  // promise that never resolves freezes the page in its closing slide, and the toast must appear
  // in that state as well.
  it.each([
    { when: 'once it is gone', slide: Promise.resolve() },
    { when: 'while it still slides away', slide: new Promise(() => undefined) },
  ])(
    'leaves the page once the job is on its way, and a toast tells how it ended: $when',
    async ({ slide }) => {
      const { wait, release } = held(success({ task_id: 7 }))
      answer({ 'Video.Submit': wait })
      await open()
      state.form.prompt = '海边的猫'
      state.submit()
      await vi.waitFor(() => expect(isSent()).toBe(true))
      expect(goBack()).toBe(false)
      // Set only now, after the page has opened, so that the single override hits the closing
      // slide and not the opening one.
      vi.spyOn(Element.prototype, 'animate').mockReturnValueOnce({ finished: slide } as unknown as Animation)
      await pageStack.back()
      await nextTick()
      release()
      await vi.waitFor(() => expect(told()).toEqual(['任务已提交，可在作品中查看']))
    },
  )
})

// The first submit ends in the question about the lost answer, the second in the question whether
// to send again. Both are declined, so one request remains, also after leaving and reopening the
// page. Another prompt makes another order, which goes out.
it('the same order is sent again after a lost answer only when the user says so', async () => {
  answer({ 'Video.Submit': new ShellFailure('request', 'timeout') })
  await open()
  modal.mockResolvedValue({ confirm: false, text: '' })
  await submit()
  await submit()
  const sent = () => sentMethods().filter((method) => method === 'Video.Submit').length
  expect(sent()).toBe(1)
  expect(asked().at(-1)).toContain('仍要再次提交吗')
  // Nor after a look at the works.
  await pageStack.back()
  await open()
  await submit()
  expect(sent()).toBe(1)
  await submit('另一只猫')
  expect(sent()).toBe(2)
  // `mockResolvedValue` outlasts the test, so the confirming answer that other tests rely on is
  // put back.
  modal.mockResolvedValue({ confirm: true, text: '' })
})

describe('a page that stays open while the order is on its way', () => {
  const sent = () => sentMethods().filter((method) => method === 'Video.Submit').length
  // Returns as soon as the request is out and leaves its answer pending. The reply inside `held`
  // serves merely as a gate; after it, a failure becomes a rejection and anything else the answer.
  // Counting from `before` keeps this right for a second order in the same test.
  async function send(prompt: string, reply: ShellReply | ShellFailure) {
    const { wait, release } = held(success())
    answer({
      'Video.Submit': wait.then(() => (reply instanceof ShellFailure ? Promise.reject(reply) : reply)),
    })
    const before = sent()
    state.form.prompt = prompt
    state.submit()
    await vi.waitFor(() => expect(sent()).toBe(before + 1))
    return release
  }
  const lost = new ShellFailure('request', 'timeout')
  // The mock returns itself, and Vitest would run a function returned from `beforeEach` as a
  // cleanup. `void` prevents that.
  beforeEach(() => void modal.mockResolvedValue({ confirm: false, text: '' }))
  afterEach(() => void modal.mockResolvedValue({ confirm: true, text: '' }))

  // The lost order must be remembered by what was sent, not by what the form holds when the
  // failure arrives. Typing the first prompt again therefore leads to the question, and the count
  // stays at 1.
  it('keeps what is typed meanwhile, and still asks before a lost order is sent again', async () => {
    await open('/pages/demo/slow')
    const release = await send('第一只猫', lost)
    state.form.prompt = '第二只猫'
    release()
    await vi.waitFor(() => expect(state.isBusy).toBe(false))
    expect(state.form.prompt).toBe('第二只猫')
    await submit('第一只猫')
    expect(sent()).toBe(1)
    expect(asked().at(-1)).toContain('仍要再次提交吗')
  })

  // Two orders are open at once, from two visits. The late success of the first must settle only
  // that one: if it cleared the memory of the second, the lost order would be sent again without a
  // question.
  it('asks so, too, when the answer to an earlier order comes after the lost one', async () => {
    await open('/pages/demo/slow')
    const releaseFirst = await send('第一只猫', success({ task_id: 7 }))
    await pageStack.back()
    await open('/pages/demo/slow')
    const releaseSecond = await send('第二只猫', lost)
    releaseSecond()
    await vi.waitFor(() => expect(state.isBusy).toBe(false))
    releaseFirst()
    await vi.waitFor(() => expect(told()).toContain('任务已提交，可在作品中查看'))
    await submit('第二只猫')
    expect(sent()).toBe(2)
    expect(asked().at(-1)).toContain('仍要再次提交吗')
  })
})

// The default yes to the question leads to the works. The order may not have arrived, so the form
// with its picture must survive that detour.
it('whoever is sent to the works for a lost answer finds their form again', async () => {
  answer({ 'Video.Submit': new ShellFailure('request', 'timeout') })
  await open()
  state.form.images = ['https://a.b/1.png']
  await submit()
  await vi.waitFor(() => expect(pageStack.top?.route).toBe('pages/works/index'))
  await open()
  expect(state.form.images).toHaveLength(1)
})

describe('whoever leaves a studio and comes back', () => {
  const own = 'https://a.b/own.png'
  // The tick between leaving and reopening lets the old page finish its teardown, so the new page
  // finds what the old one has put aside.
  async function comeBack() {
    await pageStack.back()
    await nextTick()
    await open()
  }

  it('finds what they have typed or changed, time and again', async () => {
    await open()
    Object.assign(state.form, { prompt: '海边的猫', size: '1080p' })
    // Twice, because a form that was merely restored must be kept again on leaving. Clearing the
    // prompt afterwards is a change as well: the empty text has to come back, not the older words.
    for (const _ of [1, 2]) {
      await comeBack()
      expect(state.form).toMatchObject({ prompt: '海边的猫', size: '1080p' })
    }
    state.form.prompt = ''
    await comeBack()
    expect(state.form.prompt).toBe('')
  })

  // The template fills the form for one visit and must not replace the user's own draft. The
  // preferences are removed before coming back because the prompt is also remembered there, which
  // would hide where the words came from.
  it('does not find what another page has filled in, but what they had typed before', async () => {
    await open()
    state.form.images = ['https://a.b/own.png']
    await pageStack.back()
    await nextTick()
    handOffs.write(
      '$promptTemplate',
      { prompt: '模板', image_url: 'https://a.b/1.png' },
      '/pages/demo/studio',
    )
    await open()
    expect(state.form.images).toEqual(['https://a.b/1.png'])
    storage.remove('demo_user_prefs')
    await comeBack()
    expect(state.form).toMatchObject({ prompt: '', images: ['https://a.b/own.png'] })
  })

  // An accepted order uses up the draft, a refused one gives it back, and it must make no
  // difference whether the page was still open when the answer came.
  it.each([
    { when: 'it was ordered', reply: success({ task_id: 7 }), isEarly: false, images: 0 },
    { when: 'it was ordered after they had left', reply: success({ task_id: 7 }), isEarly: true, images: 0 },
    { when: 'it was refused', reply: refuse(500, '排队已满'), isEarly: false, images: 1 },
    { when: 'it was refused after they had left', reply: refuse(500, '排队已满'), isEarly: true, images: 1 },
  ])('finds $images pictures when $when', async ({ reply, isEarly, images }) => {
    const { wait, release } = held(reply)
    answer({ 'Video.Submit': wait })
    await open()
    Object.assign(state.form, { prompt: '海边的猫', images: ['https://a.b/own.png'] })
    state.submit()
    await vi.waitFor(() => expect(isSent()).toBe(true))
    if (!isEarly) {
      release()
      await vi.waitFor(() => expect(state.isBusy).toBe(false))
    }
    await pageStack.back()
    await nextTick()
    // In the cases that have released already this second call does nothing, since a promise
    // settles once. In the early ones the answer arrives here, with the page gone.
    release()
    await new Promise((resolve) => setTimeout(resolve, 20))
    await open()
    expect(state.form.images).toHaveLength(images)
  })

  // Words in the address describe a new piece of work, so the draft's picture stays out. A mere
  // choice of model is laid over the draft. In both cases a later visit without a query finds the
  // draft unchanged.
  it.each([
    { brings: 'words', query: 'prompt=主题', found: { prompt: '主题', images: [], model: 'fast' } },
    {
      brings: 'only a choice',
      query: 'model=pro',
      found: { prompt: '海边的猫', images: [own], model: 'pro' },
    },
  ])('by an address that brings $brings, finds them with nothing mixed in', async ({ query, found }) => {
    await open()
    Object.assign(state.form, { prompt: '海边的猫', images: [own] })
    await pageStack.back()
    await nextTick()
    await open(`/pages/demo/studio?${query}`)
    expect(state.form).toMatchObject(found)
    await comeBack()
    expect(state.form).toMatchObject({ prompt: '海边的猫', images: [own] })
  })

  // A refusal puts the ordered form back, but the user has since left a newer draft. The newer
  // picture must win over the one from the refused order.
  it('finds what they have written last, also when an earlier order is refused after it', async () => {
    const { wait, release } = held(refuse(500, '排队已满'))
    answer({ 'Video.Submit': wait })
    await open()
    state.form.images = [own]
    state.form.prompt = '海边的猫'
    state.submit()
    await vi.waitFor(() => expect(isSent()).toBe(true))
    await comeBack()
    state.form.images = ['https://a.b/newer.png']
    await pageStack.back()
    await nextTick()
    release()
    await vi.waitFor(() => expect(told()).toContain('排队已满'))
    await open()
    expect(state.form.images).toEqual(['https://a.b/newer.png'])
  })

  // While the order is out the reopened page is empty. The refusal arrives with that page open and
  // fills the form directly, but only if it is still untouched: "山里的狗" must not be overwritten.
  it.each([
    { when: 'they have written nothing else', typed: '', found: '海边的猫' },
    { when: 'they have begun anew', typed: '山里的狗', found: '山里的狗' },
  ])('finds "$found" at once after a late refusal when $when', async ({ typed, found }) => {
    const { wait, release } = held(refuse(500, '排队已满'))
    answer({ 'Video.Submit': wait })
    await open()
    Object.assign(state.form, { prompt: '海边的猫', images: [own] })
    state.submit()
    await vi.waitFor(() => expect(isSent()).toBe(true))
    await comeBack()
    expect(state.form).toMatchObject({ prompt: '', images: [] })
    state.form.prompt = typed
    release()
    await vi.waitFor(() => expect(told()).toContain('排队已满'))
    await nextTick()
    expect(state.form.prompt).toBe(found)
  })

  // Drafts belong to a user id. After signing out the page starts empty, and signing in again
  // under id 1 brings back the picture that was typed under it.
  it('finds nothing of another user, nor of one who has signed out', async () => {
    const user = useUserStore()
    user.setUserInfo({ id: 1 })
    await open()
    state.form.images = ['https://a.b/own.png']
    await pageStack.back()
    await nextTick()
    user.clearUserInfo()
    await open()
    expect(state.form.images).toHaveLength(0)
    user.setToken('me')
    user.setUserInfo({ id: 1 })
    await comeBack()
    expect(state.form.images).toHaveLength(1)
  })
})

// The store already holds a balance of 0. The submit has to read it afresh, finds 30 and sends,
// instead of refusing on the old figure.
it('points that were bought on another phone count', async () => {
  answer({ 'Video.GetBalance': success({ balance: 0 }) })
  await open()
  expect(await useUserStore().getUserBalance()).toBe(0)
  answer()
  await submit()
  expect(isSent()).toBe(true)
})

describe('the outcome of several copies', () => {
  const taken = success({ task_id: 7 })
  // With 3 copies, one refusal gives 2 of 3. The prompt that sets `partly` drops the failure
  // wording and opens the success popup. A lost answer outweighs two refusals, because that copy
  // may have been ordered after all.
  it.each([
    {
      when: 'one is refused',
      answers: [taken, refuse(500, '排队已满'), taken],
      tells: ['部分任务提交失败 (2/3)；已提交 2 个，未提交 1 个'],
      asks: [],
    },
    {
      when: 'one is refused, and the others are celebrated',
      prompt: '部分也算成功',
      answers: [taken, refuse(500, '排队已满'), taken],
      tells: ['已提交 2 个，未提交 1 个'],
      asks: [],
      celebrates: true,
    },
    {
      when: 'an answer is lost, which counts more than a refusal',
      answers: [refuse(500, '排队已满'), new ShellFailure('request', 'timeout'), refuse(500, '排队已满')],
      tells: [],
      asks: ['网络中断，任务可能已提交，请先到作品中查看'],
    },
  ])('when $when', async ({ answers, tells, asks, prompt, celebrates = false }) => {
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    // `shift` uses up the case's own array, one answer for each copy. Other methods get a balance
    // of 99, which covers 3 copies at 10.
    serve((method) => (method === 'Video.Submit' ? answers.shift()! : success({ balance: 99 })))
    await open()
    state.form.count = 3
    await submit(prompt)
    expect(told()).toEqual(tells)
    expect(asked()).toEqual(asks)
    expect(state.success.isOpen).toBe(celebrates)
    if (celebrates) state.startAnew()
    // An order that did not fully succeed keeps its words, even after `startAnew` and after
    // leaving the page, so the user can order the rest.
    expect(state.form.prompt).not.toBe('')
    await pageStack.back()
    await open()
    expect(state.form.prompt).not.toBe('')
  })
})

describe('what is remembered from visit to visit', () => {
  // The remembered 4k is not offered by "fast", so it becomes 720p. The unknown key `other` must
  // survive each write. The loop passes through 720p to show that returning to the default is
  // recorded too, and the note changes only once the user has changed something.
  it('is taken as far as it is still offered, and loading is no change of the user’s', async () => {
    storage.set('demo_user_prefs', JSON.stringify({ size: '4k', prompt: '上次的描述', other: 1 }))
    await open()
    expect(state.form).toMatchObject({ size: '720p', prompt: '上次的描述' })
    expect(state.note?.short).toBe('按你的偏好')

    for (const size of ['1080p', '720p', '1080p']) {
      state.form.size = size
      await nextTick()
      expect(JSON.parse(storage.get('demo_user_prefs') as string)).toMatchObject({ size, other: 1 })
    }
    expect(state.note?.short).toBe('已记住偏好')
  })

  // A visitor gets the model but not the words. The form then holds an empty prompt, and saving
  // the new size must not write that emptiness over the words on record.
  it('keeps the words of a user from a visitor, and for the user', async () => {
    const user = useUserStore()
    user.setUserInfo({ id: 1 })
    user.clearUserInfo()
    storage.set('demo_user_prefs', JSON.stringify({ model: 'pro', prompt: '上次的描述' }))
    await open()
    expect(state.form).toMatchObject({ model: 'pro', prompt: '' })
    state.form.size = '1080p'
    await nextTick()
    expect(JSON.parse(storage.get('demo_user_prefs') as string)).toMatchObject({
      size: '1080p',
      prompt: '上次的描述',
    })
  })

  // The tenant's list arrives late and forces "fast" and 720p onto the form. That is no choice of
  // the user's, so the record keeps "pro" and 4k, while the prompt typed in the meantime is added
  // to it.
  it('gives way to what the tenant offers, but stays on record, as does what was typed meanwhile', async () => {
    const { wait, release } = held(success({ config: { demo: { base: 10, offers: 'fast' } } }))
    answer({ 'Tenant.GetPublicPointsConfig': wait })
    storage.set('demo_user_prefs', JSON.stringify({ model: 'pro', size: '4k' }))
    await open()
    expect(state.form).toMatchObject({ model: 'pro', size: '4k' })
    state.form.prompt = '海边的猫'
    release()
    await vi.waitFor(() => expect(state.form).toMatchObject({ model: 'fast', size: '720p' }))
    await nextTick()
    const record = JSON.parse(storage.get('demo_user_prefs') as string)
    expect(record).toEqual({ model: 'pro', size: '4k', prompt: '海边的猫', count: 1 })

    // The offer is applied once when it arrives. A later choice by the user stands and is not
    // adapted away.
    state.form.model = 'pro'
    await nextTick()
    expect(state.form.model).toBe('pro')
  })

  // No tick passes between the change and the move to the background, so a watcher alone would
  // write too late. Going to the background has to save at once.
  it('holds no words that were taken back right before a reload', async () => {
    storage.set('demo_user_prefs', JSON.stringify({ prompt: '上次的描述' }))
    await open()
    state.form.prompt = ''
    pageStack.setForeground(false)
    pageStack.setForeground(true)
    expect(JSON.parse(storage.get('demo_user_prefs') as string)).toMatchObject({ prompt: '' })
  })

  // The size comes first in the record, yet 4k is valid only with "pro", so the model has to be
  // considered before the size is judged. Switching to "fast" then settles the size at 720p.
  it('may be offered only by the remembered model, and goes with it', async () => {
    storage.set('demo_user_prefs', JSON.stringify({ size: '4k', model: 'pro' }))
    await open()
    expect(state.form.size).toBe('4k')
    state.form.model = 'fast'
    await nextTick()
    expect(state.form.size).toBe('720p')
  })
})

describe('a reload', () => {
  /** The page comes back under its own id, as the browser's history names it. */
  const reload = async (change: (kept: Record<string, unknown>) => object = (kept) => kept) => {
    const { id } = pageStack.top!
    const kept = visitStorage.get(`form:${id}`) as Record<string, unknown>
    await pageStack.back()
    await nextTick()
    // Not awaited yet, because the kept form has to be in place before the page's code loads and
    // its setup reads it. The new page is already on top of the stack at this point, so its id is
    // known.
    const opened = pageStack.open('/pages/demo/studio')
    visitStorage.set(`form:${pageStack.top!.id}`, change(kept))
    await opened
    await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  }

  it('brings the form back, without the files that are gone', async () => {
    storage.set('demo_user_prefs', JSON.stringify({ prompt: '上次的描述' }))
    await open()
    // A blob address is valid only as long as the document that made it, so after a reload it
    // points to nothing and is dropped. The uploaded picture stays.
    Object.assign(state.form, { prompt: '海边的猫', images: ['blob:x#/1.png', 'https://a.b/2.png'] })
    pageStack.setForeground(false)
    pageStack.setForeground(true)
    await reload()
    expect(state.form).toMatchObject({ prompt: '海边的猫', images: ['https://a.b/2.png'] })
  })

  // A submit through the page would be settled by this same run. The order is therefore entered in
  // the book directly as sent and left without an answer, as a real reload would leave it.
  it('in the middle of a submit sends the user to the works, not to a second payment', async () => {
    await open()
    state.form.prompt = '海边的猫'
    pageStack.setForeground(false)
    pageStack.setForeground(true)
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    // Nothing runs for it any more.
    orderBook(pageStack.top!.route, pageStack.top!.id).leave({ ...state.form })('sent')
    await reload()
    expect(asked()).toEqual(['网络中断，任务可能已提交，请先到作品中查看'])
  })

  it('tells at the next visit of an order whose page was left before the answer came', async () => {
    useUserStore().setUserInfo({ id: 1 })
    const { wait, release } = held(success({ task_id: 7 }))
    answer({ 'Video.Submit': wait })
    await open()
    Object.assign(state.form, { prompt: '海边的猫', images: ['https://a.b/1.png'] })
    state.submit()
    await vi.waitFor(() => expect(isSent()).toBe(true))
    await pageStack.back()
    // The two records end in the user's id. They are copied while the order is open, since the
    // answer removes both. Writing the copies back later recreates the state after a reload, with
    // a sent order that nobody awaits.
    const keys = ['FORMS', 'SENT'].map((name) => `KEY_BOT_${name}_pages/demo/studio_1`)
    const kept = keys.map((key) => localStorage.getItem(key)!)
    await open()
    expect(state.form.images).toEqual([])
    release()
    await vi.waitFor(() => expect(keys.map((key) => localStorage.getItem(key))).toEqual([null, null]))
    await pageStack.back()

    // After a reload, no page of this run awaits the answer. It is told to nobody but its user.
    keys.forEach((key, index) => localStorage.setItem(key, kept[index]!))
    // A visitor must learn nothing of the order, so the page is first opened signed out. Only when
    // user 1 is back do the picture and the question appear.
    const user = useUserStore()
    user.clearUserInfo()
    await open()
    expect(state.form.images).toEqual([])
    await pageStack.back()
    user.setToken('me')
    user.setUserInfo({ id: 1 })
    modal.mockResolvedValueOnce({ confirm: false, text: '' })
    await open()
    expect(state.form.images).toEqual(['https://a.b/1.png'])
    expect(asked()).toEqual(['网络中断，任务可能已提交，请先到作品中查看'])
  })

  // The kept form names its owner. Here the id is 1 while the user's record is missing: owner "1"
  // matches, an empty owner means that it was typed before signing in and still belongs to this
  // visit, and "2" is someone else, so nothing is shown.
  it.each([
    { who: 'its user, whose record has not come yet', owner: '1', prompt: '海边的猫' },
    { who: 'whoever has signed in since it was typed', owner: '', prompt: '海边的猫' },
    { who: 'another user', owner: '2', prompt: '' },
  ])('shows "$prompt" to $who', async ({ owner, prompt }) => {
    const user = useUserStore()
    user.setUserInfo({ id: 1 })
    user.USERINFO = null
    await open()
    state.form.prompt = '海边的猫'
    pageStack.setForeground(false)
    pageStack.setForeground(true)
    await reload((kept) => ({ ...kept, owner }))
    expect(state.form.prompt).toBe(prompt)
  })
})
