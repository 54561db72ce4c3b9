/*
 * Drives the real page stack through a mounted `PageStack` view and checks what the pages hear,
 * which ones stay open and what is on the screen. Small test pages write their hook calls into one
 * shared `log`, which is compared with the expected order. Stack, kept tabs and route table live
 * through the whole run, so a relaunch of home and an empty log come before each test. A step
 * counts as done once the top page is shown, and that needs the view to report the page as ready.
 */
import { type Component, createApp, defineComponent, h, nextTick } from 'vue'
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { pageStack, type RouteSettings } from '.'
import PageStack from '../screen/PageStack.vue'
import { handOffs } from './handoffs'
import { onPageHide, onPageLoad, onPageShow, onPageUnload } from './hooks'

let log: string[] = []

/** A page that writes down what it hears. */
const talkative = (name: string, extra?: () => void) =>
  defineComponent({
    setup() {
      onPageLoad((query) => log.push(`${name} load ${JSON.stringify(query)}`))
      onPageShow(() => log.push(`${name} show`))
      onPageHide(() => log.push(`${name} hide`))
      onPageUnload(() => log.push(`${name} unload`))
      // Comes after the logging hooks, so "hasty show" and "broken hide" are written before the
      // extra hook replaces the page or throws.
      extra?.()
      return () => h('p', name)
    },
  })
const code = (name: string, extra?: () => void) => () => Promise.resolve({ default: talkative(name, extra) })

let deliver = () => {}
const slowCode = () =>
  new Promise<{ default: Component }>((resolve) => {
    deliver = () => resolve({ default: talkative('slow') })
  })

const routes: Record<string, RouteSettings> = {
  home: { tab: 0, page: code('home') },
  works: { tab: 1, page: code('works') },
  studio: { page: code('studio') },
  detail: { page: code('detail') },
  slow: { page: slowCode },
  hasty: { page: code('hasty', () => onPageShow(() => pageStack.replace('/detail'))) },
  broken: {
    page: code('broken', () =>
      onPageHide(() => {
        throw new Error('mistake')
      }),
    ),
  },
}

/**
 * `shown` turns true only for a ready page on top. When "hasty" replaces itself inside its show
 * hook, the top is already "detail", so this waits for that one.
 */
const settled = () => vi.waitFor(() => expect(pageStack.top?.shown).toBe(true)).then(nextTick)
/**
 * Waits after each step, because a page that is closed before it is ready hears neither show nor
 * unload.
 */
const open = async (...steps: (() => Promise<void>)[]) => {
  for (const step of steps) {
    await step()
    await settled()
  }
}
const view = createApp(PageStack)

beforeAll(async () => {
  Element.prototype.animate = () => ({ finished: Promise.resolve() }) as unknown as Animation
  pageStack.start(routes)
  view.mount(document.body.appendChild(document.createElement('div')))
  await settled()
})
afterAll(() => view.unmount())
beforeEach(async () => {
  // Relaunch also empties the kept tabs; a "works" page left there would be reused without a new
  // load. The log is emptied afterwards, since closing the old pages writes to it.
  await open(() => pageStack.relaunch('/home'))
  log = []
})

describe('the hooks of pages', () => {
  // The first case also proves that a query is decoded once: `%2541` becomes `%41`, while a second
  // pass would make it `A`.
  it.each([
    {
      when: 'a page opens and closes',
      steps: [() => pageStack.open('/studio?x=%2541&y=%E7%8C%AB'), () => pageStack.back()],
      heard: [
        'home hide',
        'studio load {"x":"%41","y":"猫"}',
        'studio show',
        'studio hide',
        'studio unload',
        'home show',
      ],
    },
    {
      when: 'the user switches to a tab and back',
      steps: [() => pageStack.switchTab('/works'), () => pageStack.switchTab('/home')],
      heard: ['home hide', 'works load {}', 'works show', 'works hide', 'home show'],
    },
    {
      when: 'a tab switch closes the pages above',
      steps: [
        () => pageStack.open('/studio'),
        () => pageStack.open('/detail'),
        () => pageStack.switchTab('/home'),
      ],
      heard: [
        'home hide',
        'studio load {}',
        'studio show',
        'studio hide',
        'detail load {}',
        'detail show',
        'detail hide',
        'detail unload',
        'studio unload',
        'home show',
      ],
    },
    {
      when: 'a relaunch closes tab pages too',
      steps: [() => pageStack.relaunch('/detail')],
      heard: ['home hide', 'home unload', 'detail load {}', 'detail show'],
    },
    {
      when: 'the app leaves the foreground and returns',
      steps: [
        async () => {
          pageStack.setForeground(false)
          // The repeated call must stay silent: `hide` returns early when the page is no longer
          // shown.
          pageStack.setForeground(false)
          pageStack.setForeground(true)
        },
      ],
      heard: ['home hide', 'home show'],
    },
    {
      when: 'a page leaves as soon as it is shown',
      steps: [() => pageStack.open('/hasty')],
      heard: [
        'home hide',
        'hasty load {}',
        'hasty show',
        'hasty hide',
        'hasty unload',
        'detail load {}',
        'detail show',
      ],
    },
  ])('run in order, once each, when $when', async ({ steps, heard }) => {
    await open(...steps)
    expect(log).toEqual(heard)
  })

  it('go on after a mistake in one of them', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined)
    await open(
      () => pageStack.open('/broken'),
      () => pageStack.back(),
    )
    // Without the catch around each hook, the error would end `change` after "broken hide", and
    // neither the unload nor home's show would follow.
    expect(log.slice(-3)).toEqual(['broken hide', 'broken unload', 'home show'])
  })
})

describe('moving between pages', () => {
  // Each move is refused before `change` runs, so the stack is untouched. "constructor" finds
  // nothing because the routes are held in a Map; a lookup on a plain object would find the
  // inherited one.
  it.each([
    ['a tab page opened as a page', () => pageStack.open('/works')],
    ['a page opened as a tab', () => pageStack.switchTab('/studio')],
    ['an unknown page', () => pageStack.relaunch('/nowhere')],
    ['a name that every object has', () => pageStack.open('/constructor')],
  ])('refuses %s and stays', async (_, move) => {
    await expect(move()).rejects.toThrow(/:fail/)
    expect(pageStack.pages.map(({ route }) => route)).toEqual(['home'])
  })

  // With three pages open, 3 - 9 gives -6, which is raised to 1, so the slice keeps just home.
  it('keeps the first page, however far back it should go', async () => {
    await open(
      () => pageStack.open('/studio'),
      () => pageStack.open('/detail'),
      () => pageStack.back(9),
    )
    expect(pageStack.pages.map(({ route }) => route)).toEqual(['home'])
  })
})

describe('a page whose code is on its way', () => {
  const seen = () =>
    [...document.querySelectorAll('.shell-page:not(.is-hidden)')].map(({ textContent }) => textContent)
  const usable = () => document.querySelectorAll('.shell-page:not([inert])').length
  // `loadCode` keeps fetched code in the settings object, which the stack shares with this table.
  // Deleting it makes the next visit wait for `deliver` again.
  beforeEach(() => void delete routes.slow!.component)

  it('leaves the page before it in view, where a second tap does nothing', async () => {
    // Resolves a tick after the stack has changed, not when the code has come; `settled` would
    // time out here.
    await pageStack.open('/slow')
    expect(seen()).toEqual(['home'])
    expect(usable()).toBe(0)
    deliver()
    await settled()
    await vi.waitFor(() => expect(seen()).toEqual(['slow']))
    expect(usable()).toBe(1)
  })

  it('is never seen when the user goes back at once', async () => {
    // Not awaited, yet the stack already holds two pages when `back` runs, as `open` changes it
    // before its first pause. The slow page was never ready, so it logs nothing.
    void pageStack.open('/slow')
    await pageStack.back()
    deliver()
    await new Promise((resolve) => setTimeout(resolve, 450))
    expect(seen()).toEqual(['home'])
    expect(log).toEqual(['home hide', 'home show'])
  })

  it('is awaited in its own place when that takes longer', async () => {
    await pageStack.open('/slow')
    await vi.waitFor(() => expect(usable()).toBe(1))
    expect(document.querySelector('.shell-page:not([inert]) [role=status]')).toBeTruthy()
    deliver()
    await settled()
    expect(log.at(-1)).toBe('slow show')
  })
})

// The relaunch leaves studio as the only page and no kept tabs, so `back` makes a new home page
// instead of shortening the stack.
it('the way back from a page that a link has opened leads home', async () => {
  await open(
    () => pageStack.relaunch('/studio'),
    () => pageStack.back(),
  )
  expect(pageStack.pages.map(({ route }) => route)).toEqual(['home'])
})

describe('a hand-off', () => {
  // Written for an address with a query, yet expected on a page opened as plain `/studio`.
  const write = () => handOffs.write('$remakeData', { prompt: '海边的猫' }, '/studio?from=works')

  it('waits for its page, also while another one covers it, and is taken once', async () => {
    write()
    await open(
      () => pageStack.open('/studio'),
      () => pageStack.open('/detail'),
    )
    expect(handOffs.take('$remakeData')).toBeUndefined()
    await open(() => pageStack.back())
    expect(handOffs.take('$remakeData')).toEqual({ prompt: '海边的猫' })
    expect(handOffs.take('$remakeData')).toBeUndefined()
  })

  it.each([
    ['another page opens in its place', () => pageStack.open('/detail')],
    [
      'its page closes without reading it',
      () =>
        open(
          () => pageStack.open('/studio'),
          () => pageStack.back(),
        ),
    ],
  ])('is dropped when %s', async (_, move) => {
    write()
    await move()
    await open(() => pageStack.open('/studio'))
    expect(handOffs.take('$remakeData')).toBeUndefined()
  })
})
