/*
 * Plays through talks with the assistant as a user would, by keyboard and by voice, and checks
 * that answers survive lost connections, reloads, steps back and second tabs. What the screen
 * shows is only half of the proof: the tests also count the requests that reached the account and
 * the points left, since a question must be sent and paid once. `type` sends a question, `list` is
 * the conversation and `bar` the text field. Failures are ordered before the step that meets them,
 * and `account.speed` sets the pace of answers so that a test can step in halfway or get to the
 * end soon.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { chooseFiles, comeBack, onTop, openAbove, picture, signInByPhone, tap } from './steps'

const bar = (page: Page) => page.getByRole('textbox', { name: '输入消息' })
/**
 * The bar may stand ready for speech, with a keyboard button in place of the text field.
 * `isVisible` answers at once without waiting, so one of the two has to be on screen before it is
 * asked, or the click on the keyboard could be skipped too early.
 */
async function type(page: Page, text: string) {
  const keyboard = page.getByRole('button', { name: '键盘输入' })
  await expect(bar(page).or(keyboard)).toBeVisible()
  if (await keyboard.isVisible()) await keyboard.click()
  await bar(page).fill(text)
  await tap(page, '发送')
}
const assistant = '/h5/#/pages/assistant/index'
const openAssistant = (page: Page) => page.goto(assistant)
const list = (page: Page) => onTop(page).getByLabel('对话', { exact: true })

test('a long thought and a broken connection are each asked for and paid once', async ({ page, account }) => {
  await account.signIn({ points: 20 })
  await account.speed(3)
  // The clock has to be replaced before the page is opened, so that the timers the page sets are
  // the ones that `fastForward` moves. A minute then passes without the test waiting for it.
  await page.clock.install()
  await openAssistant(page)
  await tap(page, '朗读开关')
  await type(page, '请想很久')
  await expect(list(page)).toContainText('正在思考')
  await page.clock.fastForward(60_000)
  await expect(list(page)).toContainText('想先做哪一步？')

  await account.order('AIAssistant.ChatStream', { drop: 'answer' })
  await type(page, '还有呢')
  await expect(list(page)).toContainText('回复还没写完')
  await page.clock.fastForward(60_000)
  // One request for each of the two questions: the minute that went by after the break brought no
  // silent repeat, nor a second way round through `AIAssistant.chat`. At 1 point a question, 20
  // becomes 18, which leaves no room for a reading or a repeat.
  expect(await account.requests('AIAssistant.ChatStream')).toHaveLength(2)
  expect(await account.requests('AIAssistant.chat')).toHaveLength(0)
  expect(await account.points()).toBe(18)

  // The points were read before this tap, so the 18 says nothing about what going on with the
  // answer costs.
  await tap(page, '继续生成')
  await expect(list(page)).toContainText('接着说：')
  await expect(page.getByRole('button', { name: '继续生成' })).toHaveCount(0)
})

test('a first answer is there after a step back, and after a reload as far as it had come', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/toolbox/index')
  await openAbove(page, assistant)
  await type(page, '写一篇长文')
  await expect(list(page)).toContainText('海边的清晨')
  await tap(page, '返回')
  // The pace changes once the page has been left with the answer half written. The saved
  // conversation is the sign that the answer came to its end without its page, so it is awaited
  // before the assistant is opened again.
  await account.speed(5)
  await expect.poll(() => account.requests('AIAssistant.saveConversation')).toHaveLength(1)
  await openAssistant(page)
  await expect(list(page)).toContainText('本回答由 AI 生成')
  await expect(list(page)).not.toContainText('回复还没写完')

  // Slow again, so that the reload falls into the middle of the answer. The button to go on proves
  // that it was unfinished, and the unchanged count of two requests proves that the reload did not
  // ask anew.
  await account.speed(1)
  await tap(page, '新对话')
  await type(page, '再写一篇长文')
  await expect(list(page)).toContainText('橘猫')
  await page.reload()
  await expect(list(page)).toContainText('再写一篇长文')
  await expect(list(page)).toContainText('橘猫')
  await expect(page.getByRole('button', { name: '继续生成' })).toBeVisible()
  expect(await account.requests('AIAssistant.ChatStream')).toHaveLength(2)
  expect(await account.points()).toBe(18)
})

test('a link with a topic spends nothing, and a topic that was tapped is asked about at once', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/assistant/index?from=hot&topic=海边')
  await expect(page.getByText('已带入提问，确认后点发送')).toBeVisible()
  await expect(bar(page)).toHaveValue(/话题：海边/)
  expect(await account.requests('AIAssistant.ChatStream')).toHaveLength(0)

  // Both addresses differ only behind the #, and going from one to the other would not load a new
  // document. The blank page in between makes the next visit a fresh start.
  await page.goto('about:blank')
  await page.goto('/h5/#/pages/minitools/hot')
  await page.getByRole('button', { name: '一碗热汤面' }).click()
  await tap(page, /^问 AI 助手/)
  await expect(list(page)).toContainText('话题：一碗热汤面')
  await expect.poll(() => account.requests('AIAssistant.ChatStream')).toHaveLength(1)
})

test('a topic takes neither the place nor the picture of a question that waits to be sent', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/minitools/hot')
  await openAbove(page, assistant)
  await type(page, '你好')
  // The stop button is gone once the answer has ended. Only then is the next question written, so
  // that it is a draft and not part of a running exchange.
  await expect(page.getByRole('button', { name: '停止生成' })).toHaveCount(0)
  const own = '我想给奶奶拍一条生日视频，应该从哪里开始？'
  await bar(page).fill(own)
  await tap(page, '添加图片')
  await chooseFiles(page.getByText('相册图片'), picture('奶奶'))
  const chosen = page.getByRole('button', { name: '查看图片' })
  await expect(chosen).toBeVisible()

  await tap(page, '返回')
  await onTop(page).getByRole('button', { name: '一碗热汤面' }).click()
  await tap(page, /^问 AI 助手/)
  // The topic takes the bar, and the user's own text is set aside together with its picture, which
  // must not hang on to the topic.
  await expect(bar(page)).toHaveValue(/话题：一碗热汤面/)
  await expect(chosen).toHaveCount(0)
  // Neither gives way for good to the other.
  await tap(page, '恢复之前写的内容')
  // The button swaps the two drafts and does not use one up: the first tap brings back the user's
  // own text, the second the topic.
  await expect(bar(page)).toHaveValue(own)
  await tap(page, '恢复之前写的内容')
  await expect(bar(page)).toHaveValue(/话题：一碗热汤面/)
  // Until it is sent, also after a reload.
  await page.reload()
  await tap(page, '发送')
  // Sending the topic frees the bar, and the draft that was set aside comes back by itself,
  // picture included, although the page was reloaded in between.
  await expect(bar(page)).toHaveValue(own)
  await expect(chosen).toBeVisible()
  await expect.poll(() => account.requests('AIAssistant.ChatStream')).toHaveLength(2)
  // The first request was the greeting, so the second is the topic. It must not carry the picture
  // that belongs to the other draft.
  const [, asked] = await account.requests('AIAssistant.ChatStream')
  expect(JSON.stringify(asked)).not.toContain('.png')
})

test('a topic that comes during an answer waits for its end, and a refused question can be written otherwise', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/minitools/hot')
  await openAbove(page, assistant)
  await type(page, '写一篇长文')
  await tap(page, '返回')
  await onTop(page).getByRole('button', { name: '一碗热汤面' }).click()
  await tap(page, /^问 AI 助手 回答 1 积分/)
  // The long answer is still arriving, so the topic is only laid ready. It is not sent, and it
  // does not cut the answer off.
  await expect(page.getByText('已带入提问，回答完成后再发送')).toBeVisible()
  await tap(page, '停止生成')
  await bar(page).fill('')
  // The second half of a double tap does not count.
  await page.waitForTimeout(500)

  await type(page, '写一段违禁内容')
  await expect(list(page)).toContainText('请修改提示词后重试')
  // Sending had taken the text out of the bar, and the refusal puts it back, so that it can be
  // changed instead of written again.
  await expect(bar(page)).toHaveValue('写一段违禁内容')
})

test('an answer that begins without the history is not cut off by it when its user comes back', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  // The history is answered with a web page, so the question is asked while the earlier
  // conversation is unknown. The closing line further down shows that the answer still ran to its
  // end after the user came back.
  await account.order('AIAssistant.loadHistory', { html: true })
  await openAssistant(page)
  await type(page, '写一篇长文')
  await expect(list(page)).toContainText('海边的清晨')
  await comeBack(page)
  await expect(list(page)).toContainText('本回答由 AI 生成')
  await expect(list(page)).not.toContainText('回复还没写完')
})

test('an answer that arrives in one tab is left alone by another, which shows it too', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await openAssistant(page)
  await type(page, '写一篇长文')
  await expect(list(page)).toContainText('海边的清晨')

  // A page of the same context shares the sign-in and the storage of the first, as a second tab
  // does.
  const other = await page.context().newPage()
  await openAssistant(other)
  await expect(list(other)).toContainText('海边的清晨')
  // Checked before the end and after it: the second tab must not take an answer that another tab
  // is still receiving for a broken one. One save in all shows that the two tabs did not both
  // store it.
  await expect(list(other)).not.toContainText('回复还没写完')
  await expect(list(other)).toContainText('本回答由 AI 生成')
  await expect(list(other)).not.toContainText('回复还没写完')
  expect(await account.requests('AIAssistant.saveConversation')).toHaveLength(1)
  const text = await list(page).locator('.reply-text').innerText()
  await other.reload()
  // `innerText` follows the line breaks on screen and `textContent` does not, so both sides have
  // to be read in the same way to be comparable.
  await expect(list(other).locator('.reply-text')).toHaveText(text, { useInnerText: true })
})

test('a question that lacks the phone number still stands in the bar', async ({ page, account }) => {
  await account.signIn({ phone: '', points: 20 })
  await openAssistant(page)
  await type(page, '去哪里')
  await expect(page).toHaveURL(/bind-phone/)
  await page.goBack()
  await expect(bar(page)).toHaveValue('去哪里')
})

test('what lacks points leads to more, and a question is asked again with one tap after the purchase', async ({
  page,
  account,
}) => {
  // The one point pays for the first question. Reading its answer aloud and the second question
  // then each find 0 points, so both are short by 1.
  await account.signIn({ points: 1 })
  await openAssistant(page)
  await type(page, '去哪里')
  await tap(page, '朗读')
  await expect(page.getByText('还差 1 积分')).toBeVisible()
  await tap(page, '取消')
  await type(page, '然后呢')
  await expect(page.getByText('还差 1 积分')).toBeVisible()
  // Nobody pays to hear why there is no answer.
  await expect(page.getByRole('button', { name: '朗读', exact: true, includeHidden: true })).toHaveCount(1)
  await tap(page, '立即充值')
  await page.getByRole('radio', { name: '轻量套餐' }).check()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await page.frameLocator('iframe[title="支付"]').getByRole('button', { name: '确认支付' }).click()
  await tap(page, '知道了')
  // The question that failed is the last one in the list. The new answer quotes it, which proves
  // that it was asked again without being typed.
  await onTop(page).getByRole('button', { name: '重新生成' }).last().click()
  await expect(list(page)).toContainText('关于「然后呢」')
})

test('an answer leads to a studio and back, and its user knows where the job is', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 100 })
  await openAssistant(page)
  await type(page, '画一只海边的猫')
  await tap(page, '前往创作')
  await expect(page.getByRole('textbox', { name: '图片描述' })).toHaveValue('画一只海边的猫')
  await tap(page, /立即生成/)
  await expect(page.getByText('任务已提交，可在作品中查看')).toBeVisible()
  await expect(list(page)).toContainText('画一只海边的猫')
  expect(await account.requests('Video.Create')).toHaveLength(1)
})

test('a list that was pulled up stays in its place while an answer arrives, and follows again at its end', async ({
  page,
  account,
}) => {
  await account.signIn()
  // Forty paragraphs make the list longer than the screen. A shorter one could not be pulled up at
  // all.
  const earlier = { id: 1, session_id: 'earlier', role: 'assistant', content: '海边的清晨\n\n'.repeat(40) }
  await account.order('AIAssistant.loadHistory', { answer: { history: [earlier] } })
  await openAssistant(page)
  await expect(list(page)).toBeVisible()
  await type(page, '写一篇长文')
  const place = () => list(page).evaluate(({ scrollTop }) => scrollTop)
  // `scrollTop` can be a fraction while the two heights are whole numbers, so the end may come out
  // as 2000 - 1399.6 - 600 = 0.4. Rounding makes that 0.
  const below = () =>
    list(page).evaluate((box) => Math.round(box.scrollHeight - box.scrollTop - box.clientHeight))
  // Touches go through the DevTools protocol, which ties this test to Chromium. With no points
  // given, `touch` sends an empty list, as the end of a touch requires.
  const device = await page.context().newCDPSession(page)
  const touch = (type: string, ...touchPoints: { x: number; y: number }[]) =>
    device.send('Input.dispatchTouchEvent', { type: type as 'touchMove', touchPoints })
  // The way is cut into quarters, so a drag from 300 to 450 passes 337.5, 375 and 412.5, as a
  // finger would, and does not leap.
  async function drag(from: number, to: number) {
    await touch('touchStart', { x: 200, y: from })
    for (const part of [0.25, 0.5, 0.75, 1])
      await touch('touchMove', { x: 200, y: from + (to - from) * part })
    await page.waitForTimeout(200) // A finger that flies off would leave the list in motion.
    await touch('touchEnd')
  }

  await expect(list(page)).toContainText('写一篇长文')
  expect(await below()).toBe(0)
  await drag(300, 450)
  const pulledTo = await place()
  // The finger moved 150 pixels, so a distance of more than 250 has to come from text that arrived
  // below. The place itself must not have changed by a pixel meanwhile.
  await expect.poll(below).toBeGreaterThan(250)
  expect(await place()).toBe(pulledTo)

  await drag(600, 100)
  const back = await place()
  // After the drag back to the end no finger is on the list, so if the place still grows, the list
  // is following the answer again.
  await expect.poll(place).toBeGreaterThan(back)
  expect(await below()).toBe(0)
})

test('a long reply is read aloud, stopped in the middle and heard again for nothing', async ({
  page,
  account,
}) => {
  await account.signIn({ points: 20 })
  await account.speed(3)
  await openAssistant(page)
  await type(page, '写一篇长文')
  // Nobody asked for the reading: it starts by itself and is stopped here. Hearing it again sends
  // no second `SpeakStream`, and 20 less one point for the question and one for the reading is 18.
  await tap(page, '停止朗读')
  await tap(page, '朗读')
  await expect(list(page).getByRole('button', { name: '停止朗读' })).toBeVisible()
  expect(await account.requests('AIAssistant.SpeakStream')).toHaveLength(1)
  expect(await account.points()).toBe(18)
})

test('a question is spoken while the button is held', async ({ page, account }) => {
  await account.signIn()
  await openAssistant(page)
  await page.getByRole('button', { name: '按住 说话' }).hover()
  // A click would let go at once. Pressing and releasing apart keeps the button held until the
  // counter shows two seconds of speech.
  await page.mouse.down()
  await expect(page.getByText('00:02')).toBeVisible()
  await page.mouse.up()
  await expect(list(page)).toContainText('帮我画一只海边的猫')
  await expect.poll(() => account.requests('AIAssistant.ChatStream')).toHaveLength(1)
  const [question] = await account.requests('AIAssistant.ChatStream')
  expect(question!.body).toMatchObject({ message: '帮我画一只海边的猫' })
})

test('speech that is not recognised is tried again without a second word, or given up at once', async ({
  page,
  account,
}) => {
  await account.signIn()
  await openAssistant(page)
  const hold = page.getByRole('button', { name: '按住 说话' })
  async function speak() {
    await hold.hover()
    await page.mouse.down()
    await expect(page.getByText('00:02')).toBeVisible()
    await page.mouse.up()
  }
  // Two minutes are far longer than the test needs, so the recognition is surely still open when
  // it is given up. No question may follow from it.
  await account.order('SpeechToText.transcribe', { delay: 120_000 })
  await speak()
  await expect(page.getByText('识别完会自动发送')).toBeVisible()
  await tap(page, '取消识别')
  await expect(hold).toBeVisible()
  expect(await account.requests('AIAssistant.ChatStream')).toHaveLength(0)

  // The orders are used in turn: the first try gets no answer, the second a web page, and the
  // third goes through. `speak` runs only once, so the retries must use the speech already
  // recorded.
  await account.order('SpeechToText.transcribe', { drop: true })
  await account.order('SpeechToText.transcribe', { html: true })
  await speak()
  await tap(page, '再试一次')
  await tap(page, '再试一次')
  await expect(list(page)).toContainText('帮我画一只海边的猫')
})

test('a double tap asks once, and text that was not sent outlives a step back', async ({ page, account }) => {
  await account.signIn({ points: 20 })
  await page.goto('/h5/#/pages/toolbox/index')
  await openAbove(page, assistant)
  await tap(page, '键盘输入')
  await bar(page).fill('先做哪一步')
  await page.getByRole('button', { name: '发送', exact: true }).dblclick()
  await expect(list(page)).toContainText('想先做哪一步？')
  expect(await account.requests('AIAssistant.ChatStream')).toHaveLength(1)

  await bar(page).fill('写到一半')
  await tap(page, '返回')
  await openAssistant(page)
  await expect(bar(page)).toHaveValue('写到一半')
})

test('the history tells when it could not be had, and the last conversation is no longer offered below a new one', async ({
  page,
  account,
}) => {
  // The number is fixed because the sign-in further down uses it again and has to lead to the same
  // account, where the conversation is.
  await account.signIn({ points: 20, phone: '13900001111' })
  await openAssistant(page)
  await type(page, '去哪里')
  await expect.poll(() => account.requests('AIAssistant.saveConversation')).toHaveLength(1)
  await account.order('AIAssistant.listConversations', { html: true, times: 2 })
  await page.reload()
  await expect(page.getByText('继续上次的对话？')).toBeVisible()

  await tap(page, '对话历史')
  // A history that could not be fetched must not be passed off as an empty one.
  await expect(page.getByText('还没有对话记录')).toHaveCount(0)
  await tap(page, '重新加载')
  await expect(page.getByText('共 1 个会话')).toBeVisible()
  await tap(page, '关闭')

  // The session ends just as the history is opened. After the sign-in the history is there without
  // another tap on its button.
  await account.order('AIAssistant.listConversations', { expire: true })
  await tap(page, '对话历史')
  await signInByPhone(page, account, '13900001111')
  await expect(page.getByText('共 1 个会话')).toBeVisible()
  await tap(page, '关闭')
  await type(page, '然后呢')
  await expect(list(page)).toContainText('关于「然后呢」')
  await expect(page.getByText('继续上次的对话？')).toHaveCount(0)
})

test('the home page fetches nothing of the assistant', async ({ page, account }) => {
  await account.signIn()
  const scripts: string[] = []
  // The listener is set before the page is opened, or the first requests would be missed. It notes
  // the address of every request, not of scripts alone.
  page.on('request', (request) => scripts.push(request.url()))
  await page.goto('/h5/')
  // The last of what it fetches ahead.
  await expect.poll(() => scripts.some((url) => /assets\/user-.*js$/.test(url))).toBe(true)
  // Comparing with an empty list, and not just counting, makes a failure name the addresses that
  // were fetched.
  expect(scripts.filter((url) => url.includes('assistant'))).toEqual([])
})
