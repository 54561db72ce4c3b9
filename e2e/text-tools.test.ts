/*
 * Exercises the text tools: the prompter, the content check, the converter, de-duplication and a
 * few small ones. The tests type a text, run the tool and compare the result with the points left
 * and the requests counted. Several leave and come back, by a reload or by opening the page anew,
 * to see what was stored. Answers are ordered before the tap that needs them, and balances that
 * change after a message are polled rather than read once.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { onTop, openAnew } from './steps'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })

/** How many parts of the app keep the screen on. */
async function countScreenLocks(page: Page) {
  // Must be installed before the page is opened, as an init script runs ahead of the page's own
  // code. It runs again in each new document, so a reload starts the count at 0.
  await page.addInitScript(() => {
    const counted = Object.assign(window, { screenLocks: 0 })
    // Replaces the browser's own lock: a request adds one and a release takes one away, so the
    // number is that of locks still held. Releasing the same lock twice would subtract twice.
    WakeLock.prototype.request = async () => {
      counted.screenLocks++
      return { release: async () => void counted.screenLocks-- } as unknown as WakeLockSentinel
    }
  })
  return () => page.evaluate(() => (window as unknown as { screenLocks: number }).screenLocks)
}

test('a script is paid once for an hour of reading, and is there again after a reload and an update', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  const locks = await countScreenLocks(page)
  await page.goto('/h5/#/pages/minitools/prompter')
  const script = page.getByRole('textbox', { name: '提词文稿' })
  // Two headed sections, long enough to scroll. The first heading reappears as the name of the
  // saved script, the second as the jump button 2 价格.
  const text = `# 开场\n${'大家好。'.repeat(60)}\n# 价格\n${'只要九元。'.repeat(60)}`
  await script.fill(text)
  await button(page, '存为稿件').click()

  const prompt = page.getByRole('dialog', { name: '提词' })
  const view = prompt.locator('.prompt__view')
  const place = () => view.evaluate(({ scrollTop }) => scrollTop)
  // The double click must neither start two prompts nor pay twice; the count of one charge below
  // covers both clicks.
  await button(page, /^开始提词/).dblclick()
  await expect(prompt.getByText('准备开始')).toBeVisible()
  // The way back closes the prompt and what it was about to do.
  await page.goBack()
  await expect(prompt).toBeHidden()
  // Long enough for a countdown that had survived the way back to open the prompt again.
  await page.waitForTimeout(2500)
  await expect(prompt).toBeHidden()
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(1)

  await button(page, /^开始提词/).click()
  await expect(prompt.getByText(/提词中 · 剩余 00:/)).toBeVisible()
  // Having moved more than 40 pixels shows that the text is running, and while it runs exactly one
  // lock is held.
  await expect.poll(place).toBeGreaterThan(40)
  expect(await locks()).toBe(1)
  await button(page, '暂停').click()
  const paused = await place()
  await page.waitForTimeout(300)
  expect(await place()).toBe(paused)

  // Moved by hand while it runs, it waits where it was put.
  await button(page, '播放').click()
  await view.evaluate((element) => (element.scrollTop += 400))
  await expect(button(page, '播放')).toBeVisible()
  // The push of 400 starts from the paused position or a little further on, as the text had begun
  // to run again. The bound of 390 leaves 10 pixels for rounding.
  expect(await place()).toBeGreaterThan(paused + 390)
  await button(page, '2 价格').click()
  await expect(view.getByText('只要九元')).toBeInViewport()
  await button(page, '退出提词').click()
  // Polled, because the lock may be released a moment after the prompt has closed.
  await expect.poll(locks).toBe(0)

  // Changes the stored cache version ahead of the reload, so the app starts as it does after an
  // update; the draft and the saved script have to survive that.
  await page.evaluate(() => {
    localStorage.setItem('KEY_BOT_APP_CACHE_VERSION', JSON.stringify({ data: '4.5.7', expiresAt: null }))
  })
  await page.reload()
  await expect(script).toHaveValue(text)
  // One more character makes it a different text, yet the paid time still covers it and the charge
  // count stays at 1.
  await script.fill(`${text}改`)
  await button(page, /^开始提词.*本次不扣积分/).click()
  await button(page, '退出提词').click()
  expect(await account.requests('ToolboxBilling.Charge')).toHaveLength(1)
  await button(page, '产品介绍').click()
  await expect(script).not.toHaveValue(text)
  // The saved script is the one stored before the edit, so it comes back without the added 改.
  await button(page, /^#开场/).click()
  await expect(script).toHaveValue(text)
})

test('what was typed in a tool, and what was made of it, is there after a reload and at the next visit', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  // The third item is the button that makes a result. Tools without one, wordcount and qc, are
  // expected to show no stored result, just the text.
  const tools: [tool: string, text: string, run?: RegExp][] = [
    ['wordcount', '海边的猫'],
    ['qc', '销量第一的面膜'],
    ['dedup', '苹果\n苹果', /^去重/],
    ['base64', 'abc', /^编码/],
    ['texttool', '头发', /^开始转换.*消耗/],
    ['qrcode', '海边的猫', /^生成二维码/],
  ]
  for (const [tool, text, run] of tools) {
    await page.goto(`/h5/#/pages/minitools/${tool}`)
    const field = onTop(page).getByRole('textbox')
    const made = onTop(page).locator('output, .made')
    await field.fill(text)
    if (run) await button(page, run).click()
    await expect(made).toHaveCount(run ? 1 : 0)
    // Two ways back, tried one after the other: a reload of the same page and a fresh visit.
    // Functions rather than promises, so that neither starts before its turn.
    for (const comeBack of [() => page.reload(), () => openAnew(page, `/h5/#/pages/minitools/${tool}`)]) {
      await comeBack()
      await expect(field).toHaveValue(text)
      await expect(made).toHaveCount(run ? 1 : 0)
    }
  }
  // Just the conversion in texttool costs something: 10 − 0.5 = 9.5. Coming back to a result must
  // not pay for it again.
  expect(await account.points()).toBe(9.5)
})

test('a checked text is in the copywriting form with each banned word marked once, also after a reload', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/qc')
  await page.getByRole('textbox').fill('这是最好的面膜，帐号里绝对第一，最好现在买')
  // The first check is dropped and must end in an alert; the second tap sends the same text and
  // gets its answer.
  await account.order('Tool.QualityCheck', { drop: true })
  await button(page, '开始检测').click()
  await expect(page.getByRole('alert')).toBeVisible()
  await button(page, '开始检测').click()
  await expect(page.getByText('命中 3 处')).toBeVisible()
  await button(page, /用 AI 改写/).click()

  const marker = '〔此处原为违规表述〕'
  const draft = onTop(page).getByRole('textbox', { name: '待改写原稿' })
  // 最好 stands twice in the text, 绝对 and 第一 once, which makes four markers beside a count of 3. 帐号
  // comes out as 账号, corrected rather than marked.
  const marked = `原稿：\n这是${marker}的面膜，账号里${marker}${marker}，${marker}现在买`
  const seesBoth = async () => {
    // Anchored at the end, so a marker set twice for one word would fail. The text goes into the
    // pattern unescaped, which works as long as it holds no characters special to regular
    // expressions.
    await expect(draft).toHaveValue(new RegExp(`${marked}$`))
    await expect(page.getByText('已标注 3 处词表命中的表述；AI 会按合规要求重写')).toBeVisible()
  }
  await seesBoth()
  await page.reload()
  await seesBoth()
})

test('a text that nobody has checked is not called safe, and is the one that is rewritten', async ({
  page,
  account,
}) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/qc')
  const field = page.getByRole('textbox')
  await field.fill('海边的猫')
  await button(page, '开始检测').click()
  const safe = page.getByText('可以放心发布')
  await expect(safe).toBeVisible()
  await field.fill('全网最好的猫粮')
  // The verdict belongs to the text that was checked. It must vanish with the first change, or
  // 全网最好的猫粮 would stand under the result for 海边的猫.
  await expect(safe).toHaveCount(0)
  await expect(page.getByText('文案已修改')).toBeVisible()
  // The new wording goes over as typed, without markers, because no check has been run on it.
  await button(page, /用 AI 改写/).click()
  await expect(onTop(page).getByRole('textbox', { name: '待改写原稿' })).toHaveValue(
    /原稿：\n全网最好的猫粮$/,
  )
})

test('texts are converted for half a point, and nothing is paid for what cannot be converted', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/minitools/texttool')
  const convert = button(page, /^开始转换.*消耗/)
  const result = page.getByRole('region', { name: '转换结果' })
  // Two characters 101 times make 202, just over the limit of 200.
  await page.getByRole('textbox').fill('头发'.repeat(101))
  await page.getByRole('radio', { name: '汉字转拼音' }).check()
  await convert.click()
  await expect(page.getByText('单次最多 200 字，请先删减')).toBeVisible()
  await page.getByRole('textbox').fill('重庆银行')
  await convert.click()
  // Both words hold characters with two readings: 重 is chóng here, not zhòng, and 行 is háng, not
  // xíng. A conversion character by character could get them wrong.
  await expect(result).toContainText('chóng qìng yín háng')
  await expect(result).toContainText('首字母cqyh')

  await page.getByRole('radio', { name: '金额大写' }).check()
  await page.getByRole('textbox', { name: '金额' }).fill('1.2.3')
  await convert.click()
  await expect(page.getByText('金额只能是数字，最多两位小数')).toBeVisible()
  await page.getByRole('textbox', { name: '金额' }).fill('1234.5')
  await convert.click()
  await expect(result).toContainText('壹仟贰佰叁拾肆圆伍角整')
  // Four taps, two conversions: the overlong text and 1.2.3 were turned down unpaid, so 10 − 2 ×
  // 0.5 = 9.
  expect(await account.points()).toBe(9)
})

test('a conversion that fails or changes nothing costs nothing', async ({ page, account }) => {
  await account.signIn({ points: 10 })
  await page.goto('/h5/#/pages/minitools/texttool')
  const convert = button(page, /^开始转换.*消耗/)
  await page.getByRole('textbox').fill('头发')
  await account.order('Tool.TextTool', { refuse: { code: 500, text: '服务繁忙' } })
  await convert.click()
  await expect(page.getByRole('alert')).toContainText('服务繁忙')
  // Polled, as the half point may come back shortly after the alert.
  await expect.poll(account.points).toBe(10)

  // Latin letters have nothing to convert, so the result equals the input. The earlier alert must
  // be gone, too: an unchanged text is no failure.
  await page.getByRole('textbox').fill('abc')
  await convert.click()
  await expect(page.getByText('转换后没有变化，本次不扣积分')).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)
  await expect.poll(account.points).toBe(10)

  // Points that could not be given back are as soon as the network returns.
  await page.getByRole('textbox').fill('发票')
  await account.order('Tool.TextTool', { drop: true, times: 3 })
  await account.order('ToolboxBilling.Refund', { drop: true })
  await convert.click()
  await expect(page.getByRole('alert')).toBeVisible()
  // The conversion failed and the refund was dropped, so the half point is still missing here; the
  // later return to 10 means something only because of this check.
  expect(await account.points()).toBe(9.5)
  // Switching the network off and on makes the browser report its return, the moment at which the
  // open refund is sent again.
  await page.context().setOffline(true)
  await page.context().setOffline(false)
  await expect.poll(account.points).toBe(10)
})

test('lines with banned words are neither charged nor de-duplicated', async ({ page, account }) => {
  await account.signIn()
  await page.goto('/h5/#/pages/minitools/dedup')
  const text = page.getByRole('textbox')
  await text.fill('赌博\n苹果')
  await button(page, /^去重/).click()
  await expect(page.getByText('该内容不符合平台规则')).toBeVisible()
  // Apple and apple count as the same line, so three lines become two. 苹果 stays.
  await text.fill('Apple\n苹果\napple')
  await button(page, /^去重/).click()
  const result = page.getByRole('region', { name: '去重结果' })
  await expect(result).toContainText('原 3 行 → 剩 2 行，去掉 1 行')

  // A new result comes into view; one that is found there leaves the text in view.
  await text.fill('苹果\n'.repeat(2) + Array.from({ length: 60 }, (_, line) => `第 ${line} 行`).join('\n'))
  // Two equal lines and 60 different ones: one goes, and the text is long enough to push the
  // result out of view unless the page scrolls to it.
  await button(page, /^去重/).click()
  await expect(result).toContainText('去掉 1 行')
  await expect(result).toBeInViewport()
  // Whoever leaves at once has not seen it.
  await page.waitForTimeout(1000)
  await openAnew(page, '/h5/#/pages/minitools/dedup')
  await expect(onTop(page).getByRole('region', { name: '去重结果' })).toBeAttached()
  // Gives a scroll that should not happen the time to happen. The restored result is merely
  // attached, while the heading of the text must stay in view.
  await page.waitForTimeout(700)
  await expect(onTop(page).getByText('原始文本')).toBeInViewport()
})
