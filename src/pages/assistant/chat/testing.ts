/*
 * Puts a service that lives in memory behind `fetch` and starts the app on top of it. `serve`
 * notes each call and answers from `answers`, else from `usual`, else with an empty record. A chat
 * stream without an entry in `answers` stays open instead, and the test feeds it through `answer`.
 * `launch` loads the app's modules afresh but leaves the service and the browser's storage alone,
 * which is why a second launch acts as a reload; both are emptied only before the next test.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, vi } from 'vitest'
import type { UserInfo } from '@/service/user'
import { dateText } from '../../../../stand-in/service'

/** For tests of the assistant: a service with a memory, and answers that arrive when the test says so. */

interface StoredMessage {
  id: number
  session_id: string
  role: 'user' | 'assistant'
  content: string
  created_at: string
}
type Fields = Record<string, unknown>
/** An object with `ret` is the whole envelope. */
type Answer = object | Error | Promise<object>

/** What the service has stored. */
export let stored: StoredMessage[] = []
/** All that has arrived there, oldest first. */
export const calls: { method: string; body: Fields }[] = []
export const sent = (method: string) => calls.filter((call) => call.method === method).map(({ body }) => body)
/** What it answers in place of the usual. */
export const answers = new Map<string, (body: Fields) => Answer>()

const usual: Record<string, (body: Fields) => Answer> = {
  'AIAssistant.saveConversation'({ session_id, user_msg, ai_reply }) {
    // Taken before the two pushes: into an empty memory the question goes as 1 and its answer as
    // 2.
    const id = stored.length + 1
    const both = { session_id: String(session_id), created_at: dateText(Date.now()) }
    stored.push({ ...both, id, role: 'user', content: String(user_msg) })
    stored.push({ ...both, id: id + 1, role: 'assistant', content: String(ai_reply) })
    // The session must come back unchanged, because `saveAnswers` takes a different one for a
    // failure.
    return { session_id, ids: { user: id, assistant: id + 1 } }
  },
  'AIAssistant.getConversationMessages'({ session_id }) {
    const messages = stored.filter((message) => message.session_id === session_id)
    // With its own `ret` this goes out as it is, so an unknown conversation is an error and not an
    // empty list.
    return messages.length ? { messages } : { ret: 404, msg: '会话不存在' }
  },
  'AIAssistant.loadHistory': () => ({ history: stored }),
  'AIAssistant.listConversations': () => ({
    conversations: [...new Set(stored.map(({ session_id }) => session_id))].map((session_id) => ({
      session_id,
    })),
  }),
  'AIAssistant.deleteMessage'({ id }) {
    stored = stored.filter((message) => message.id !== id)
    return { ids: [id] }
  },
  'AIAssistant.deleteConversation'({ session_id }) {
    stored = stored.filter((message) => message.session_id !== session_id)
    return {}
  },
}

/**
 * Set by the latest chat request. Before the first one there is nothing that `answer` could write
 * to.
 */
let stream: ReadableStreamDefaultController<Uint8Array>
/** The answer that is arriving. */
export const answer = {
  send: (...events: object[]) => {
    // One event is one line: a line break within the content is escaped by `JSON.stringify` and
    // cannot end it early.
    for (const event of events) stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n`))
  },
  say: (content: string) => answer.send({ type: 'text', content }),
  end: () => stream.close(),
  // Fails as `fetch` does when the network is gone. Unlike `end`, it also discards what was sent
  // but not yet read.
  breakOff: () => stream.error(new TypeError('Failed to fetch')),
}

async function serve(url: string, request: RequestInit = {}) {
  const method = new URL(url).searchParams.get('s')!.replace('App.', '')
  const body: Fields = request.body ? JSON.parse(String(request.body)) : {}
  calls.push({ method, body })
  if (method === 'AIAssistant.ChatStream' && !answers.has(method)) {
    // `start` runs while the stream is being constructed, so `stream` is set before the app gets
    // its response.
    const body = new ReadableStream({ start: (controller) => void (stream = controller) })
    request.signal?.addEventListener('abort', () => stream.error(new DOMException('', 'AbortError')))
    return { status: 200, body }
  }
  // A promise lets a test hold an answer back. An `Error` is returned by the handler and thrown
  // below, as if the request itself had failed.
  const data = await (answers.get(method) ?? usual[method] ?? (() => ({})))(body)
  if (data instanceof Error) throw data
  const text = JSON.stringify('ret' in data ? data : { ret: 200, data })
  return { status: 200, text: async () => text, body: new Response(text).body }
}

/** Starts the app: again in the same test it is a reload. */
export async function launch(user: Partial<UserInfo> | null = { id: 1, phone: '13800000000' }) {
  // Must come before the imports below. Otherwise they would hand out the old modules with their
  // state, such as the rounds held by `keptRounds`.
  vi.resetModules()
  setActivePinia(createPinia())
  const { pageStack } = await import('@/shell/pages')
  pageStack.start({ 'pages/index/index': { tab: 0 }, 'pages/user/login': {}, 'pages/user/bind-phone': {} })
  const { useUserStore } = await import('@/service/user')
  if (user) {
    useUserStore().setToken('me')
    useUserStore().setUserInfo(user)
  }
  const { useAssistantStore } = await import('./assistant')
  const { useChat } = await import('./useChat')
  const { useHistory } = await import('./useHistory')
  const { dialogs } = await import('@/shell/dialogs')
  const toast = vi.spyOn(dialogs, 'toast')
  return {
    store: useAssistantStore(),
    ...useChat(),
    history: useHistory(),
    /** What the user answers to questions from now on. */
    answerModals: (confirm: boolean) => vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm, text: '' }),
    told: () => toast.mock.calls.map(([{ title }]) => title),
    topPage: () => pageStack.top?.route,
  }
}
export type App = Awaited<ReturnType<typeof launch>>

/**
 * Counts all chat requests since the test began, and exactly: one too many fails as well.
 */
export const hasGoneOut = (times = 1) =>
  vi.waitFor(() => expect(sent('AIAssistant.ChatStream')).toHaveLength(times))
export const hasEnded = ({ store }: App) => vi.waitFor(() => expect(store.running).toBeUndefined())

/** Asks one question and lets its answer arrive. */
export async function talk(
  app: App,
  question = '去哪里',
  reply = '海边',
  ending: object[] = [{ type: 'done' }],
) {
  const before = sent('AIAssistant.ChatStream').length
  expect(app.ask({ text: question, fromVoice: true })).toBe(true)
  // Until the new request is there, `stream` is still that of the round before, and the reply
  // would go to the wrong place.
  await hasGoneOut(before + 1)
  answer.send({ type: 'text', content: reply }, ...ending)
  await hasEnded(app)
  return app.store.rounds.at(-1)!
}

beforeEach(() => {
  for (const level of ['log', 'warn', 'error', 'info'] as const) vi.spyOn(console, level).mockReturnValue()
  vi.stubGlobal('fetch', serve)
  localStorage.clear()
  sessionStorage.clear()
  stored = []
  // Emptied in place, since tests hold this very array; `stored` can be replaced because an import
  // follows the variable.
  calls.length = 0
  answers.clear()
})
