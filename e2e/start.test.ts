import { expect, test } from './fixtures'
import { runAhead, signInByPhone, tap } from './steps'

const configuration = 'Tenant.GetPublicInfo'

test('before the consent the first start asks only for what everyone may see', async ({ page, account }) => {
  const home = ['Tenant.GetAdCards', 'Tenant.GetGridMenus', 'Tenant.GetConfig']
  const templates = ['PromptTemplate.GetPublicList', 'PromptTemplate.getPublicCategories']
  const look = ['MinialStyle.GetVersion', 'MinialStyle.GetStyle', configuration]
  const design = ['PageDesign.GetVersion', 'PageDesign.GetDesign']
  const wanted = [...home, ...templates, ...look, ...design].sort()
  const asked = async () => (await account.requests()).map(({ method }) => method).sort()
  await page.goto('/h5/')
  await expect.poll(asked).toEqual(wanted)
  await page.waitForTimeout(500)
  expect(await asked()).toEqual(wanted)
})

test('a start with the consent and last time’s configuration asks for the tenant once', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/')
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('KEY_BOT_WEBCONFIG')))
    .toContain('拾光创作')
  const before = (await account.requests(configuration)).length
  await page.reload()
  await expect.poll(async () => (await account.requests(configuration)).length).toBe(before + 1)
  await page.waitForTimeout(500)
  expect(await account.requests(configuration)).toHaveLength(before + 1)
})

test('a start without the service goes on by itself once the service is back', async ({ page, account }) => {
  await account.signIn()
  await account.order(configuration, { drop: true, times: 2 })
  await page.clock.install()
  await page.goto('/h5/')
  await runAhead(page, expect.poll(async () => (await account.requests(configuration)).length).toBe(3))
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('KEY_BOT_WEBCONFIG')))
    .toContain('拾光创作')
})

test('a start on a full storage still opens the app', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/')
  await page.evaluate(() => {
    localStorage.removeItem('KEY_BOT_GLOBAL')
    for (let size = 1 << 23; size > 0; size >>= 1) {
      try {
        localStorage.setItem(`other ${size}`, 'x'.repeat(size))
      } catch {
        // The next half may still fit.
      }
    }
  })
  await page.reload()
  await expect(page.getByRole('heading', { name: '拾光创作' })).toBeVisible()
})

test('without any storage the app works for one visit', async ({ page }) => {
  await page.addInitScript(() => {
    for (const name of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, name, {
        get() {
          throw new DOMException('blocked', 'SecurityError')
        },
      })
  })
  await page.goto('/h5/')
  await page.getByRole('button', { name: '同意', exact: true }).click()
  await expect(page.getByRole('article').first()).toBeVisible()
  await page.getByRole('button', { name: '作品' }).click()
  await expect(page).toHaveURL(/works\/index$/)
  await expect(page.getByRole('button', { name: '同意', exact: true })).toBeHidden()
})

test('what the app says is heard, however late its code arrives', async ({ page }) => {
  await page.clock.install()
  await page.route(/ShellDialogs/, (route) => route.abort(), { times: 2 })
  await page.goto('/h5/#/pages/demo/index')
  await tap(page, '告知')
  await runAhead(page, tap(page, '确认'))
})

test('a link brings its inviter and its desktop ticket, and a visitor signs in on the way to 我的', async ({
  page,
  account,
}) => {
  const ticket = '0123456789abcdef0123456789ABCDEF'
  await page.goto(`/h5/#/pages/works/index?user_id=7&ticket=${ticket}`)
  await expect(page).toHaveURL(/pages\/user\/login$/)
  expect(await page.evaluate(() => localStorage.getItem('KEY_BOT_PENDING_SCAN_LOGIN_TICKET'))).toContain(
    ticket,
  )
  await signInByPhone(page, account, '13700000001')
  await expect(page).toHaveURL(/pages\/user\/index$/)
  expect(await account.requests('Tenant.Register')).toMatchObject([{ body: { pid: 7 } }])
})

test('a link with a login asks before it replaces the one that is there', async ({
  page,
  account,
  baseURL,
  request,
}) => {
  const sender = await request.post(`${baseURL}/stand-in/account`, { data: { points: 5 } })
  const { token, user } = await sender.json()
  await account.signIn({ points: 88 })
  const stored = (key: string) =>
    page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? '{}').data, key)

  await page.goto(`/h5/#/pages/index/index?token=${token}`)
  await expect(page.getByText(`此链接会登录账号“${user.nickname}”`)).toBeVisible()
  expect(page.url()).not.toContain(token)
  await page.getByRole('button', { name: '保持当前账号' }).click()
  expect(await stored('KEY_BOT_TOKEN')).not.toBe(token)

  await page.goto('about:blank')
  await page.goto(`/h5/#/pages/index/index?token=${token}`)
  await page.getByRole('button', { name: '切换' }).click()
  // The app starts anew meanwhile.
  await expect(async () => {
    expect(await stored('KEY_BOT_TOKEN')).toBe(token)
    expect((await stored('KEY_BOT_USERINFO')).points).toBe(5)
  }).toPass()
  await page.goto('about:blank')
  await page.goto('/h5/#/pages/demo/index?token=lapsed')
  await expect(page.getByText('登录链接已失效，请重新获取')).toBeVisible()
  expect(await stored('KEY_BOT_TOKEN')).toBe(token)
})

test('a link with a login says whose it is on a phone where nobody has signed in', async ({
  page,
  baseURL,
  request,
}) => {
  const sender = await request.post(`${baseURL}/stand-in/account`, { data: {} })
  const { token, user } = await sender.json()
  const stored = () => page.evaluate(() => localStorage.getItem('KEY_BOT_TOKEN'))
  const follow = async () => {
    await page.goto('about:blank')
    await page.goto(`/h5/#/pages/user/index?token=${token}`)
    await expect(page.getByText(`此链接会登录账号“${user.nickname}”`)).toBeVisible()
  }
  await follow()
  await page.getByRole('button', { name: '不登录' }).click()
  expect(await stored()).toBeNull()
  await follow()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(page.getByRole('button', { name: user.nickname })).toBeVisible()
})

test('on the first start the login of a link waits for the consent, and for its own answer', async ({
  page,
  baseURL,
  request,
}) => {
  const sender = await request.post(`${baseURL}/stand-in/account`, { data: {} })
  const { token, user } = await sender.json()
  const question = page.getByText(`此链接会登录账号“${user.nickname}”`)
  await page.goto(`/h5/#/pages/index/index?token=${token}`)
  await expect(page.getByRole('dialog', { name: '隐私政策提示' })).toBeVisible()
  await expect(question).toBeHidden()
  await page.reload()
  await tap(page, '同意')
  await expect(question).toBeVisible()
  await page.reload()
  await tap(page, '登录')
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('KEY_BOT_USERINFO')))
    .toContain(user.nickname)
  await page.reload()
  await expect(page.getByRole('article').first()).toBeVisible()
  await expect(question).toBeHidden()
})

test('a template that is sold asks for its price before anything else can be opened, also in the first second', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await page.route(/ShellDialogs-/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1500))
    await route.continue()
  })
  await page.goto('/h5/')
  await page.getByRole('button', { name: '做同款：落日航行' }).click()
  await page.waitForTimeout(500)
  const tool = (await page.getByText('文字生图').boundingBox())!
  await page.touchscreen.tap(tool.x + 10, tool.y + 5)
  await expect(page.getByRole('dialog', { name: '积分提示' })).toBeVisible()
  await expect(page).toHaveURL(/h5\/(#\/pages\/index\/index)?$/)
})

test('pictures that a start without a network has missed come with the network', async ({
  page,
  account,
  context,
}) => {
  await account.signIn()
  await page.goto('/h5/')
  const card = page.getByRole('button', { name: 'AI 生图' }).locator('img')
  await expect(card).not.toHaveJSProperty('naturalWidth', 0)
  await page.route('**/uploads/**', (route) => route.abort())
  await page.reload()
  await expect(card).toBeHidden()
  await page.unroute('**/uploads/**')
  await context.setOffline(true)
  await context.setOffline(false)
  await expect(card).toBeVisible()
  await expect(page.getByRole('button', { name: '文字生图' }).locator('img')).toBeVisible()
})
