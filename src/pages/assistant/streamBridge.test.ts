/*
 * Runs openStream over a bridge with fetch stubbed, to check the form that is sent, the events
 * that are read and the messages for failures. A test sets the response with answer first; read
 * then opens a stream and gathers its texts up to 'done' or the error message.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openStream, streamState } from '@/service/sse'
import { createBridge } from './streamBridge'

const fetch = vi.fn()
beforeEach(() => {
  setActivePinia(createPinia())
  vi.stubGlobal('fetch', fetch)
  for (const kind of ['log', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()
  streamState.streamBridge = createBridge()
})
afterEach(() => void (streamState.streamBridge = undefined))

function answer(status: number, ...pieces: string[]) {
  const bytes = pieces.map((piece) => new TextEncoder().encode(piece))
  const body = new ReadableStream({
    // One piece is given out per pull, so that the pieces stay separate chunks.
    pull: (stream) => (bytes.length ? stream.enqueue(bytes.shift()) : stream.close()),
  })
  fetch.mockResolvedValue({ status, body })
}
const read = (data = {}) =>
  new Promise<unknown[]>((end) => {
    const seen: unknown[] = []
    openStream({
      data,
      onEvent: ({ text }) => seen.push(text),
      onDone: () => end([...seen, 'done']),
      onError: ({ message }) => end([...seen, message]),
    })
  })

it('a form with two headers is asked for a stream', async () => {
  // The first cut falls inside a JSON key and the last line has no line break, so text must be
  // held between chunks and closed off at the end. [DONE] does not stop what follows it.
  answer(200, 'data: {"te', 'xt":"海"}\ndata: [DONE]\n\nevent: x\n', 'data: {"text":"猫"}')
  expect(await read({ message: '去 哪里', pcm: 1, round_id: '', history: [1], none: null })).toEqual([
    '海',
    '猫',
    'done',
  ])
  const [, { method, headers, body }] = fetch.mock.lastCall!
  expect(method).toBe('POST')
  expect([...headers.keys()].sort()).toEqual(['Accept', 'Content-Type'])
  // The null field is left out, while the empty one is sent.
  expect(Object.fromEntries(new URLSearchParams(body))).toEqual({
    message: '去 哪里',
    pcm: '1',
    round_id: '',
    history: '[1]',
  })
})

it.each([
  { what: 'a refusal', status: 200, text: '{"ret":402,"msg":"积分不足"}', told: '积分不足' },
  { what: 'an error page', status: 502, text: '<html>', told: '网络异常，请稍后重试' },
])('$what reaches the caller', async ({ status, text, told }) => {
  answer(status, text)
  expect(await read()).toEqual([told])
})
