import { readdirSync, readFileSync } from 'node:fs'
import { createPinia, getActivePinia, setActivePinia } from 'pinia'
import { type App, createApp, h, nextTick } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { priceList, roundPoints } from '@/points/points'
import { refuse, serve, success } from '@/service/http/testing'
import { createTask } from '@/service/tasks'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { useUserStore } from '@/service/user'
import { loadCode, pageStack, runHooks } from '@/shell/pages'
import { handOffs } from '@/shell/pages/handoffs'
import { providePage } from '@/shell/pages/hooks'
import { fillFrom, type Job, type Studio } from '@/studio/studio'
import { storage, visitStorage } from '@/shell/storage'
import type { StudioState } from '@/studio/useStudio'
import { isBlank, writtenFields } from '@/ui/form/useKeptForm'
import { modelName } from '@/works/labels'
import { projects } from '@/works/projects'
import type { WorkItem } from '@/works/records'
import { remakeOf } from '@/works/remake'
import { resolveWorkPage } from '@/works/workPages'
import { runMethod } from '../../stand-in/methods'
import { Refusal } from '../../stand-in/service'
import { clientNamed, createAccount, setSpeed, timeOf } from '../../stand-in/state'
import { tenant } from '../../stand-in/tenant'
import { routes } from '../routes'
import { getPointsLogTitle, readPointsLogEntry } from './bill/pointsLog'
import { loadWorks } from './works/list/sources'
import { viewOf } from './works/list/tabs'

// Opens every page, orders what its studio offers at the local service, and looks for it in the works.

type Form = Record<string, unknown>
interface Opened {
  studio: Studio<Form>
  state: StudioState & { form: Form }
}
let opened: Opened | undefined
vi.mock('@/studio/useStudio', async (load) => {
  const real = await load<{ useStudio: (studio: Opened['studio'], own: object) => Opened['state'] }>()
  const useStudio: typeof real.useStudio = (studio, own) => {
    const state = real.useStudio(studio, own)
    opened = { studio, state }
    return state
  }
  return { useStudio }
})

const place = document.body.appendChild(document.createElement('div'))
let app: App | undefined
let visits = 0
function leave() {
  runHooks(pageStack.top!, 'hide')
  app?.unmount()
}
/** Opens a page in place of the last one; undefined when it is no studio. */
async function open(route: string): Promise<Opened | undefined> {
  const Page = await loadCode(routes[route]!)
  leave()
  opened = undefined
  const page = { ...pageStack.top!, id: `visit ${++visits}`, route }
  app = createApp({ setup: () => (providePage(page), () => h(Page)) }).use(getActivePinia()!)
  app.mount(place)
  return opened
}

const client = clientNamed('studios')
setSpeed(client, 1e6)
const account = createAccount(client, { points: 1e9, productions: 1e9 })
// On this fast clock the service would at once complete, and charge, a series that nobody goes on with.
account.groupTasks.push = () => 0
function ask(method: string, parameters: unknown) {
  const body = JSON.parse(JSON.stringify(parameters))
  return runMethod(method, { client, account, body, now: timeOf(client), site: 'http://127.0.0.1' })
}
let unanswered = 0
function signIn() {
  setActivePinia(createPinia())
  useUserStore().setToken('me')
  useWebConfigStore().setWebConfig(tenant)
  serve(async (method, body) => {
    unanswered++
    const answer = await ask(method, body).finally(() => unanswered--)
    return answer instanceof Refusal ? refuse(answer.code, answer.text) : success(answer)
  })
}
/** Nothing waits for the next visit. */
function forget() {
  visitStorage.keys().forEach(visitStorage.remove)
  for (const key of storage.keys()) if (key.includes('FORMS_')) storage.remove(key)
}
beforeEach(() => {
  forget()
  signIn()
})

signIn()
const studioPages: string[] = []
/** Where the studios remember their options. */
const memories: { route: string; key: string }[] = []
for (const [route, { isUnbuilt }] of Object.entries(routes)) {
  const page = isUnbuilt ? undefined : await open(route)
  if (!page) continue
  studioPages.push(route)
  if (page.studio.remembers) memories.push({ route, key: page.studio.remembers.key })
}

const picture = 'https://media.test/a.jpg'
const clip = 'https://media.test/a.mp4'
/** A picture's address for some fields; a clip, a face or a voice for others. */
const file = Object.assign(picture, { id: 1, url: clip, seconds: 6, image_url: picture, video_url: clip })
function fill(value: unknown) {
  if (Array.isArray(value) && !value.length) return Array.from({ length: 10 }, () => file)
  return value === null ? file : value === '' ? `${clip} 夕阳下的帆船驶过金色海面` : value
}
const ofModel = { video_model: '11', duration: 10, aspectRatio: '9:16', generate_count: 1, usage: 1 }
/** What no option on a page decides. */
const given: Record<string, Form> = {
  'pages/ai-photo/index': { sheet: 'train' },
  'pages/video/motion-control': { person: [picture] },
  'pages/upstream/create': {
    model: { model_code: 'photo-motion', points: 2.5, billing_unit: 'per_second' },
    fields: [{ key: 'image', type: 'image' }, { key: 'duration' }],
    values: { image: [picture], duration: '8' },
  },
  'pages/music/index': { tags: ['民谣', '钢琴'] },
  'pages/creator/index': { video_model: 'pix', usage: 1 },
  'pages/video/create': ofModel,
  'pages/video/shortStory': ofModel,
  'pages/image/index': { usage: 1 },
  'pages/video/comic': {
    prompt: '夕阳下的帆船驶过金色海面。'.repeat(5),
    voice: { voice_id: 'voice_zhenren_1' },
    material: '1',
  },
  'pages/video/kelingMix': {
    images: [picture],
    model: [{ id: 101 }],
    scene: [{ id: 201 }],
    action: [{ id: 0, name: '', video: '', prompt: '模特转身微笑' }],
  },
}

/** What a tap orders, with the service's quote for it, or where the page has only prices of its own. */
async function orderOf({ studio, state }: Opened, form: Form, isGuess = false) {
  if (isGuess) return studio.job(form, priceList({}, false))
  const question = studio.quote?.(form)
  const quote = question && ((await ask(question.method, question.body)) as Form)
  return studio.job(form, state.prices, quote)
}

/** The same as the options stand, once all else is filled in. */
function jobOf(page: Opened, more: Form = {}, isGuess?: boolean) {
  const fields = Object.entries({ ...page.state.form, ...more })
  return orderOf(page, Object.fromEntries(fields.map(([name, value]) => [name, fill(value)])), isGuess)
}

/** The points that the service takes, whatever price the request names. */
async function pay({ request }: Job<Form>) {
  const { body, ...sent } =
    typeof request === 'function' ? await request(new AbortController().signal) : request
  const before = account.points
  await createTask({ ...sent, body: { ...body, points_cost: 1 } })
  return roundPoints(before - account.points)
}

/** No table names the demonstration, and one page makes the works of several again. */
const madeAgainElsewhere = /^pages\/(demo|creator|image\/index)| liveportrait$/

/**
 * A face is learned once, and a portrait begins with a template. A copied film goes on at its workbench, and models that
 * the service offers at run time tell their fields later.
 */
const begunAnew = /^pages\/(ai-photo|video\/hotcopy|upstream)/

/** Their own prices are one for all options, or those that most tenants have. */
const guessesRoughly =
  /^pages\/(image\/(index|seedream)|video\/(happyhorse|sora|reference-video|hailuo|motion-control|create|shortStory)|dh\/animate-anyone)$/

/** The cards of these tell only the kind of media: they know no name for the newest models, or the work has no model. */
const hasNamelessModels =
  /^(ai_photo|seedream_image|grok|aivideo|kling|kling_official_image|happyhorse|wanxiang|sora2|video_edit|video_redraw|short_story)$/

/** The works do not show what it makes. */
const hasOwnHistory = /^pages\/geo\//

/** Size, length, number and the way to pay begin anew. A voice speaks the words again, which names no avatar. */
const anew =
  /^(size|resolution|quality|kling_mode|.*ratio|seconds|.*duration|ref_video_seconds|.*count|count|batch_index|group_id|points_cost|model_code|usage|avatar_id)$/

/** Whatever else is sent makes two orders alike. */
async function likenessOf({ request }: Job<Form>): Promise<Form> {
  // The scenes of a series are drawn by lot.
  const lot = vi.spyOn(Math, 'random').mockReturnValue(0.5)
  const { body } = typeof request === 'function' ? await request(new AbortController().signal) : request
  lot.mockRestore()
  const sent = Object.entries(JSON.parse(JSON.stringify(body)) as Form).filter(([name]) => !anew.test(name))
  const { audio_url, ...likeness } = Object.fromEntries(sent.map(([name, value]) => [name, read(value)]))
  return { ...likeness, ...(!('script_text' in body || 'text' in body) && { audio_url }) }
}
/** Some name size and length within the model. */
const read = (value: unknown) => {
  if (typeof value !== 'string') return value
  return /^[[{]/.test(value) ? JSON.parse(value) : value.replace(/^(sora-2|kling-avatar)-.*/, '$1')
}

/** “制作同款” must bring back what the order was made of: its words, media and mode. */
async function makeAgain(page: Opened, order: Job<Form>, work: WorkItem) {
  const { route, left } = remakeOf(work)
  const form = JSON.parse(JSON.stringify(page.studio.form))
  const query = Object.fromEntries(new URLSearchParams(route.split('?')[1]))
  page.studio.takes?.query?.(form, query)
  page.studio.takes?.choice?.(form, query)
  fillFrom(left, form, page.studio)
  const [again, first] = [await likenessOf(await orderOf(page, form)), await likenessOf(order)]
  // A picture from words needs no other.
  if (first.mode === 'text2image') first.images = []
  const message =
    '“制作同款” must bring back the whole order: `choices` in src/works/remake.ts must name each option, and `takes` of the studio must read it'
  expect(again, message).toEqual(first)
}

async function findWork(route: string, order: Job<Form>) {
  const { works: end, result } = order
  if (result || hasOwnHistory.test(route)) return
  expect(end, 'The job names neither a `result` nor the `works` that show it').toBeDefined()
  const { project_code: project, type } = account.jobs[0]?.record ?? {}
  const row = `the row "${project}" in src/works/projects.ts`
  const isElsewhere = madeAgainElsewhere.test(`${route} ${project}`)
  // Works without a project are told apart by their type.
  if (project && !isElsewhere) expect(Object.keys(projects), `Write ${row}`).toContain(project)
  const { works } = await loadWorks(viewOf(end!.tab || end!.nav))
  const place = `The order leads to ${JSON.stringify(end)}, but its work, of type "${type}", is not there: see \`tab\` of ${row}, or send another \`type\``
  expect(works, place).toHaveLength(1)
  if (isElsewhere) return
  const bill = getPointsLogTitle(readPointsLogEntry({ ...account.ledger[0] }))
  expect(bill, `The bills don't tell what was paid for: write \`bill\` into ${row}`).not.toBe('积分消费')
  if (project && !hasNamelessModels.test(project as string))
    expect(modelName(works[0]!), `The cards don't tell what made it: write \`card\` into ${row}`).not.toBe('')
  const message = `“制作同款” leads to another page: see \`page\` of ${row}`
  expect(resolveWorkPage(works[0]), message).toBe(`/${route}`)
  if (!begunAnew.test(route)) await makeAgain(opened!, order, works[0]!)
}

/** Taps one option after the other, as far as the page still offers them. */
async function* choices() {
  yield 'nothing'
  for (let index = 0; ; index++) {
    const option = place.querySelectorAll<HTMLElement>('[type=radio]')[index]
    if (!option) return
    option.click()
    await nextTick()
    yield option.closest('label')?.textContent
  }
}

it.each(studioPages)(
  '%s takes the price that it names, and its works can be found and made again',
  async (route) => {
    const page = (await open(route))!
    await vi.waitFor(() => expect(page.state.prices.isKnown).toBe(true))
    const refusals = new Set<unknown>()
    let orders = 0
    for await (const choice of choices()) {
      const job = await jobOf(page, given[route])
      const refusal = job.checks.find((check) => typeof check === 'string')
      refusals.add(refusal)
      if (refusal) continue
      orders++
      account.jobs = []
      const message = `With "${choice}" chosen, the local service (stand-in/points/prices.ts) takes another price than the page names`
      expect(await pay(job), message).toBe(roundPoints(job.price!))
      const { price: guess = job.price } = await jobOf(page, given[route], true)
      const guessed = `With "${choice}" chosen, the page names another price while the service has not told any`
      if (!guessesRoughly.test(route)) expect(guess, guessed).toBe(job.price)
      await findWork(route, job)
    }
    expect(orders, `Nothing could be ordered: ${[...refusals].join()}. \`given\` may help`).toBeGreaterThan(0)
  },
)

it.each(memories)(
  '$route orders one copy where a number that it does not offer was remembered',
  async (page) => {
    storage.set(page.key, JSON.stringify({ count: 7 }))
    const { copies = 1 } = await jobOf((await open(page.route))!, given[page.route])
    storage.remove(page.key)
    expect(copies).toBe(1)
  },
)

/** What may lead to a page: the local service's tools, and other pages. */
const ways = readdirSync('src/pages', { recursive: true, encoding: 'utf8' })
  .filter((file) => /(?<!test)\.(ts|vue)$/.test(file))
  .map((file) => `src/pages/${file}`)
  .concat('stand-in/home/home.ts', 'stand-in/tools/tools.ts')
  .map((file) => readFileSync(file, 'utf8'))
  .join()

it('users find the way to every studio', () => {
  const isNamed = (route: string) => new RegExp(`/${route}['\`?]`).test(ways)
  const lost = studioPages.filter((route) => !route.startsWith('pages/demo/') && !isNamed(route))
  expect(lost, 'Name it in stand-in/home/home.ts or stand-in/tools/tools.ts, or on a page').toEqual([])
})

/** Its form is always that of the text that it shows. */
const writtenPages = studioPages.filter((route) => route !== 'pages/copywriting/result')

describe('a draft outlives a visit that brings a work, which is ordered without anything of the draft', () => {
  const work = {
    prompt: '海边的猫',
    image_urls: [picture],
    face_image: picture,
    // The page looks for its length by itself.
    clips: [{ url: clip }],
    model_id: 101,
    scene_id: 201,
  }
  /** The form, once the page changes nothing more by itself. */
  async function formOf({ state }: Opened): Promise<Form> {
    const now = JSON.stringify(state.form)
    await new Promise((resolve) => setTimeout(resolve, 20))
    const isStill = !unanswered && JSON.stringify(state.form) === now
    return isStill ? JSON.parse(now) : formOf({ state } as Opened)
  }
  /** Opens the page, with a work to make again or without. */
  async function visit(route: string, left?: typeof work) {
    // The page writes the clips' lengths into what it gets.
    if (left) handOffs.write('$remakeData', structuredClone(left), route)
    const page = (await open(route))!
    await vi.waitFor(() => expect(page.state.prices.isKnown).toBe(true))
    // A scene of a work is only a number until the list of scenes has come.
    if (left && 'scene' in page.state.form)
      await vi.waitFor(() =>
        expect(page.state.form.scene).toMatchObject([{ name: expect.stringMatching(/./) }]),
      )
    return formOf(page)
  }
  function withWords(value: unknown, words: string): unknown {
    if (typeof value === 'string') return ['', work.prompt].includes(value) ? words : value
    // Stages are there from the beginning.
    if (Array.isArray(value) && value[0]?.desc) return value.map((stage) => ({ ...stage, desc: words }))
    if (Array.isArray(value)) return [{ url: words, prompt: words, seconds: 6 }]
    const parts = Object.entries(value as Form)
    return Object.fromEntries(
      parts.map(([name, part]) => [name, isBlank(part) ? withWords(part, words) : part]),
    )
  }
  /** Taps all options, one after the other, and writes wherever a user can. */
  async function write(words: string) {
    const { studio, state } = opened!
    // Its options are models, and each asks for other words.
    if (!('fields' in studio.form)) for await (const _ of choices());
    const now = await formOf(opened!)
    for (const field of writtenFields(studio.form)) state.form[field] = withWords(now[field], words)
    return formOf(opened!)
  }

  it.each(writtenPages)('%s', async (route) => {
    await visit(route)
    const draft = await write('自己的草稿')
    const handed = await visit(route, work)
    expect(await visit(route)).toEqual(draft)

    leave()
    forget()
    expect(handed).toEqual(await visit(route, work))

    const changed = await write('改过的作品')
    expect(await visit(route)).toEqual(changed)
  })
})
