/*
 * Holds the measurements that the bench runs, keyed by title, and the helpers that they share. A
 * measurement prepares the account, opens a route and returns named numbers. Some figures are read
 * afterwards from the browser's performance entries; others come from functions that run inside
 * the page, such as `lostFrames`, `slowestAnswer` and `watchChange`. Those are sent over as source
 * text, so they can use nothing from this module's scope, and they have to be started before the
 * touch or typing that they watch.
 */
import { randomUUID } from 'node:crypto'
import { rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Locator, Page } from '@playwright/test'
import type { TestAccount } from '../e2e/account'
import { drawPhoto } from '../e2e/photos'
import { chooseFiles } from '../e2e/steps'
import { replyTo } from '../stand-in/assistantReplies'

/** Measures something on a fresh phone. Each figure's name tells its unit. */
type Measurement = (page: Page, account: TestAccount) => Promise<Record<string, number>>

export const measurements: Record<string, Measurement> = {
  async 'first start'(page) {
    await open(page)
    return loadFigures(page)
  },

  async 'home, first visit'(page, account) {
    await account.signIn()
    await open(page)
    return { ...(await loadFigures(page)), 'memory, kB': await memory(page) }
  },

  async 'home, from its caches'(page, account) {
    await account.signIn()
    await open(page)
    // Leaves the document, so that the next `open` loads the app anew. The route stands behind the
    // `#`, and a change there alone loads no document.
    await page.goto('about:blank')
    await open(page)
    return loadFigures(page)
  },

  async 'designed home, from its cache'(page, account) {
    await account.signIn()
    await account.design({ enabled: true })
    await open(page)
    // The design has to have arrived once before the second visit can find it in the cache.
    await page.getByText('本周精选').waitFor()
    await page.goto('about:blank')
    await open(page)
    return loadFigures(page)
  },

  /** For many people it is the first page that they see of the app. */
  async 'shared video, first visit'(page, account) {
    const clip = { result_url: '/uploads/sample/clip-sea.mp4', cover_url: '/uploads/sample/clip-sea.webp' }
    const work = { id: 1, status: 'success', title: '落日下的帆船', model_code: 'grok', ...clip }
    await account.order('Video.Share', { answer: { list: [work] } })
    await open(page, 'pages/works/share-detail?id=1')
    return loadFigures(page)
  },

  /** Without what is loaded ahead for the next pages. */
  async 'home, until it is calm'(page, account) {
    await account.signIn()
    // Has to come before `open`: an init script takes effect in documents that are loaded after it
    // was added.
    await saveData(page)
    await open(page)
    return filesLoaded(page)
  },
  'works, first visit': (page, account) => firstVisit(page, account, 'pages/works/index'),
  'login, first visit': (page, account) => firstVisit(page, account, 'pages/user/login', false),
  'shared work, first visit': (page, account) =>
    firstVisit(page, account, 'pages/works/share-detail?id=1', false),

  async 'home to a studio'(page, account) {
    await account.signIn()
    await open(page)
    const first = await change(page, '文字生图', studio)
    await page.goBack()
    await page.waitForTimeout(1000)
    const second = await change(page, '图生视频', studio)
    return { ...named('first', first), ...named('second', second) }
  },
  async 'home to a studio, as soon as its tools stand'(page, account) {
    await account.signIn()
    // Avoids `open`, which would wait for the network to fall silent and so give files loaded
    // ahead time to arrive.
    await page.goto('/h5/')
    await page.getByRole('button', { name: '文字生图' }).waitFor()
    return named('first', await change(page, '文字生图', studio))
  },
  async 'home to a studio, saving data'(page, account) {
    await account.signIn()
    await saveData(page)
    await open(page)
    return named('first', await change(page, '文字生图', studio))
  },

  async 'first tap in a studio'(page, account) {
    await account.signIn()
    await open(page, 'pages/image/banana')
    return { 'first frame, ms': await tap(page, page.getByText('4张')) }
  },

  async 'tap on a tab'(page, account) {
    await account.signIn()
    await open(page)
    const figures: Record<string, number> = {}
    // Starts from the home page, so '首页' comes last; as the first it would lead nowhere new.
    for (const name of ['作品', '工具箱', '我的', '首页']) {
      Object.assign(figures, named(name, await change(page, name, tabPage)))
      await page.waitForTimeout(1500)
    }
    return figures
  },

  'works tab, 50 works': (page, account) => worksTab(page, account, 50),
  'works tab, 5000 works': (page, account) => worksTab(page, account, 5000),

  'asset library, 50 files': (page, account) => assetLibrary(page, account, 50),
  'asset library, 2000 files': (page, account) => assetLibrary(page, account, 2000),

  async 'assistant, a long answer after 500 rounds'(page, account) {
    await account.signIn()
    await account.order('AIAssistant.loadHistory', { answer: { history: conversation(500) } })
    await open(page, 'pages/assistant/index')
    await page.getByRole('button', { name: '键盘输入' }).click()
    const bar = page.getByRole('textbox', { name: '输入消息' })
    await bar.fill('写一篇长文')
    await page.getByRole('button', { name: '发送' }).click()
    // Typing starts once the answer has begun to show, so that both compete for the page.
    await page.locator('.ui-reply').last().getByText('海边的清晨').waitFor()
    const start = await page.evaluate(() => performance.now())
    // Both watchers start without `await` and run for about 2 s. The 16 characters at 100 ms take
    // about 1.6 s, so the typing fits into that time. A step of 0 counts frames without moving the
    // page.
    const frames = page.evaluate(lostFrames, 0)
    const answer = page.evaluate(slowestAnswer)
    await bar.pressSequentially('a cat by the sea', { delay: 100 })
    return {
      'slowest typed letter, ms': await answer,
      'frames lost in 100': await frames,
      'longest blocked moment, ms': await longestBlock(page, start),
    }
  },

  async 'photo of 48 megapixels, compressed'(page, account) {
    await account.signIn()
    // By its path: the page would have to unpack a file that comes with the test.
    const photo = join(tmpdir(), `${randomUUID()}.jpg`)
    writeFileSync(photo, await drawPhoto(page, 8000, 6000))
    await open(page, 'pages/minitools/compress')
    // Taken after the photo is drawn and the page is open, so that neither counts towards the
    // blocked time.
    const start = await page.evaluate(() => performance.now())
    await chooseFiles(page.getByRole('button', { name: '添加图片' }), photo)
    await page.getByText('1 / 9').waitFor({ timeout: 120_000 })
    await page.getByRole('button', { name: '开始压缩' }).click()
    await page.getByText('已处理 1 张').waitFor({ timeout: 120_000 })
    rmSync(photo)
    return { 'longest blocked moment, ms': await longestBlock(page, start) }
  },

  async 'works tab, opened and left 50 times'(page, account) {
    await account.signIn({ works: 'samples' })
    await open(page)
    // Ends on the home tab, so that memory is compared in the same place after either round.
    const visit = async (times: number) => {
      for (let count = 0; count < times; count++) {
        await tapTab(page, '作品')
        await page.locator('.works-card').first().waitFor()
        await tapTab(page, '首页')
      }
      return memory(page)
    }
    // Three visits come first, so that what is loaded and kept once does not count as gained.
    const before = await visit(3)
    const after = await visit(50)
    // Counted when the works tab has just been left. Whatever is added in the next six seconds was
    // asked while it was hidden.
    const asked = (await account.requests('Video.Query')).length
    await page.waitForTimeout(6000)
    return {
      'memory gained, kB': after - before,
      'questions while hidden': (await account.requests('Video.Query')).length - asked,
    }
  },
}

const tapTab = (page: Page, name: string) =>
  page.locator('.shell-page:not([inert]) .ui-tabbar__item', { hasText: name }).click()

async function worksTab(page: Page, account: TestAccount, works: number) {
  await account.signIn({ works })
  await open(page)
  const start = await page.evaluate(() => performance.now())
  await tapTab(page, '作品')
  await page.locator('.works-card').first().waitFor()
  const end = await page.evaluate(() => performance.now())
  // The entries are awaited from top to bottom: the longest block is read before the scrolling
  // starts, and memory after it.
  return {
    'open, ms': end - start,
    'longest blocked moment, ms': await longestBlock(page, start),
    'frames lost in 100': await page.evaluate(lostFrames, 40),
    'memory, kB': await memory(page),
  }
}

async function assetLibrary(page: Page, account: TestAccount, files: number) {
  // Four pictures serve all files: index 5 gets `cat-2.webp`. A larger library thus adds entries,
  // not different pictures.
  const assets = Array.from({ length: files }, (_, index) => ({
    id: index + 1,
    file_url: `/uploads/sample/cat-${(index % 4) + 1}.webp`,
    file_type: 'image',
  }))
  await account.signIn({ assets })
  await open(page, 'pages/asset/index')
  return { 'frames lost in 100': await page.evaluate(lostFrames, 40), 'memory, kB': await memory(page) }
}

/** Counts the frames that do not come while the page on top scrolls by so many pixels in each. */
async function lostFrames(step: number) {
  const scroller = document.querySelector('.shell-page:not([inert]) .shell-page__scroll')!
  const start = await new Promise<number>(requestAnimationFrame)
  let now = start
  let frames = 0
  while (now - start < 2000) {
    // At the end of the list the browser holds `scrollTop` at its limit, and the frames are
    // counted all the same.
    scroller.scrollTop += step
    now = await new Promise<number>(requestAnimationFrame)
    frames++
  }
  // Measured against 60 frames a second over the time that really passed: 90 frames in 2000 ms,
  // where 120 were due, give 25. A faster screen would come out negative, hence the 0.
  return Math.max(0, 100 - (frames / ((now - start) / (1000 / 60))) * 100)
}

/** The messages of one conversation, as the service has stored them. */
const conversation = (rounds: number) =>
  Array.from({ length: rounds }, (_, index) => {
    const message = ['分几步骤', '列个表格', '写段代码', '写篇长文'][index % 4]!
    const reply = replyTo({ message, images: [], history: [], searches: false, isCreative: false })
    const common = { session_id: 'long', created_at: '2027-01-01 09:30:00' }
    // The ids run on without gaps: the first round has 1 and 2, round 500 has 999 and 1000.
    return [
      { ...common, id: 2 * index + 1, role: 'user', content: message },
      { ...common, id: 2 * index + 2, role: 'assistant', content: reply },
    ]
  }).flat()

async function open(page: Page, route = 'pages/index/index') {
  await page.goto(`/h5/#/${route}`)
  await page.waitForLoadState('networkidle')
}

/** The user has asked for less traffic. */
const saveData = (page: Page) =>
  page.addInitScript(() =>
    Object.defineProperty(navigator, 'connection', { value: { saveData: true, effectiveType: '4g' } }),
  )

async function firstVisit(page: Page, account: TestAccount, route: string, signedIn = true) {
  if (signedIn) await account.signIn()
  await saveData(page)
  await open(page, route)
  return filesLoaded(page)
}

async function filesLoaded(page: Page) {
  // The names are full addresses, so a file whose address goes on after `.js` or `.css` is left
  // out.
  const files = (await notes(page, 'resource')).filter(({ name }) => /\.(js|css)$/.test(name))
  const scripts = files.filter(({ name }) => name.endsWith('.js'))
  return {
    'scripts and styles, files': files.length,
    'scripts, kB': sum(scripts.map(({ encodedBodySize }) => encodedBodySize)) / 1000,
  }
}

const studio = '.ui-generate'
/**
 * `change` compares its `content` with this string to tell a tab from another page, so tab
 * measurements have to pass this constant. A page that is still marked busy does not match.
 */
const tabPage = '.ui-page:not([aria-busy]) .ui-tabbar'

/** Taps what leads to another page. Its `content` counts as painted in the frame after the one that it stands in. */
async function change(page: Page, name: string, content: string) {
  const isTab = content === tabPage
  const onTop = page.locator(`.shell-page:not([inert]) ${isTab ? '.ui-tabbar' : '.ui-page'}`)
  const target = onTop.getByRole('button', { name }).first()
  // Starts before the tap because it has to hear the click. `tap` returns only after its own 2 s
  // of watching, but that wait does not enter the figure: the page takes both times itself.
  const watch = page.evaluate(watchChange, { content, isTab })
  await tap(page, target)
  return watch
}
/**
 * Turns one change into two figures: 'first' with 320 ms and 1 empty frame becomes 'first, ms':
 * 320 and 'first, empty frames': 1.
 */
const named = (name: string, { ms, empty }: { ms: number; empty: number }) => ({
  [`${name}, ms`]: ms,
  [`${name}, empty frames`]: empty,
})

async function watchChange({ content, isTab }: { content: string; isTab: boolean }) {
  const touch = { time: 0 }
  // Capturing on the window hears the click before the app's handlers on the elements. Its
  // `timeStamp` runs on the same clock as `performance.now()`.
  addEventListener('click', ({ timeStamp }) => (touch.time = timeStamp), { once: true, capture: true })
  let empty = 0
  // The content alone is not enough to stop: a tab bar can already stand there before the tap.
  while (!touch.time || !document.querySelector(`.shell-page:not([inert]) ${content}`)) {
    await new Promise(requestAnimationFrame)
    const seen = [...document.querySelectorAll('.shell-page:not(.is-hidden)')].at(-1)
    // Counts frames after the click in which the last page that is not hidden lacks even its outer
    // frame.
    if (touch.time && !seen?.querySelector(isTab ? '.ui-tabbar' : '.ui-page')) empty++
  }
  // Frame callbacks run before their frame is painted, so the second one is needed to be past the
  // painting of the first.
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  return { ms: performance.now() - touch.time, empty }
}

/** How a page came into view. */
async function loadFigures(page: Page) {
  const scripts = (await notes(page, 'resource')).filter(({ name }) => name.endsWith('.js'))
  const paints = await notes(page, 'paint')
  // A video that starts in a cover shows what the cover's picture has shown before.
  const largest = (await notes(page, 'largest-contentful-paint')).filter(({ url }) => !url?.endsWith('.mp4'))
  // The browser reports tasks from 50 ms on, so no term of the sum below is negative. Tasks of 80
  // and 120 ms give 30 + 70 = 100.
  const longTasks = await notes(page, 'longtask')
  const shifts = await notes(page, 'layout-shift')
  return {
    'scripts, kB': sum(scripts.map(({ encodedBodySize }) => encodedBodySize)) / 1000,
    'first paint, ms': paints.find(({ name }) => name === 'first-contentful-paint')!.startTime,
    'largest paint, ms': largest.at(-1)!.startTime,
    // Up to 50 ms go unnoticed.
    'blocked, ms': sum(longTasks.map(({ duration }) => duration - 50)),
    // 0: nothing has moved. 1000: everything, by the height of the screen.
    'moved, ‰': sum(shifts.map(({ value }) => value)) * 1000,
  }
}

/**
 * Touches like a finger, which rests for a moment, and tells how long the next frame took. Playwright's own tap first
 * looks the page over, which takes a slow phone as long as the answer.
 */
async function tap(page: Page, target: Locator) {
  // The touch goes to bare coordinates, without Playwright's scrolling or waiting. The target must
  // already be on the screen; without a box this throws.
  const { x, y, width, height } = (await target.boundingBox())!
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }]
  const device = await page.context().newCDPSession(page)
  const answer = page.evaluate(slowestAnswer)
  // Gives the observer time to start in the page. Together with the 80 ms of the touch, about 1.6
  // s of its 2 s remain for the answer.
  await page.waitForTimeout(300)
  await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await page.waitForTimeout(80)
  await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  return answer
}

/** Answers within one frame count as 0. */
const slowestAnswer = () =>
  new Promise<number>((resolve) => {
    let slowest = 0
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) slowest = Math.max(slowest, duration)
    })
    observer.observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
    // The end is fixed, whatever happens. An answer that takes until after it is missing from the
    // figure, so input has to come early in these 2 s.
    setTimeout(() => resolve(slowest), 2000)
  })

/** What the page's scripts hold once nothing is left to tidy up. */
async function memory(page: Page) {
  const device = await page.context().newCDPSession(page)
  // Without this, the figure would include garbage that merely has not been collected yet.
  await device.send('HeapProfiler.collectGarbage')
  const { usedSize } = await device.send('Runtime.getHeapUsage')
  return usedSize / 1000
}

/**
 * One shape for several kinds of entries. `encodedBodySize` comes with resources, `value` with
 * layout shifts; in other kinds they are undefined despite their type.
 */
interface Note {
  name: string
  startTime: number
  duration: number
  encodedBodySize: number
  value: number
  url?: string
}

/** What the browser has noted since the page began. */
const notes = (page: Page, kind: string) =>
  page.evaluate(
    (type) =>
      new Promise<Note[]>((resolve) => {
        const observer = new PerformanceObserver((list) =>
          resolve(list.getEntries().map((entry) => entry.toJSON())),
        )
        // `buffered` also delivers entries from before the observer existed. The first delivery
        // settles the promise, and later ones change nothing.
        observer.observe({ type, buffered: true })
        setTimeout(resolve, 500, []) // There are none.
      }),
    kind,
  )

/** For how long the page could not answer a touch. Less than 50 ms count as 0. */
async function longestBlock(page: Page, since: number) {
  // A task that was already running at `since` is left out, even if it lasts beyond it.
  const blocked = (await notes(page, 'longtask')).filter(({ startTime }) => startTime > since)
  // The 0 also covers an empty list, for which `Math.max` would return -Infinity.
  return Math.max(0, ...blocked.map(({ duration }) => duration))
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)
