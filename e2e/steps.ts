import { expect, type FileChooser, type Locator, type Page } from '@playwright/test'
import type { TestAccount } from './account'

/** The page that the user sees. Those beneath it are inert. */
export const onTop = (page: Page) => page.locator('.shell-page:not([inert])')

/** On a page or behind a question beneath, or in a popup that is closing. */
const outOfReach = '[inert], [inert] *, [class*="leave-active"] *'

/** Taps a button that the user can reach now, not its like. */
export const tap = (page: Page, name: string | RegExp) =>
  page
    .getByRole('button', { name, exact: true })
    .and(page.locator(`:not(${outOfReach})`))
    .click()

/** The tab bar's entry. */
export const tab = (page: Page, name: string) =>
  onTop(page).getByRole('navigation', { name: '主导航' }).getByRole('button', { name })

/** Opens a page above the one in view. An address that is typed before the app has begun would be its first page. */
export async function openAbove(page: Page, address: string) {
  await page.waitForFunction(() => history.state?.pages)
  await page.goto(address)
}

/** Opens a page from the works tab, where all others have ended. */
export async function openAnew(page: Page, address: string) {
  await page.goto('/h5/#/pages/works/index')
  // The browser takes a moment to go back there, and an address that is typed meanwhile gets lost.
  await page.waitForFunction(() => history.state?.pages.at(-1).fullPath.includes('works'))
  await page.goto(address)
}

/** Opens the toolbox. Until its tools are there, none can be added. */
export async function openToolbox(page: Page) {
  await page.goto('/h5/#/pages/toolbox/index')
  await expect(page.getByRole('heading', { name: '图片创作' })).toBeVisible()
}

/**
 * Waits until the browser has followed the app to so many pages, of which an open popup counts as one. A reload or a step
 * back before that gets lost.
 */
export const untilOn = (page: Page, pages: number) =>
  page.waitForFunction((count) => history.state?.pages.length === count, pages)

/**
 * Stops the phone's clock, so that the next taps follow each other at once on a slow machine, too. The test begins with
 * `page.clock.install()`, and goes on with `page.clock.runFor()`.
 */
export const stopClock = (page: Page) => page.clock.pauseAt(Date.now() + 1000)

type Files = Parameters<FileChooser['setFiles']>[0]

/** Taps a button that asks the phone for files, and chooses these. */
export async function chooseFiles(button: Locator, files: Files) {
  const chooser = button.page().waitForEvent('filechooser')
  await button.click()
  await (await chooser).setFiles(files)
}

/** The same for a button that first asks where they come from. */
export async function chooseFromAlbum(button: Locator, files: Files) {
  await button.click()
  await chooseFiles(button.page().getByRole('button', { name: /^从相册选/ }), files)
}

/** A picture for the service alone, which refuses one that is called "blocked". */
export const picture = (name: string, size = 100) => ({
  name: `${name}.png`,
  mimeType: 'image/png',
  buffer: Buffer.alloc(size),
})

/** Has a code sent to a phone or an e-mail address, and types it. */
export async function fetchCode(page: Page, account: TestAccount, address: string) {
  await tap(page, '获取验证码')
  await expect(page.getByRole('button', { name: /^\d+(s|秒)/ })).toBeVisible()
  // The service knows a number by its eleven digits.
  const code = await account.codeOf(address.replaceAll(/^\+86| /g, ''))
  await page.getByPlaceholder(/^请输入(短信|邮箱)?验证码$/).fill(code)
}

/** Signs in with a phone number, on the login page or in its popup. */
export async function signInByPhone(page: Page, account: TestAccount, phone: string) {
  await page.getByPlaceholder('请输入手机号').fill(phone)
  await page.getByRole('checkbox').check()
  await fetchCode(page, account, phone)
  await tap(page, '登录')
}

/** The service answers, but nothing arrives at the page until the returned function is called. */
export async function holdBack(page: Page, address: RegExp) {
  let isHeld = true
  let letGo = () => {}
  const isOver = new Promise<void>((resolve) => (letGo = resolve))
  await page.route(address, async (route) => {
    if (!isHeld) return route.continue()
    const response = await route.fetch()
    await isOver
    await route.fulfill({ response })
  })
  return () => {
    isHeld = false
    letGo()
  }
}

/** Lets the phone's clock run ten times as fast until this is over. The test begins with `page.clock.install()`. */
export async function runAhead<T>(page: Page, step: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => void (isOver = true)
  step.then(end, end)
  while (!isOver) {
    await page.clock.fastForward(1000)
    await page.waitForTimeout(100)
  }
  return step
}

/** The microphone hears ten seconds in one. */
export const speakFast = (page: Page) =>
  page.addInitScript(() => {
    const { addModule } = Worklet.prototype
    const tenTimes = `const { postMessage } = MessagePort.prototype
      MessagePort.prototype.postMessage = function (samples) {
        for (let time = 0; time < 10; time++) postMessage.call(this, samples)
      };`
    Worklet.prototype.addModule = async function (address) {
      const parts = [tenTimes, await (await fetch(address)).text()]
      return addModule.call(this, URL.createObjectURL(new Blob(parts, { type: 'text/javascript' })))
    }
  })

/** The user looks at another app for a moment. */
export const comeBack = (page: Page) =>
  page.evaluate(() => {
    for (const value of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })

/** Orders something at the service, as a page would that is not of interest here; answers its task. */
export async function order(page: Page, method: string, body: object): Promise<string> {
  await page.goto('/h5/')
  return page.evaluate(
    async ([method, body]) => {
      const token = JSON.parse(localStorage.getItem('KEY_BOT_TOKEN')!).data
      const reply = await fetch(`/?s=App.${method}&token=${token}`, {
        method: 'POST',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify(body),
      })
      return (await reply.json()).data.task_id
    },
    [method, body] as const,
  )
}
