/*
 * Runs useStudio in the real page stack with a small demo studio, while the service's answers and
 * the two popups are faked. `open` brings a page up and each mounted demo page puts its composable
 * into `state`, through which the tests fill the form and submit. They follow a job from what
 * other pages leave behind, through the checks on points, to what the user or the assistant is
 * told.
 */
import { createApp, defineComponent, h, nextTick } from 'vue'
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { handOffs } from '@/shell/handoffs'
import { pageStack } from '@/shell/pages'
import PageStack from '@/shell/PageStack.vue'
import { storage } from '@/shell/storage'
import { useUserStore } from '@/stores/user'
import { refuse, sentMethods, serve, success, toast } from '@/utils/http/testing'
import { hasPoints, hasPrompt } from './checks'
import { defineStudio } from './studio'
import { useStudio } from './useStudio'

const choices = (...values: string[]) => values.map((value) => ({ value, label: value }))
/**
 * Only "pro" offers 4k, which makes the size depend on the model in the tests of adjusting and
 * restoring.
 */
const sizesOf = (model: string) => (model === 'pro' ? ['720p', '1080p', '4k'] : ['720p', '1080p'])

const studio = defineStudio({
  title: '示例',
  form: { prompt: '', images: [] as string[], model: 'fast', size: '720p', count: 1 },
  prompt: { title: '描述', placeholder: '' },
  media: [{ field: 'images', title: '参考图片', max: 3 }],
  options: [
    { field: 'model', title: '模型', choices: choices('fast', 'pro') },
    { field: 'size', title: '分辨率', choices: ({ model }) => choices(...sizesOf(model)) },
  ],
  adjust(form) {
    if (!sizesOf(form.model).includes(form.size)) form.size = '720p'
  },
  price: 10,
  remembers: { key: 'demo_user_prefs', fields: ['model', 'size', 'prompt'] },
  checks: [hasPrompt(), hasPoints],
  submit: {
    method: 'Video.Submit',
    loading: '',
    copies: 'together',
    silent: true,
    offersPoints: true,
    body: ({ form }) => ({ ...form }),
  },
  works: { nav: 'works' },
  result: { module_code: 'demo', module_title: '示例', module_icon: '🎬', cost: true },
})

/**
 * Stand where the page's popups would be; the tests only count how often each is opened.
 */
const popups = { offerPoints: vi.fn(), tellSuccess: vi.fn() }
let state: ReturnType<typeof useStudio<typeof studio.form>>
/**
 * Wraps a setup function as a page that is loaded on demand. The composable thus runs inside a
 * component, which its lifecycle hooks need.
 */
const code = (setup: () => void) => () =>
  Promise.resolve({ default: defineComponent({ setup: () => (setup(), () => h('p')) }) })
const view = createApp(PageStack)

beforeAll(() => {
  // Every animation counts as finished at once, so page changes do not wait for a browser to play
  // them.
  Element.prototype.animate = () => ({ finished: Promise.resolve() }) as unknown as Animation
  // `state` belongs to the demo page mounted last: opening a second one replaces it.
  pageStack.start({
    'pages/index/index': { tab: 0, page: code(() => undefined) },
    'pages/assistant/index': { page: code(() => undefined) },
    'pages/demo/studio': { page: code(() => (state = useStudio(studio, popups))) },
    'pages/user/login': { page: code(() => undefined) },
  })
  view.mount(document.body.appendChild(document.createElement('div')))
})
afterAll(() => view.unmount())

/**
 * A page counts as open once the stack shows it; the tick after that lets pending watchers finish
 * before a test looks at the form.
 */
async function open(route: string) {
  await pageStack.open(route)
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  await nextTick()
}
async function submit(prompt = '海边的猫') {
  state.form.prompt = prompt
  await state.submit()
}

// The balance is a text and the task id a number on purpose: both must be converted on the way.
beforeEach(() => {
  useUserStore().setToken('me')
  serve((method) => success(method === 'Video.GetBalance' ? { balance: '30' } : { task_id: 7 }))
})

describe('what another page leaves for a studio', () => {
  const template = { prompt: '模板', image_url: 'https://a.b/1.png' }
  it.each([
    {
      what: 'a template',
      write: () => handOffs.write('$promptTemplate', template, '/pages/demo/studio'),
      prompt: '模板',
    },
    {
      what: 'a work to make again, which counts more than a template',
      // Both are left at once. The template fills the form first and the work writes over it, so
      // "旧作" stays and there is still one image.
      write: () => {
        handOffs.write('$promptTemplate', template, '/pages/demo/studio')
        handOffs.write('$remakeData', { prompt: '旧作', image: 'https://a.b/2.png' }, '/pages/demo/studio')
      },
      prompt: '旧作',
    },
  ])('fills the form: $what', async ({ write, prompt }) => {
    write()
    await open('/pages/demo/studio')
    expect(state.form.prompt).toBe(prompt)
    expect(state.form.images).toHaveLength(1)
  })
})

describe('a studio that the assistant has opened', () => {
  beforeEach(async () => {
    // The assistant must lie below the studio in the stack, because the answer is given by going
    // back to it.
    await open('/pages/assistant/index')
    const context = { from: 'assistant', module_code: 'poster', module_title: '' }
    handOffs.write('$createContext', context, '/pages/demo/studio')
    await open('/pages/demo/studio')
  })

  // The refused submit must leave the assistant's context in place, or the second one would have
  // nobody to answer.
  it('answers there after the first submit that succeeds', async () => {
    serve((method) => (method === 'Video.Submit' ? refuse(500, '排队已满') : success({ balance: 30 })))
    await submit()
    expect(pageStack.top?.route).toBe('pages/demo/studio')
    expect(toast).toHaveBeenCalledWith(expect.objectContaining({ title: '排队已满' }))

    serve((method) => success(method === 'Video.GetBalance' ? { balance: 30 } : { task_id: 7 }))
    await submit()
    expect(pageStack.top?.route).toBe('pages/assistant/index')
    // The code comes from the context, while its empty title gives way to the studio's own. The
    // cost is the price of one copy, 10, because the result settings ask for it.
    expect(handOffs.take('$createResult')).toMatchObject({
      module_code: 'poster',
      module_title: '示例',
      task_id: '7',
      cost: 10,
    })
    expect(popups.tellSuccess).not.toHaveBeenCalled()
  })

  // The route is the same but the page is another one, so the context left for the first does not
  // count here and the usual success popup opens.
  it('does not send the user of another studio there', async () => {
    await open('/pages/demo/studio?second=1')
    await submit()
    expect(pageStack.top?.fullPath).toBe('/pages/demo/studio?second=1')
    expect(popups.tellSuccess).toHaveBeenCalledOnce()
  })
})

// One copy costs 10, so 9.99 and 10 lie on either side of the limit.
it.each([
  { when: 'the balance is short', balance: success({ balance: 9.99 }), sent: false },
  { when: 'it is just enough', balance: success({ balance: 10 }), sent: true },
  { when: 'it cannot be read, so the service decides', balance: refuse(500, '服务器错误'), sent: true },
])('a job is sent: $sent, when $when', async ({ balance, sent }) => {
  serve((method) => (method === 'Video.GetBalance' ? balance : success({ task_id: 7 })))
  await open('/pages/demo/studio')
  await submit()
  expect(sentMethods().includes('Video.Submit')).toBe(sent)
  expect(popups.offerPoints).toHaveBeenCalledTimes(sent ? 0 : 1)
  // Plain subtraction of 9.99 from 10 does not give exactly 0.01; the exact comparison needs the
  // rounding in offerPoints.
  if (!sent) expect(state.deficit.value).toBe(0.01)
})

// By the known numbers 30 points cover the price of 10, so the difference is negative and the full
// price is shown as missing.
it('a service that wants more points than it has told sells them, too', async () => {
  serve((method) => (method === 'Video.Submit' ? refuse(402, '积分不足') : success({ balance: 30 })))
  await open('/pages/demo/studio')
  await submit()
  // `submit` does not wait for the telling, which first reads the balance again, so the popup may
  // open after it has resolved.
  await vi.waitFor(() => expect(popups.offerPoints).toHaveBeenCalledOnce())
  expect(state.deficit.value).toBe(10)
})

// The balance answer is held back until the page is gone. The submit then goes on after its wait
// and must stop at the check for leaving.
it('a user who leaves before anything is sent pays nothing', async () => {
  let answer = () => {}
  const balance = new Promise<void>((resolve) => (answer = resolve)).then(() => success({ balance: 30 }))
  serve((method) => (method === 'Video.GetBalance' ? balance : success({ task_id: 7 })))
  await open('/pages/demo/studio')
  const submitted = submit()
  await pageStack.back()
  await nextTick()
  answer()
  await submitted
  expect(sentMethods()).not.toContain('Video.Submit')
})

// Two of three copies are taken, hence 2/3. The balance of 99 covers the total of 30, so the
// points check does not get in the way.
it('tells how many copies were taken when some were refused', async () => {
  const answers = [success({ task_id: 7 }), refuse(500, '排队已满'), success({ task_id: 8 })]
  serve((method) => (method === 'Video.Submit' ? answers.shift()! : success({ balance: 99 })))
  await open('/pages/demo/studio')
  state.form.count = 3
  await submit()
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: '部分任务提交失败 (2/3)' }))
  expect(popups.tellSuccess).not.toHaveBeenCalled()
})

// The record names no model, so "fast" stays, and it does not offer 4k. The prompt has no option
// row and is taken because it is not empty.
it('takes only those remembered options that it still offers', async () => {
  storage.set('demo_user_prefs', JSON.stringify({ size: '4k', prompt: '上次的描述', other: 1 }))
  await open('/pages/demo/studio')
  expect(state.form).toMatchObject({ size: '720p', prompt: '上次的描述' })
  expect(state.note.value?.short).toBe('按你的偏好')

  state.form.size = '1080p'
  await nextTick()
  // `other` is no field of this studio; it must outlive the save.
  expect(JSON.parse(storage.get('demo_user_prefs') as string)).toMatchObject({ size: '1080p', other: 1 })
  expect(state.note.value?.short).toBe('已记住偏好')
})

// The model stands before the size in the remembered fields. It is restored first, and 4k is then
// among the choices.
it('takes a remembered option that only the remembered model offers, and drops it with that model', async () => {
  storage.set('demo_user_prefs', JSON.stringify({ size: '4k', model: 'pro' }))
  await open('/pages/demo/studio')
  expect(state.form.size).toBe('4k')
  state.form.model = 'fast'
  await nextTick()
  expect(state.form.size).toBe('720p')
})
