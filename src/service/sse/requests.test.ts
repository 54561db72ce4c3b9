/*
 * Runs real requests against a local HTTP server and checks what the caller of a stream sees, in
 * which order, and that it ends once. A test puts its answers into `replies`, then `read` opens
 * the stream and collects events until `onDone` or `onError`. The main cases run twice, once for
 * each way in which `requests.ts` can read a body.
 */
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { net } from '@/shell/net'
import { openStream, type StreamOptions } from '.'

let url = ''
// The address is looked up at each call, because the port is known only once the server listens.
vi.mock('../http', () => ({ apiClient: { buildUrl: () => url } }))

/** How the service answers each request in turn; the last answer also serves all later ones. */
let replies: ((reply: ServerResponse) => unknown)[] = []

const server = createServer((request, reply) => {
  reply.setHeader('Access-Control-Allow-Origin', '*')
  reply.setHeader('Access-Control-Allow-Headers', '*')
  // A preflight is answered here, so that it neither uses up a reply nor counts as a request.
  if (request.method === 'OPTIONS') return reply.end()
  return (replies.length > 1 ? replies.shift()! : replies[0]!)(reply)
})

beforeAll(async () => {
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
})
afterAll(() => {
  // Some replies are never ended, and `close` alone would leave their connections open.
  server.closeAllConnections()
  server.close()
})
beforeEach(() => {
  setActivePinia(createPinia())
  for (const kind of ['log', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})
/**
 * `setInterval` stays real, so the polling of a growing text goes on while the time-out is under
 * the test's control.
 */
const fakeTimers = () =>
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout', 'Date'] })

const chunks =
  (...pieces: (string | Buffer)[]) =>
  async (reply: ServerResponse) => {
    for (const piece of pieces) {
      reply.write(piece)
      await wait(10)
    }
    reply.end()
  }
/**
 * The connection is cut without an end of the body, which has to look different from a short but
 * complete reply.
 */
const brokenAfter = (text: string) => async (reply: ServerResponse) => {
  reply.write(text)
  await wait(10)
  reply.destroy()
}
const answer = (status: number, text: string) => (reply: ServerResponse) => reply.writeHead(status).end(text)
/**
 * The HTTP status is 200 even for a refusal; only the `ret` in the body tells it.
 */
const envelope = (fields: object) => answer(200, JSON.stringify({ ret: 200, msg: '', data: null, ...fields }))

/** Everything that the caller of a stream gets to see, in its order. */
async function read(
  { abortAt, ...options }: StreamOptions & { abortAt?: string } = {},
  seen: unknown[] = [],
) {
  await new Promise<void>((end) => {
    const handle = openStream({
      onEvent(event) {
        seen.push(event.text ?? event.type)
        if (abortAt && event.text === abortAt) handle.abort()
      },
      onDone: () => end(void seen.push('completed')),
      onError: (error) => end(void seen.push(error.message)),
      ...options,
    })
  })
  await wait(30) // Nothing may follow the end.
  return seen
}

const sea = 'data: {"text":"海"}\n'
const cat = 'data: {"text":"猫"}\n'
const done = 'data: {"type":"done"}\n'
/**
 * In turn: a comment, another field, a text that is not JSON, an empty line of data, a number and
 * broken JSON.
 */
const noEvents = ': hello\r\nevent: x\r\ndata: [DONE]\r\ndata:\r\ndata: 7\r\ndata: {"te\r\n'
/**
 * The character starts at byte 15 and takes three bytes in UTF-8, so the cut at 16 leaves one byte
 * in the first half and two in the second.
 */
const inCharacter = Buffer.from(sea).indexOf('海') + 1
const halves = [Buffer.from(sea).subarray(0, inCharacter), Buffer.from(sea).subarray(inCharacter)]

const ways = [
  { way: 'in chunks', canChunk: true, broken: expect.stringMatching(/^request:fail/) },
  { way: 'as a growing text', canChunk: false, broken: 'SSE_NETWORK' },
]
describe.each(ways)('a reply that comes $way', ({ canChunk, broken }) => {
  // `openRequestStream` asks this getter for each stream, so it must be replaced before `read`
  // runs.
  beforeEach(() => void vi.spyOn(net, 'canChunk', 'get').mockReturnValue(canChunk))

  // In the first row the text after "done" must not show up. In the third, `close` supplies the
  // missing line feed. The preview of the gateway's page has its white space joined into single
  // spaces.
  it.each([
    { when: 'it says so', reply: chunks(sea, done, cat), seen: ['海', 'done', 'completed'] },
    { when: 'its body ends', reply: chunks(sea + cat), seen: ['海', '猫', 'completed'] },
    {
      when: 'its body ends without a line feed',
      reply: chunks(sea, cat.trim()),
      seen: ['海', '猫', 'completed'],
    },
    { when: 'some lines were no events', reply: chunks(noEvents, sea), seen: ['海', 'completed'] },
    { when: 'it is empty', reply: chunks(), seen: ['SSE_EMPTY'] },
    { when: 'the connection breaks', reply: brokenAfter(sea), seen: ['海', broken] },
    {
      when: 'a gateway answers',
      reply: answer(502, '<h1>Bad\n  gateway</h1>'),
      seen: ['HTTP 502 <h1>Bad gateway</h1>'],
    },
    { when: 'the service refuses', reply: envelope({ ret: 402, msg: '积分不足' }), seen: ['积分不足'] },
    {
      when: 'it refuses inside',
      reply: envelope({ data: { ret: 402, msg: '积分不足' } }),
      seen: ['积分不足'],
    },
    { when: 'the login is over', reply: envelope({ ret: 401, msg: '请重新登录' }), seen: ['LOGIN_EXPIRED'] },
  ])('ends once when $when', async ({ reply, seen }) => {
    replies = [reply]
    expect(await read()).toEqual(seen)
  })

  it('ends with an abort, which also ends the request', async () => {
    const closed = new Promise((resolve) => {
      // Both events come in one piece, so the second is parsed after the abort and must be held
      // back. The server never ends this reply: it closes only if the abort reaches the request.
      replies = [(reply) => reply.on('close', resolve).write(sea + cat)]
    })
    expect(await read({ abortAt: '海' })).toEqual(['海', 'SSE_ABORTED'])
    await closed
  })

  // Events that have arrived are kept as a complete reply; silence, or lines that are no events,
  // make it an error.
  it.each([
    { after: 'nothing', text: ':\n', events: [], end: 'SSE_TIMEOUT' },
    { after: 'an event', text: sea, events: ['海'], end: 'completed' },
  ])('ends at the time-out after $after', async ({ text, events, end }) => {
    // This has to come before `read`, or the stream would set its time-out with the real timer.
    fakeTimers()
    replies = [(reply) => reply.write(text)]
    // Passed in, so that the test can look at it while the stream is still open.
    const seen: unknown[] = []
    const reading = read({ timeout: 600_000 }, seen)
    await vi.waitFor(() => expect(seen).toEqual(events))
    await vi.advanceTimersByTimeAsync(600_000)
    expect(await reading).toEqual([...events, end])
  })
})

it('a character that was split over two chunks is whole', async () => {
  replies = [chunks(...halves)]
  expect(await read()).toEqual(['海', 'completed'])
})

it('a service that thinks for minutes is asked once', async () => {
  fakeTimers()
  let speak = () => {}
  // Keeps the reply open without a word until the test calls `speak`.
  const asked = vi.fn((reply: ServerResponse) => void (speak = () => void chunks(sea, done)(reply)))
  replies = [asked]
  const reading = read()
  await vi.waitFor(() => expect(asked).toHaveBeenCalled())
  // Just within the default time-out of 180 seconds.
  await vi.advanceTimersByTimeAsync(170_000)
  speak()
  expect(await reading).toEqual(['海', 'done', 'completed'])
  // A second request would have been answered as well, so only this count would show it.
  expect(asked).toHaveBeenCalledTimes(1)
})
