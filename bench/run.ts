/*
 * Runs the measurements one after another, five times each, with a new browser context and account
 * per run. The rounded medians are printed beside those of the last run and then replace them in
 * `figures.json`, which therefore has to exist beforehand.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { type Browser, chromium } from '@playwright/test'
import { accountFor } from '../e2e/account'
import { startService } from '../stand-in/server'
import { measurements } from './measurements'

const file = new URL('figures.json', import.meta.url)
const runs = 5

/** A modest phone on a mobile network. */
async function takePhone(browser: Browser, baseURL: string) {
  const context = await browser.newContext({
    baseURL,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
  })
  const account = await accountFor(context, baseURL)
  const page = await context.newPage()
  const device = await context.newCDPSession(page)
  // 9 megabits a second, in the bytes that the protocol expects: 1,125,000.
  const speed = 9_000_000 / 8
  await device.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await device.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 60,
    downloadThroughput: speed,
    uploadThroughput: speed,
  })
  return { context, page, account }
}

/**
 * Sorts a copy, by number and not as text. Of five values it takes index 2; of an even count, the
 * upper middle one.
 */
const median = (numbers: number[]) => [...numbers].sort((one, other) => one - other)[numbers.length >> 1]!

const service = await startService({ port: 0 })
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH || undefined })
const last: Record<string, number> = JSON.parse(readFileSync(file, 'utf8'))
const figures: Record<string, number> = {}

for (const [title, measure] of Object.entries(measurements)) {
  const results = []
  for (let run = 0; run < runs; run++) {
    const { context, page, account } = await takePhone(browser, service.url)
    results.push(await measure(page, account))
    await context.close()
  }
  // The names come from the first run, so a measurement has to return the same names in all its
  // runs.
  for (const name of Object.keys(results[0]!))
    figures[`${title}: ${name}`] = Math.round(median(results.map((result) => result[name]!)))
}
await browser.close()
await service.close()

const compared = Object.entries(figures).map(([name, now]) => [name, { last: last[name], now }])
console.table(Object.fromEntries(compared))
writeFileSync(file, `${JSON.stringify(figures, null, 2)}\n`)
