import type { Page } from '@playwright/test'
import type { TestAccount } from '../e2e/account'

/** Measures something on a fresh phone. Each figure's name tells its unit. */
type Measurement = (page: Page, account: TestAccount) => Promise<Record<string, number>>

export const measurements: Record<string, Measurement> = {
  async 'first start'(page) {
    await open(page)
    const scripts = (await notes(page, 'resource')).filter(({ name }) => name.endsWith('.js'))
    const paints = await notes(page, 'paint')
    const largest = await notes(page, 'largest-contentful-paint')
    const longTasks = await notes(page, 'longtask')
    return {
      'scripts, kB': sum(scripts.map(({ encodedBodySize }) => encodedBodySize)) / 1000,
      'first paint, ms': paints.find(({ name }) => name === 'first-contentful-paint')!.startTime,
      'largest paint, ms': largest.at(-1)!.startTime,
      // Up to 50 ms go unnoticed.
      'blocked, ms': sum(longTasks.map(({ duration }) => duration - 50)),
    }
  },

  async 'tap on a tab'(page, account) {
    await account.signIn()
    await open(page)
    const time = await page.evaluate(async () => {
      const tab = document.querySelector<HTMLElement>('.ui-tabbar__item:not([aria-current])')!
      const start = performance.now()
      tab.click()
      while (
        document.querySelector('.shell-page:not([inert]) [aria-current]')?.textContent !== tab.textContent
      )
        await new Promise(requestAnimationFrame)
      // By the next frame this one has been painted.
      await new Promise(requestAnimationFrame)
      return performance.now() - start
    })
    return { 'page shows, ms': time }
  },
}

async function open(page: Page, route = 'pages/index/index') {
  await page.goto(`/h5/#/${route}`)
  await page.waitForLoadState('networkidle')
}

interface Note {
  name: string
  startTime: number
  duration: number
  encodedBodySize: number
}

/** What the browser has noted since the page began. */
const notes = (page: Page, kind: string) =>
  page.evaluate(
    (type) =>
      new Promise<Note[]>((resolve) => {
        const observer = new PerformanceObserver((list) =>
          resolve(list.getEntries().map((entry) => entry.toJSON())),
        )
        observer.observe({ type, buffered: true })
        setTimeout(resolve, 500, []) // There are none.
      }),
    kind,
  )

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0)
