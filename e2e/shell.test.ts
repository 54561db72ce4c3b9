/*
 * Drives the demonstration page and two shell modules, net and media, in a real browser. The first
 * group signs in, opens the demonstration page above the user page and reads results from the
 * status element of each section. The later tests bundle a module with Vite, inject it and call it
 * directly through a handle, so that failures, progress and measures are checked at the module's
 * own interface. In both halves, listeners for browser events are set up before the action that
 * fires them.
 */
import type { Page } from '@playwright/test'
import { build, type Rolldown } from 'vite'
import { expect, test } from './fixtures'
import { chooseFiles, openAbove, tap } from './steps'

/**
 * The heading must match exactly, so a title that is part of a longer one cannot select the wrong
 * section.
 */
const section = (page: Page, title: string) =>
  page
    .locator('.ui-section', { has: page.getByRole('heading', { name: title, exact: true }) })
    .getByRole('status')

test.describe('on the demonstration page', () => {
  test.beforeEach(async ({ page, account }) => {
    await account.signIn({ points: 60 })
    await page.goto('/h5/#/pages/user/index')
    await openAbove(page, '/h5/#/pages/demo/index')
  })

  test('a picked picture arrives at the service with its name and measures', async ({ page, account }) => {
    await chooseFiles(page.getByRole('button', { name: '选择图片并上传' }), 'stand-in/media/moon-wide.webp')
    // Three digits or more on both sides, so a picture reported as 0 × 0 fails here.
    await expect(section(page, '上传')).toHaveText(/^moon-wide\.webp，\d{3,} × \d{3,}$/)
    await expect(page.getByAltText('已上传的图片')).toHaveJSProperty('complete', true)
    expect(await account.requests('Asset.Upload')).toHaveLength(1)
  })

  test('a picker that is closed without a choice is no failure', async ({ page }) => {
    // Waiting starts before the tap, since an event that fires earlier would be missed.
    const chooser = page.waitForEvent('filechooser')
    await tap(page, '选择图片并上传')
    // No file is set. The input gets its cancel event by hand, which is what a browser sends when
    // the picker is closed.
    await (await chooser).element().dispatchEvent('cancel')
    await expect(section(page, '上传')).toHaveText('已取消')
  })

  test('a toast can be read while loading keeps the page from being touched', async ({ page }) => {
    // Time stands still while both are looked at.
    await page.clock.install()
    // The clock jumps one minute ahead and then stands still. From here on only runFor moves the
    // page's timers, so it has to follow install and precede the tap.
    await page.clock.pauseAt(Date.now() + 60_000)
    await tap(page, '遮住页面')
    await page.clock.runFor(1000)
    await expect(page.getByText('提示词已优化')).toBeVisible()
    // The dialogs may be there only now, and their card takes a moment more.
    await page.clock.runFor(450)
    // A trial waits until nothing lies above the place of the touch.
    await page.getByText('提示词已优化').click({ trial: true })
    // The card comes a moment later.
    await page.clock.runFor(500)
    await expect(page.getByText('任务创建中...')).toBeVisible()
    // A real click would wait for the overlay to go away. Instead the topmost element at a point 9
    // pixels inside the button is asked for, and it has to be the overlay.
    const touched = page.getByRole('button', { name: '文字', exact: true }).evaluate((button) => {
      const { x, y } = button.getBoundingClientRect()
      return document.elementFromPoint(x + 9, y + 9)?.className
    })
    expect(await touched).toContain('van-overlay')
  })

  test('a name is typed into a dialog, and the back button closes only the dialog', async ({ page }) => {
    await tap(page, '输入')
    await page.getByPlaceholder('请输入名称').fill('海边')
    await tap(page, '确认')
    await expect(section(page, '对话框')).toHaveText('新名称：海边')

    await tap(page, '询问')
    await expect(page.getByText('删除后无法恢复')).toBeVisible()
    // Going back must use up the dialog alone: the section says it was cancelled, and the address
    // is still that of the demonstration page.
    await page.goBack()
    await expect(section(page, '对话框')).toHaveText('已取消')
    await expect(page).toHaveURL(/demo/)
  })
})

/** Brings one module of the shell into the page, as a script of its own. */
async function load<Module>(page: Page, name: string) {
  // Nothing is written to disk. The iife format puts the exports on a global called shell, which
  // the last line of this function picks up. Library builds leave process.env as it is, and a
  // browser has no process, hence the define.
  const [bundle] = (await build({
    configFile: false,
    logLevel: 'silent',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { write: false, lib: { entry: `src/shell/${name}.ts`, formats: ['iife'], name: 'shell' } },
  })) as Rolldown.RolldownOutput[]
  // The navigation comes before the script, because loading a document would discard a global
  // added earlier.
  await page.goto('/h5/')
  await page.addScriptTag({ content: bundle!.output[0].code })
  return page.evaluateHandle<Module>('shell')
}

test('a failed transfer tells why', async ({ page, context, account }) => {
  // Three seconds lie between the two time limits used below: 200 ms runs out first, 20,000 ms
  // does not.
  await account.order('Video.GetBalance', { delay: 3000, times: 10 })
  const shell = await load<typeof import('../src/shell/net')>(page, 'net')
  const failures = (timeout: number) =>
    shell.evaluate(async ({ net }, timeout) => {
      const url = '/?s=App.Video.GetBalance'
      const files = [{ name: 'file', file: new File([new Uint8Array(9e6)], 'a.png') }]
      const aborted = net.request({ url })
      // The upload is aborted from its own progress report, so it ends after sending has begun,
      // while the request beside it is aborted at once.
      const stopped = net.upload({ url, files, onProgress: () => stopped.abort() })
      aborted.abort()
      const all = [aborted, stopped, net.request({ url, timeout }), net.upload({ url, files, timeout })]
      // allSettled keeps the order of its input, so the four texts line up with the four calls.
      const ends = await Promise.allSettled(all)
      return ends.map((end) => (end.status === 'rejected' ? end.reason.errMsg : 'arrived'))
    }, timeout)
  expect(await failures(200)).toEqual([
    'request:fail abort',
    'upload:fail abort',
    'request:fail timeout',
    'upload:fail timeout',
  ])
  await context.setOffline(true)
  // The first two calls are aborted again and are cut off here. The long limit keeps a timeout
  // from hiding the offline message.
  expect((await failures(20_000)).slice(2)).toEqual(['request:fail offline', 'upload:fail not connected'])
})

test('an upload tells how far it is', async ({ page }) => {
  const shell = await load<typeof import('../src/shell/net')>(page, 'net')
  const percents = await shell.evaluate(async ({ net }) => {
    const told: number[] = []
    const files = [{ name: 'file', file: new File([new Uint8Array(2e7)], 'a.png') }]
    await net.upload({ url: '/?s=App.Asset.Upload', files, onProgress: (percent) => told.push(percent) })
    return told
  })
  expect(percents.at(-1)).toBe(100)
  // The copy matters, as sort works in place. Equal neighbours are fine: 10, 50, 50, 100 passes,
  // while 50, 40, 100 fails.
  expect(percents).toEqual([...percents].sort((one, other) => one - other))
})

test('clips are measured, also recordings that do not carry their length', async ({ page }) => {
  const shell = await load<typeof import('../src/shell/media')>(page, 'media')
  const chooser = page.waitForEvent('filechooser')
  // Not awaited yet: the promise stays open until the chooser below has received its file.
  const picked = shell.evaluate(({ media }) => media.pickVideo())
  await (await chooser).setFiles('stand-in/media/clip-sea.mp4')
  expect(await picked).toMatchObject({
    path: expect.stringMatching(/^blob:.*\/clip-sea\.mp4$/),
    type: 'video/mp4',
    width: 360,
    height: 640,
    duration: 5,
  })

  const seconds = await shell.evaluate(async ({ media }) => {
    const canvas = document.createElement('canvas')
    const pen = canvas.getContext('2d')!
    // A canvas that does not change gives its stream no new frames, so it is redrawn every 40 ms.
    setInterval(() => pen.fillRect(0, 0, 300 * Math.random(), 150), 40)
    const recorder = new MediaRecorder(canvas.captureStream())
    const pieces: Blob[] = []
    // push returns the new length, so the fifth piece with content stops the recorder, after about
    // a second at 200 ms each. The last piece that stop delivers makes six and does not stop it
    // again.
    recorder.ondataavailable = ({ data }) => data.size && pieces.push(data) === 5 && recorder.stop()
    const stopped = new Promise((resolve) => (recorder.onstop = resolve))
    recorder.start(200)
    await stopped
    return media.clipSeconds(URL.createObjectURL(new Blob(pieces)))
  })
  // Browsers may report an endless duration for such recordings. The upper bound rejects Infinity,
  // the lower one zero.
  expect(seconds).toBeGreaterThan(0.3)
  expect(seconds).toBeLessThan(60)
})
