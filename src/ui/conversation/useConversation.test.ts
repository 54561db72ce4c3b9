/*
 * Plays through a conversation with fake timers and a service whose answers the test releases by
 * hand. `open` mounts the composable in a small app on the top page and collects one resolver for
 * each load, so a test decides which answer arrives before or after a message is sent. Time moves
 * only through `pass`, which also lets pending promises go on. The tests then compare the
 * messages, the draft, the toasts and the calls to the service.
 */
import { createApp, h } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/service/http'
import { toast } from '@/service/http/testing'
import { useUserStore } from '@/service/user'
import { pageStack } from '@/shell/pages'
import { providePage } from '@/shell/pages/hooks'
import { type Message, useConversation } from './useConversation'

type Answer = { messages: Message[] }
const said = (...texts: string[]): Answer => ({ messages: texts.map((text) => ({ from: 'user', text })) })

/** A conversation on the page in view, whose service answers when the test says so. */
function open() {
  // Without a login `look` returns before it loads, and there would be no resolver to answer.
  useUserStore().setToken('anna')
  const page = pageStack.top!
  // Resolvers in the order in which `load` was called: index 0 belongs to the first look, and
  // later ones to polls, to the look after a message, or to the search for a lost one.
  const answers: ((answer: Answer | Promise<Answer>) => void)[] = []
  const load = vi.fn(() => new Promise<Answer>((resolve) => answers.push(resolve)))
  const send = vi.fn(async (_text: string) => {})
  let conversation!: ReturnType<typeof useConversation<Answer>>
  // A child of the app below, so that `providePage` has run in the parent's setup before
  // `useConversation` asks for its page.
  const Talk = {
    setup() {
      conversation = useConversation({ load, send, every: 10_000 })
      return () => null
    },
  }
  const app = createApp({
    setup() {
      providePage(page)
      return () => h(Talk)
    },
  })
  app.mount(document.createElement('div'))
  pageStack.setReady(page)
  const texts = () => conversation.answer.value?.messages.map(({ text }) => text)
  // Spreading keeps the state live, since the members are refs, a reactive object and functions,
  // not copied values.
  return { ...conversation, answers, load, send, texts }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())
/**
 * Even with 0 milliseconds this runs the timers that are due and the promise callbacks, which
 * `await` alone would not do for faked timers.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

it('an answer from before a message was sent does not take it away again', async () => {
  const { answers, say, texts, draft } = open()
  answers[0]!(said('一'))
  // Lets the first answer in and reaches the next poll, which leaves a second load open.
  await pass(10_000)
  draft.text = '二'
  void say()
  await pass()
  // This load began as run 2. Sending raised the count to 3 and the look after it to 4, so the
  // answer is dropped. Otherwise "二" would vanish until the next look.
  answers[1]!(said('一'))
  await pass()
  expect(texts()).toEqual(['一', '二'])
  // The third load was asked after the message had gone out, so its answer may replace the list.
  answers[2]!(said('一', '二', '三'))
  await pass()
  expect(texts()).toEqual(['一', '二', '三'])
})

it('only what was sent leaves the field', async () => {
  const { answers, say, send, draft } = open()
  // An empty conversation is still an answer. `say` does nothing until there is one.
  answers[0]!(said())
  await pass()
  draft.text = '我的问题'
  // `say` ends only after its closing look, and nobody answers that load here. The race goes on as
  // soon as the sending itself is through.
  await Promise.race([say('如何申请退款'), pass()])
  expect(draft.text).toBe('我的问题')

  let arrive!: () => void
  send.mockReturnValueOnce(new Promise<void>((resolve) => (arrive = resolve)))
  void say()
  void say()
  // Typed while the message is on its way. The draft is then "我的问题还有", and only the four
  // characters that were sent are cut from its start.
  draft.text += '还有'
  arrive()
  await pass()
  expect(draft.text).toBe('还有')
  // The second of the two quick calls finds `isSending` set and sends nothing.
  expect(send.mock.calls).toEqual([['如何申请退款'], ['我的问题']])

  // An ordinary refusal, without the mark of a lost answer: the text stays in the draft and the
  // service's own words are shown.
  send.mockRejectedValueOnce(new ApiError('内容过短'))
  void say()
  await pass()
  expect(draft.text).toBe('还有')
  expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ title: '内容过短' }))
})

// The conversation already holds one "一", and the lost message says the same. Finding the text
// proves nothing, so the number of equal messages decides: two against one before means it
// arrived, one against one means it did not.
it.each([
  { when: 'has arrived', latest: () => said('一', '一'), left: '', tells: [] },
  { when: 'has not arrived', latest: () => said('一'), left: '一', tells: ['发送失败，请重试'] },
  {
    when: 'cannot be looked for',
    // Made inside a function, so that the promise is rejected only once the test hands it over,
    // and not while the table is built.
    latest: () => Promise.reject(new ApiError('网络中断')),
    left: '一',
    tells: ['网络中断，消息可能已发送，请先查看消息，再决定是否重试'],
  },
])('a message whose answer was lost is sent again only if need be: it $when', async (lost) => {
  const { answers, say, send, draft } = open()
  answers[0]!(said('一'))
  await pass()
  send.mockRejectedValueOnce(new ApiError('网络中断', { isAnswerLost: true }))
  draft.text = '一'
  void say()
  await pass()
  // Until it is known, another tap sends nothing.
  void say()
  // The second load is the one that looks for the lost message. It starts without waiting for a
  // poll.
  answers[1]!(lost.latest())
  await pass()
  expect(send).toHaveBeenCalledOnce()
  expect(draft.text).toBe(lost.left)
  // Compares the whole list of toasts, so a message that did arrive must not report any failure.
  expect(toast.mock.calls.map(([{ title }]) => title)).toEqual(lost.tells)
})

it('nobody reads a state that is not known yet, and an unseen page marks nothing as read', async () => {
  const { answers, load, state, retry } = open()
  expect(state.value).toBe('loading')
  answers[0]!(Promise.reject(new ApiError('服务器错误')))
  await pass()
  expect(state.value).toBe('failed')
  retry()
  // `retry` calls `load` before it returns, so the second resolver is there without a `pass` in
  // between.
  answers[1]!(said('一'))
  await pass()
  expect(state.value).toBe('ready')

  // Forgets the two loads so far but keeps the mock working, so the counts below start at zero.
  load.mockClear()
  pageStack.setForeground(false)
  // Six polling intervals go by. A load in the background would tell the service that messages
  // were read which nobody has seen.
  await pass(60_000)
  expect(load).not.toHaveBeenCalled()
  pageStack.setForeground(true)
  // No time has passed since the return: the look comes at once and not with the next interval.
  expect(load).toHaveBeenCalledOnce()
})
