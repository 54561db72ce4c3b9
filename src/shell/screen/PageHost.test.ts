/*
 * Mounts the real page stack with one small page at a time, and checks what the user sees when
 * that page throws and how a page that stands still follows the visual viewport. While `row` is
 * null, whatever reads its name throws; a new value lets it render again. `row` is filled before
 * each test, so a page that is to be broken from the start needs it emptied before `open`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp, defineComponent, h, nextTick, ref, watch } from 'vue'
import { pageStack } from '../pages'
import PageStack from './PageStack.vue'

/** What the service has sent. */
const row = ref<{ name: string } | null>(null)
const List = () => h('p', row.value!.name)
const Form = () => h('main', [h('input'), h(List)])

/**
 * `whole` throws in its own render and `list` in a child with only a header beside it, so nothing
 * useful is left. `part` and `watcher` throw while an input stands on the page, which has to
 * survive.
 */
const pages = {
  whole: defineComponent(() => () => h('div', { class: 'ui-page' }, row.value!.name)),
  list: defineComponent(
    () => () => h('div', { class: 'ui-page' }, [h('header', '订单'), h('main', [h(List)])]),
  ),
  part: defineComponent(() => () => h('div', { class: 'ui-page' }, [h(Form)])),
  still: defineComponent(() => () => h('div', { class: 'ui-page' }, [h('input')])),
  watcher: defineComponent(() => {
    watch(row, () => row.value!.name)
    return () => h('div', { class: 'ui-page' }, [h('main', [h('input')])])
  }),
}

let app: App
const box = () => document.querySelector<HTMLElement>('.shell-page:not(.is-hidden)')!
const failure = () => box().querySelector('[role=alert]')

async function open(name: keyof typeof pages) {
  pageStack.start({ [name]: { component: pages[name], fixed: name === 'still' } })
  app = createApp(PageStack)
  // The errors are provoked on purpose; without a handler Vue would log or rethrow them.
  app.config.errorHandler = () => undefined
  app.mount(document.body.appendChild(document.createElement('div')))
  await nextTick()
  await nextTick()
}
beforeEach(() => void (row.value = { name: '海边的猫' }))
afterEach(() => app.unmount())

it.each(['whole', 'list'] as const)(
  'a page that is left empty (%s) says so, and how to go on',
  async (name) => {
    row.value = null
    await open(name)
    expect(failure()?.textContent).toMatch(/页面加载失败.*重试.*返回/)
    row.value = { name: '海边的猫' }
    failure()!.querySelector('button')!.click()
    await vi.waitFor(() => expect(failure()).toBeNull())
    expect(box().textContent).toContain('海边的猫')
  },
)

it.each(['whole', 'list'] as const)('a page that fails later (%s) comes back by itself', async (name) => {
  await open(name)
  row.value = null
  await vi.waitFor(() => expect(failure()).not.toBeNull())
  row.value = { name: '海边的猫' }
  await vi.waitFor(() => expect(failure()).toBeNull())
})

it.each(['part', 'watcher'] as const)('a mistake in a %s costs nobody what they typed', async (name) => {
  await open(name)
  const input = box().querySelector('input')!
  input.value = '海边的狗'
  row.value = null
  // That no failure appears cannot be waited for, so it gets 50 ms to show up.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(failure()).toBeNull()
  // The same element, not an equal one: a page built anew would have an empty input.
  expect(box().querySelector('input')).toBe(input)
})

it('a page that stands still fills what the keyboard of an iPhone leaves in view', async () => {
  const view = Object.assign(new EventTarget(), { height: 800, offsetTop: 0, scale: 1 })
  vi.stubGlobal('visualViewport', view)
  // `useVisibleArea` sees a keyboard only below 800 - 1, so 460 counts as covered and 800 does
  // not.
  vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(800)
  await open('still')
  const show = async (change: object) => {
    Object.assign(view, change).dispatchEvent(new Event('resize'))
    await nextTick()
    return [box().style.top, box().style.height]
  }
  expect(await show({ height: 460, offsetTop: 300 })).toEqual(['300px', '460px'])
  expect(await show({ height: 800, offsetTop: 0 })).toEqual(['', ''])
  // 400 is below 799 as well, but a scale of 2 means zoom, so no place is set.
  expect(await show({ height: 400, scale: 2 })).toEqual(['', ''])
})
