/*
 * Runs questions through a launched app and checks three sides of the outcome: the rounds in the
 * store, the requests that were sent and the messages stored at the service. A test asks, waits
 * until the question has gone out, plays the stream's events through `answer` and waits for the
 * round to end. Where a call needs another result, a handler is put into `answers` before that
 * call is made.
 */
import { describe, expect, it, vi } from 'vitest'
import { type App, answer, answers, hasEnded, hasGoneOut, launch, sent, stored, talk } from './testing'

// Nobody watches the answers grow: all that has arrived is there at once.
vi.stubGlobal('matchMedia', () => ({ matches: true }))

const text = (content: string) => ({ type: 'text', content })
const done = { type: 'done' }

describe('what a round leaves', () => {
  const brokenOff = '回复连接中断，请稍后再试'
  // The message is itself JSON. Where the service refuses before a word, the round must show the
  // inner text 积分不足 and not the braces.
  const error = { type: 'error', code: 402, message: '{"message":"积分不足"}' }
  const refusal = { type: 'text', content: '换个话题吧', moderated: 1 }

  // What has arrived decides: with some text the round is "complete" or "cut" and keeps it,
  // without any it is "failed", "lost" or "stopped" and shows a reason instead. An answer taken
  // back is the exception, since its text gives way to the refusal.
  it.each<{ when: string; events?: object[]; next?: (app: App) => unknown; outcome: string; reply: string }>([
    {
      when: 'the answer is complete',
      events: [text('海'), text('边'), done],
      outcome: 'complete',
      reply: '海边',
    },
    {
      when: 'the answer is too long',
      events: [text('海'), { type: 'truncated' }, done],
      outcome: 'cut',
      reply: '海',
    },
    {
      when: 'the connection breaks',
      events: [text('海')],
      next: answer.breakOff,
      outcome: 'cut',
      reply: '海',
    },
    { when: 'the answer just ends', events: [text('海')], next: answer.end, outcome: 'cut', reply: '海' },
    { when: 'the service fails halfway', events: [text('海'), error], outcome: 'cut', reply: '海' },
    {
      when: 'the user stops it',
      events: [text('海')],
      // A stop by the user counts as "complete", so `goOn` does not offer to continue it. It
      // accepts "cut" alone.
      next: (app) => app.cancel('stop'),
      outcome: 'complete',
      reply: '海',
    },
    {
      when: 'the user begins another conversation',
      events: [text('海')],
      next: (app) => app.history.begin(),
      outcome: 'cut',
      reply: '海',
    },
    {
      when: 'the answer is taken back',
      events: [text('海'), refusal],
      outcome: 'refused',
      reply: '换个话题吧',
    },
    { when: 'nothing was said', events: [done], outcome: 'failed', reply: '暂时没有获得回复，请稍后重试' },
    { when: 'the service refuses', events: [error], outcome: 'failed', reply: '积分不足' },
    {
      when: 'the connection breaks before a word',
      next: answer.breakOff,
      outcome: 'lost',
      reply: brokenOff,
    },
    {
      when: 'the user stops it before a word',
      next: (app) => app.cancel('stop'),
      outcome: 'stopped',
      reply: '已停止生成',
    },
  ])('$outcome when $when', async ({ events = [], next, outcome, reply }) => {
    const app = await launch()
    app.ask({ text: '去哪里' })
    // Held from here on, so the checks stay with this round even when another conversation comes
    // into view.
    const [round] = app.store.rounds
    await hasGoneOut()
    answer.send(...events)
    // The text has to be in the round before the next step. A stop that overtook it would end as
    // "stopped" and not as "complete".
    if (next && events.length) await vi.waitFor(() => expect(round!.reply).toBe('海'))
    next?.(app)
    await hasEnded(app)
    expect(round).toMatchObject({ question: '去哪里', outcome, reply, shown: reply.length })

    const isAnswer = outcome === 'complete' || outcome === 'cut'
    // `end` starts the save without waiting for it, so the messages may turn up after the round
    // has ended.
    await vi.waitFor(() =>
      expect(stored.map(({ content }) => content)).toEqual(isAnswer ? ['去哪里', reply] : []),
    )
    // A broken stream must not lead to a second request, which could be charged again. The plain
    // call is for the case where no stream can be opened.
    expect(sent('AIAssistant.ChatStream')).toHaveLength(1)
    expect(sent('AIAssistant.chat')).toHaveLength(0)
  })

  it.each([
    { how: 'stop', outcome: 'stopped' },
    { how: 'leave', outcome: 'unsent' },
  ] as const)('a question that has not gone out after a "$how" is $outcome', async ({ how, outcome }) => {
    // The promise runs its executor at once, so `pass` is the real one before the question is
    // asked.
    let pass = () => {}
    const verdict = new Promise<object>((resolve) => (pass = () => resolve({})))
    answers.set('Content.CheckText', () => verdict)
    const app = await launch()
    app.ask({ text: '去哪里' })
    await vi.waitFor(() => expect(sent('Content.CheckText')).toHaveLength(1))
    // The round ends while its check is still pending. When the check then passes, `send` finds
    // the round no longer running and returns before it opens a stream.
    app.cancel(how)
    pass()
    // Leaves `send` time to get past the check. Without it, a missing request would prove nothing.
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(app.store.rounds).toMatchObject([{ outcome }])
    expect(sent('AIAssistant.ChatStream')).toHaveLength(0)
  })

  it('a question that must not be asked does not go out', async () => {
    // The call itself succeeds with 200. It is the inner code that refuses the question, and its
    // message becomes the reply.
    answers.set('Content.CheckText', () => ({ ret: 200, code: 2001, msg: '内容违规' }))
    const app = await launch()
    app.ask({ text: '违禁' })
    await hasEnded(app)
    expect(app.store.rounds).toMatchObject([{ outcome: 'refused', reply: '内容违规' }])
    expect(sent('AIAssistant.ChatStream')).toHaveLength(0)
  })
})

describe('a question is taken', () => {
  it('once, and given back until the answer is there', async () => {
    const app = await launch()
    expect(app.ask({ text: ' \n' })).toBe(false)
    expect(app.ask({ text: '', media: [{ type: 'image', url: 'https://a.b/1.png' }] })).toBe(true)
    // Voice is spared the 800 ms spacing, but not the rule that one round runs at a time.
    expect(app.ask({ text: '在吗', fromVoice: true })).toBe(false)
    await hasGoneOut()
    answer.send(text('在'), done)
    await hasEnded(app)

    // Less than 800 ms have passed since the picture was asked about, so typed text is given back
    // while voice goes through.
    expect(app.ask({ text: '太快' })).toBe(false)
    expect(app.ask({ text: '说得快', fromVoice: true })).toBe(true)
    expect(app.store.rounds.map(({ question }) => question)).toEqual(['', '说得快'])
    app.cancel('stop')
  })

  it.each([
    { from: 'who has no phone number yet', user: { id: 1 }, page: 'pages/user/bind-phone' },
    { from: 'who is not signed in', user: null, page: 'pages/user/login' },
  ])('only later from somebody $from', async ({ user, page }) => {
    const app = await launch(user)
    expect(app.ask({ text: '去哪里' })).toBe(false)
    // Login and phone number are checked before the round is made, so nothing is left in the
    // conversation.
    expect(app.store.isEmpty).toBe(true)
    expect(app.topPage()).toBe(page)
  })

  it('at once, and goes out when the answer before it is stored', async () => {
    let confirm = () => {}
    const app = await launch()
    answers.set(
      'AIAssistant.saveConversation',
      ({ session_id }) => new Promise((resolve) => (confirm = () => resolve({ session_id }))),
    )
    await talk(app)
    app.ask({ text: '还有呢', fromVoice: true })
    expect(app.store.rounds.at(-1)).toMatchObject({ question: '还有呢', outcome: 'asked' })
    // `confirm` does nothing until the save has been requested, so this wait has to come before it
    // is called.
    await vi.waitFor(() => expect(sent('AIAssistant.saveConversation')).toHaveLength(1))
    // The new round is in view but unsent: `send` waits for the save, for 8 seconds at most.
    expect(sent('AIAssistant.ChatStream')).toHaveLength(1)
    confirm()
    await hasGoneOut(2)
    app.cancel('stop')
  })
})

it('an answer that was cut short goes on, and a failed question is asked again', async () => {
  const app = await launch()
  // Of 130 characters and a line break, the request to go on quotes the last 120 after "……",
  // without the break.
  await talk(app, '写首诗', `${'海'.repeat(130)}\n`, [{ type: 'truncated' }, done])
  expect(app.goOn()).toBe(true)
  await hasGoneOut(2)
  answer.send({ type: 'error', code: 402, message: '积分不足' })
  await hasEnded(app)
  expect(app.store.rounds.at(-1)).toMatchObject({ outcome: 'failed', errorCode: 402 })

  app.regenerate(app.store.rounds.at(-1)!)
  await hasGoneOut(3)
  answer.send(text('完'), done)
  await hasEnded(app)
  const [, first, second] = sent('AIAssistant.ChatStream')
  expect(first!.message).toMatch(/^请继续接着我上一条回复写下去.*\n\n上一条回复最后写到：\n……海{120}$/s)
  // A round asked again takes with it the rounds before it, not itself. The failed attempt
  // therefore leaves no trace in the second request.
  expect(second).toEqual(first)
  expect(app.goOn()).toBe(false)
})

it('where no stream can be sent, the answer comes as a whole', async () => {
  answers.set('AIAssistant.chat', () => ({
    reply: '海边',
    action: 'redirect_prefill',
    data: { route: '/a' },
  }))
  const app = await launch()
  const { streamState } = await import('@/service/sse')
  streamState.streamBridgeUnavailable = true
  app.ask({ text: '去哪里' })
  await hasEnded(app)
  expect(app.store.rounds).toMatchObject([
    { outcome: 'complete', reply: '海边', actionData: { route: '/a' } },
  ])
  // The history travels as JSON text, so a first question sends "[]" and not an empty list.
  expect(sent('AIAssistant.chat')).toMatchObject([{ message: '去哪里', history: '[]' }])
})

it('what an answer costs is taken off the points', async () => {
  // Amounts arrive as text. No price for reading aloud is given, so it counts as 0 and `ttsFree`
  // becomes true.
  answers.set('AIAssistant.getChatCost', () => ({ chat_cost: '1.5', balance: '2', chat_free: 0 }))
  const app = await launch()
  const { chatCost, fetchChatCost } = await import('./useChatCost')
  await Promise.all([fetchChatCost(), fetchChatCost()])
  expect(sent('AIAssistant.getChatCost')).toHaveLength(1)
  expect(chatCost).toMatchObject({ chatCost: 1.5, chatFree: false, ttsFree: true, loaded: true })
  const round = await talk(app, '去哪里', '海边', [{ type: 'points', cost: '1.5' }, done])
  expect(round.cost).toBe(1.5)
  // The balance falls from 2 by 1.5, without asking the service again.
  expect(chatCost.balance).toBe(0.5)
})
