/*
 * Drives kept forms through a real page stack, with an empty index page below and studio pages
 * above it. `open` adds each studio's form and `kept` to `pages`, and `close` goes back and pops
 * them, so the last entry belongs to the page in view. A test writes by assigning to the reactive
 * form, leaves the page and compares what the next studio finds. `look` leaves its studio open, so
 * a second `look` cannot get the form that the first one has taken.
 */
import { type App, createApp, defineComponent, reactive } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { completeLogin } from '@/account/login/login'
import { talkingPhoto } from '@/pages/dh/talkingPhoto'
import { banana } from '@/pages/image/models/banana'
import { kinds } from '@/pages/video/series/kinds'
import { stageSeries } from '@/pages/video/series/stageSeries'
import { redraw } from '@/pages/video/tools/redraw'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { onPageLoad, usePage } from '@/shell/pages/hooks'
import PageStack from '@/shell/screen/PageStack.vue'
import { localStore } from '@/utils/localStore'
import '@/service/http/testing'
import type { Fields } from '@/utils/values'
import { useKeptForm } from './useKeptForm'

type Form = Fields
type Kept = ReturnType<typeof useKeptForm<Form>>
/** What the page in view has, from the one that was opened first. */
let pages: { form: Form; kept: Kept }[]
let blank: Form = banana.form
/** Another page leaves it for the next one. */
let brought: Form | undefined
let app: App

const Studio = defineComponent({
  setup() {
    // The deep copy keeps a test's writing out of the model's own form, against which the results
    // are compared.
    const form = reactive(JSON.parse(JSON.stringify(blank)))
    const kept = useKeptForm<Form>(form, usePage().route)
    onPageLoad(() => {
      // The order matters: a restored page must not be filled again, and what was brought has to
      // count as given before `takeUp` runs, or it would pass for the user's own words.
      if (kept.restore()) return
      if (brought) kept.asGiven(() => Object.assign(form, brought))
      kept.takeUp(brought !== undefined)
      brought = undefined
    })
    pages.push({ form, kept })
    return () => null
  },
})

/** Opens a studio above the open pages. */
async function open(work?: Form) {
  brought = work
  // Counted before the page opens, since `setup` adds the entry that the first wait looks for.
  const count = pages.length
  await pageStack.open('/studio')
  await vi.waitFor(() => expect(pages.length).toBeGreaterThan(count))
  await vi.waitFor(() => expect(pageStack.top?.shown).toBe(true))
  return pages.at(-1)!
}
async function close() {
  await pageStack.back()
  pages.pop()
}
/** What a visitor finds there now. */
async function look() {
  const { form } = await open()
  return form.prompt
}

function start() {
  pages = []
  pageStack.start({
    'pages/index/index': { page: async () => ({ default: defineComponent({ render: () => null }) }) },
    studio: { page: async () => ({ default: Studio }) },
  })
  void pageStack.relaunch('/pages/index/index')
  app = createApp(PageStack)
  app.mount(document.createElement('div'))
}

beforeEach(() => {
  sessionStorage.clear()
  completeLogin({ token: 'anna', user: { id: 1 } })
  blank = banana.form
  start()
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

const address = 'https://media.test/a.mp4'
// A form waits only if a written field differs from what was given and is not blank. `count: 4`
// replaces an option, which is no written field. `isUnread` changes nothing either, because a clip
// with a `url` is compared by that address alone.
it.each([
  { what: 'words', studio: banana, write: { prompt: '海边的猫' }, waits: true },
  {
    what: 'words that a template has brought',
    studio: banana,
    work: { prompt: '猫' },
    write: {},
    waits: false,
  },
  {
    what: 'changed words of a template',
    studio: banana,
    work: { prompt: '猫' },
    write: { prompt: '狗' },
    waits: true,
  },
  { what: 'emptied words', studio: banana, work: { prompt: '猫' }, write: { prompt: '' }, waits: false },
  { what: 'an option', studio: banana, write: { count: 4 }, waits: false },
  { what: 'a choice of the page', studio: talkingPhoto, write: { voice: { id: 1 } }, waits: false },
  {
    what: 'a clip whose length the page has looked for',
    studio: redraw,
    work: { clip: [{ url: address }] },
    write: { clip: [{ url: address, isUnread: true }] },
    waits: false,
  },
  { what: 'a clip', studio: redraw, write: { clip: [{ url: address }] }, waits: true },
  {
    what: 'rewritten stages',
    studio: stageSeries(kinds.slim),
    write: { stages: [{ name: '第一天', desc: '海边', scenes: [] }] },
    waits: true,
  },
])('$what: waits for the next visit: $waits', async ({ studio, work, write, waits }) => {
  blank = studio.form
  Object.assign((await open(work)).form, write)
  await close()
  // The whole form comes back, including the fields that the work brought and the user left alone.
  expect((await open()).form).toEqual(waits ? { ...blank, ...work, ...write } : blank)
})

describe('two forms of one place', () => {
  const write = async (prompt: string, work?: Form) => Object.assign((await open(work)).form, { prompt })

  // Page one is in view last, so the note ends as 二, 一 and is read from its end. The third visit
  // finds nothing, as both forms now belong to open pages.
  it('wait both, and the one that was left last comes first', async () => {
    await write('一')
    await write('二')
    await close()
    await close()
    expect(await look()).toBe('一')
    expect(await look()).toBe('二')
    expect(await look()).toBe('')
  })

  it('do not mix: a work that is changed, covered and ordered costs no older draft', async () => {
    await write('草稿')
    await close()
    await write('改过的作品', { prompt: '作品' })
    // Covering the changed work puts it into the note beside the draft, which is why the note has
    // room for two. The order then removes only the entry with this page's id.
    await open({ prompt: '别的' })
    await close()
    const { form, kept } = pages.at(-1)!
    kept.noteOrdered({ ...form })
    await close()
    expect(await look()).toBe('草稿')
  })

  it('one on its way is offered to nobody, and keeps its place when it is refused', async () => {
    await write('在路上')
    let refuse = () => {}
    // The promise resolves but the form keeps its words, and that is what counts: `send` tidies up
    // in `finally` by what the form still holds. The entry stays where it was, before the newer
    // 新的.
    const answer = new Promise<void>((resolve) => (refuse = resolve))
    const sent = pages.at(-1)!.kept.send(() => answer)
    await close()
    expect(await look()).toBe('')
    pages.at(-1)!.form.prompt = '新的'
    await close()
    refuse()
    await sent
    expect(await look()).toBe('新的')
    expect(await look()).toBe('在路上')
  })

  it.each([
    { is: 'taken', finds: '' },
    { is: 'refused', finds: '在路上' },
  ])('one that is $is while its page is closed leaves "$finds"', async ({ is, finds }) => {
    await write('在路上')
    // Both are taken out now, because `close` pops the entry while the sending still needs the
    // form.
    const { form, kept } = pages.at(-1)!
    const sent = kept.send(async () => {
      await close()
      expect(await look()).toBe('')
      // Left open, this empty page would take the refused form itself once the sending ends, and
      // the last `look` would find nothing.
      await close()
      if (is === 'refused') throw new Error('refused')
      form.prompt = ''
    })
    await sent.catch(() => undefined)
    expect(await look()).toBe(finds)
  })
})

describe('when the phone ends the app', () => {
  /** Nothing but what lies on the phone is left. */
  function endApp() {
    // This has to come before the unmount: hiding a page adds its form to the note, whereas `end`
    // only updates an entry that is already there.
    pageStack.setForeground(false)
    app.unmount()
    sessionStorage.clear()
    localStore.clearMemoryCache()
    pageStack.setForeground(true)
  }

  // The note lasts 2,592,000 seconds, which is 30 days, so the two cases lie on either side of its
  // end.
  it.each([
    { days: 26, finds: '长篇' },
    { days: 32, finds: '' },
  ])('after $days days its user finds "$finds"', async ({ days, finds }) => {
    Object.assign((await open()).form, { prompt: '长篇' })
    endApp()
    // The clock moves only after the note was written. Timeouts stay real, so that opening pages
    // works as usual.
    vi.useFakeTimers({ now: Date.now() + days * 86_400_000, toFake: ['Date'] })
    start()
    expect(await look()).toBe(finds)
  })
})

describe('after a sign-out', () => {
  beforeEach(async () => {
    Object.assign((await open()).form, { prompt: '我的电话 13800000000' })
    await close()
    useUserStore().clearUserInfo()
  })

  it('nothing is shown, and the account has it back', async () => {
    expect(JSON.stringify({ ...sessionStorage })).not.toContain('13800000000')
    expect(await look()).toBe('')
    // The visitor's form is joined behind the account's own, so it is the first to be offered
    // after the sign-in.
    Object.assign(pages.at(-1)!.form, { prompt: '访客的' })
    await close()
    completeLogin({ token: 'anna', user: { id: 1 } })
    expect(await look()).toBe('访客的')
    expect(await look()).toBe('我的电话 13800000000')
  })

  it('a page on which nothing was written yet has the form of whoever signs in there', async () => {
    expect(await look()).toBe('')
    completeLogin({ token: 'anna', user: { id: 1 } })
    // No wait is needed, since the watcher of the account runs synchronously and fills the open
    // page during the sign-in.
    expect(pages.at(-1)!.form.prompt).toBe('我的电话 13800000000')
    expect(await look()).toBe('')
  })

  // Searches the raw storage, because a form that is merely not offered would still lie there.
  it('nothing is left on the phone once another account signs in', () => {
    completeLogin({ token: 'ben', user: { id: 2 } })
    expect(JSON.stringify({ ...localStorage })).not.toContain('13800000000')
  })
})
