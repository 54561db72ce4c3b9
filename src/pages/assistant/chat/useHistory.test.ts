/*
 * Checks which rounds come back after a reload, which survive calls that fail or come late, and
 * what a deletion removes. A further `launch` within a test plays the reload: the new app starts
 * with an empty view and has to rebuild it from what the phone kept and what is in `stored`. Most
 * checks therefore compare the view with the service, and wait for the service where a save runs
 * in the background.
 */
import { describe, expect, it, vi } from 'vitest'
import { type App, answer, answers, hasEnded, hasGoneOut, launch, sent, stored, talk } from './testing'

// Reduced motion makes the typewriter show all text at once, so no test depends on screen frames.
vi.stubGlobal('matchMedia', () => ({ matches: true }))

const inView = ({ store }: App) => store.rounds.map(({ question, reply }) => [question, reply])
const atService = () => stored.map(({ content }) => content)
/** The phone may end the app from now on. */
function hide() {
  // The event is dispatched synchronously, so the page counts as hidden just while its listeners
  // run. What they put off until later finds it visible again.
  const state = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  state.mockRestore()
}
/**
 * Handlers return this error, and the app then sees a call that got no answer. Whether the service
 * did its work is left open, as on a real network.
 */
const noAnswer = () => new TypeError('Failed to fetch')

describe('after a reload', () => {
  it('an answer is there as far as it had come, and can go on', async () => {
    const app = await launch()
    app.ask({ text: '写首诗' })
    await hasGoneOut()
    answer.say('海边')
    // The text must have reached the round before the app is hidden, or there would be nothing to
    // keep.
    await vi.waitFor(() => expect(app.store.rounds[0]!.reply).toBe('海边'))
    hide()

    const again = await launch()
    expect(await again.history.restoreLatest()).toBe(true)
    expect(inView(again)).toEqual([['写首诗', '海边']])
    // The first app never finished this round, so its save comes from the app that restored it.
    await vi.waitFor(() => expect(atService()).toEqual(['写首诗', '海边']))
    expect(again.goOn()).toBe(true)
    await hasGoneOut(2)
    // The quote has no "……" before it, because so short a reply is quoted whole.
    expect(sent('AIAssistant.ChatStream')[1]!.message).toContain('上一条回复最后写到：\n海边')

    // Also when only the service has it.
    const last = await launch()
    await last.history.restoreLatest()
    expect(last.store.rounds[0]).toMatchObject({ reply: '海边', outcome: 'cut' })
  })

  it('a question whose answer may have been paid is asked again only when the user agrees', async () => {
    const app = await launch()
    app.ask({ text: '写首诗' })
    // The question has gone out and no word has come back, so nobody can tell whether it was
    // charged.
    await hasGoneOut()
    hide()

    const again = await launch()
    await again.history.restoreLatest()
    const asked = again.answerModals(false)
    await again.regenerate(again.store.rounds[0]!)
    expect(asked).toHaveBeenCalledWith(expect.objectContaining({ title: '可能重复扣费' }))
    // Declining leaves no round running, and the same round can be asked again below.
    expect(again.store.running).toBeUndefined()
    again.answerModals(true)
    await again.regenerate(again.store.rounds[0]!)
    await hasGoneOut(2)
    again.cancel('stop')
  })

  it('the history brings the rounds before the last ones', async () => {
    const app = await launch()
    await talk(app, '一', '1')
    await talk(app, '二', '2')
    await vi.waitFor(() => expect(atService()).toHaveLength(4))
    // The latest history now holds two messages, which make one round. The earlier round appears
    // once the conversation is opened from the list.
    answers.set('AIAssistant.loadHistory', () => ({ history: stored.slice(-2) }))

    const again = await launch()
    await again.history.restoreLatest()
    expect(inView(again)).toEqual([['二', '2']])
    await again.history.loadList()
    await again.history.open(again.store.conversations[0]!)
    expect(inView(again)).toEqual([
      ['一', '1'],
      ['二', '2'],
    ])
  })

  it.each([
    { when: 'arrived, and only its answer was lost', arrives: true },
    { when: 'did not arrive', arrives: false },
  ])('an answer whose save $when is stored once', async ({ arrives }) => {
    const app = await launch()
    await talk(app, '一', '1')
    await vi.waitFor(() => expect(atService()).toHaveLength(2))
    // Both cases look the same to the app, a save without an answer. In the first, the two
    // messages are at the service all the same.
    answers.set('AIAssistant.saveConversation', ({ session_id }) => {
      const message = { session_id: String(session_id), created_at: '' }
      if (arrives)
        stored.push(
          { ...message, id: 3, role: 'user', content: '二' },
          { ...message, id: 4, role: 'assistant', content: '2' },
        )
      return noAnswer()
    })
    await talk(app, '二', '2', [{ type: 'truncated' }, { type: 'done' }])
    await vi.waitFor(() => expect(app.told()).toEqual(['历史保存未确认，请稍后查看']))
    // Saves work again from here, so the reload can store what is still missing.
    answers.clear()

    const again = await launch()
    await again.history.restoreLatest()
    expect(inView(again)).toEqual([
      ['一', '1'],
      ['二', '2'],
    ])
    // The messages put in above say nothing of the cut, so this has to come from what the phone
    // kept.
    expect(again.store.rounds[1]!.outcome).toBe('cut')
    // Four messages in both cases: what had arrived is not stored twice, and what had not is
    // stored now.
    await vi.waitFor(() => expect(atService()).toEqual(['一', '1', '二', '2']))
  })
})

describe('the conversation with the newest round opens first', () => {
  // An error before any text ends the round as "failed". Such a round is not stored at the
  // service, so the phone alone knows it.
  const refusal = [{ type: 'error', message: '服务繁忙' }]

  it('also when only the phone knows it', async () => {
    const app = await launch()
    await talk(app, '旧', '答')
    app.history.begin()
    // Sent as voice because the question before it was asked less than 800 ms ago.
    app.ask({ text: '新', fromVoice: true })
    await hasGoneOut(2)
    answer.send(...refusal)
    await hasEnded(app)

    const again = await launch()
    await again.history.restoreLatest()
    expect(inView(again)).toEqual([['新', '服务繁忙']])
    await again.history.loadList()
    // The phone's own conversation is listed with the service's, and first because its round is
    // newer. Its question and the failure text count as 2 messages.
    expect(again.store.conversations).toMatchObject([{ title: '新', messages: 2 }, { title: '未命名对话' }])

    const [own, old] = again.store.conversations
    expect(await again.history.open(old!)).toBe(true)
    expect(inView(again)).toEqual([['旧', '答']])
    expect(await again.history.open(own!)).toBe(true)
    expect(inView(again)).toEqual([['新', '服务繁忙']])
    // The service has never had this conversation. That it cannot be found there must count as
    // deleted, or the entry could not be removed.
    answers.set('AIAssistant.deleteConversation', () => ({ ret: 404, msg: '会话不存在' }))
    expect(await again.history.deleteConversation(own!)).toBe(true)
    expect(again.store.conversations).toHaveLength(1)
    expect(again.store.isEmpty).toBe(true)
  })

  it('and what was asked in vain is past once a later answer is stored', async () => {
    const app = await launch()
    await talk(app, '一', '1')
    app.ask({ text: '二', fromVoice: true })
    await hasGoneOut(2)
    answer.send(...refusal)
    await hasEnded(app)
    const before = await launch()
    await before.history.restoreLatest()
    expect(inView(before)).toEqual([
      ['一', '1'],
      ['二', '服务繁忙'],
    ])
    await talk(before, '三', '3')
    // Four and not six: the failed round between them was never stored.
    await vi.waitFor(() => expect(atService()).toHaveLength(4))

    const after = await launch()
    await after.history.restoreLatest()
    expect(inView(after)).toEqual([
      ['一', '1'],
      ['三', '3'],
    ])
  })
})

describe('what comes late or not at all', () => {
  it.each([
    {
      what: 'an old conversation',
      reply: () => ({ history: [{ role: 'user', content: '旧', session_id: 'old' }] }),
    },
    { what: 'a failure', reply: noAnswer },
  ])('leaves alone what the user has begun meanwhile: $what', async ({ reply }) => {
    // Holds the history back until `arrive` is called, by which time a new conversation is in
    // view.
    let arrive = () => {}
    const history = new Promise<object>((resolve) => (arrive = () => resolve(reply())))
    answers.set('AIAssistant.loadHistory', () => history)
    const app = await launch()
    // Not awaited yet, since it cannot finish before `arrive` is called.
    const restoring = app.history.restoreLatest()
    await talk(app, '新', '答')
    arrive()
    await restoring
    expect(inView(app)).toEqual([['新', '答']])
  })

  it('does not end an answer for a conversation that cannot be opened', async () => {
    const app = await launch()
    app.ask({ text: '去哪里' })
    await hasGoneOut()
    // Opening has to load the messages before it gives up the conversation in view. Here the load
    // fails, so the running answer must go on to its end.
    answers.set('AIAssistant.getConversationMessages', noAnswer)
    expect(await app.history.open({ id: 'old', title: '', messages: 2, updatedAt: '' })).toBe(false)
    expect(app.told()).toEqual(['历史加载失败，请重试'])
    answer.send({ type: 'text', content: '海边' }, { type: 'done' })
    await hasEnded(app)
    expect(inView(app)).toEqual([['去哪里', '海边']])
  })
})

describe('a deletion', () => {
  /** An answer is arriving, and its save takes a moment. */
  async function answering() {
    const app = await launch()
    await talk(app, '一', '1')
    await vi.waitFor(() => expect(atService()).toHaveLength(2))
    app.ask({ text: '二', fromVoice: true })
    await hasGoneOut(2)
    answer.say('2')
    // The round is still running here, with part of its answer in view and none of it stored.
    await vi.waitFor(() => expect(app.store.rounds[1]!.reply).toBe('2'))
    return app
  }

  it('of a running round takes both halves', async () => {
    const app = await answering()
    expect(await app.history.deleteRound(app.store.rounds[1]!)).toBe(true)
    expect(inView(app)).toEqual([['一', '1']])
    // Neither the question nor the partial answer may reach the service through a late save.
    expect(atService()).toEqual(['一', '1'])

    expect(await app.history.deleteRound(app.store.rounds[0]!)).toBe(true)
    // With its last round gone the conversation loses its id, so the next question starts a new
    // one.
    expect(app.store).toMatchObject({ isEmpty: true, conversationId: '' })
    expect(atService()).toEqual([])
  })

  it('of a running conversation leaves nothing that could come back', async () => {
    const app = await answering()
    const id = app.store.conversationId
    expect(await app.history.deleteConversation({ id, title: '', messages: 4, updatedAt: '' })).toBe(true)
    expect(atService()).toEqual([])
    // The reload shows that the phone has kept nothing of it either.
    const again = await launch()
    await again.history.restoreLatest()
    expect(inView(again)).toEqual([])
  })

  it('whose answer was lost is done all the same', async () => {
    const app = await launch()
    await talk(app, '一', '1')
    const round = await talk(app, '二', '2')
    // The service deletes and its answer gets lost. The deletion may report success just because
    // the messages are really gone.
    answers.set('AIAssistant.deleteMessage', () => {
      stored.splice(2)
      return noAnswer()
    })
    expect(await app.history.deleteRound(round)).toBe(true)
    expect(inView(app)).toEqual([['一', '1']])

    answers.set('AIAssistant.deleteConversation', () => {
      stored.splice(0)
      return noAnswer()
    })
    const conversation = { id: app.store.conversationId, title: '', messages: 2, updatedAt: '' }
    expect(await app.history.deleteConversation(conversation)).toBe(true)
    expect(inView(app)).toEqual([])
  })

  it('leaves what another phone has added', async () => {
    const app = await launch()
    const round = await talk(app, '一', '1')
    await vi.waitFor(() => expect(atService()).toHaveLength(2))
    const [question, reply] = stored
    // Two messages this app has never seen. They must survive the deletion, and they come into
    // view after it.
    stored.push({ ...question!, id: 8, content: '二' }, { ...reply!, id: 9, content: '2' })
    expect(await app.history.deleteRound(round)).toBe(true)
    expect(inView(app)).toEqual([['二', '2']])
  })

  it('that fails changes nothing', async () => {
    const app = await launch()
    const round = await talk(app, '一', '1')
    // Unlike the lost answers above, nothing is removed here, so both deletions must report
    // failure and leave the view as it was.
    answers.set('AIAssistant.deleteMessage', noAnswer)
    answers.set('AIAssistant.deleteConversation', noAnswer)
    expect(await app.history.deleteRound(round)).toBe(false)
    const conversation = { id: app.store.conversationId, title: '', messages: 2, updatedAt: '' }
    expect(await app.history.deleteConversation(conversation)).toBe(false)
    expect(app.told()).toEqual(['删除失败', '删除失败'])
    expect(inView(app)).toEqual([['一', '1']])
    expect(atService()).toEqual(['一', '1'])
  })
})
