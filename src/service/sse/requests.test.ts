import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { net } from '@/shell/net'
import { openStream, type StreamOptions } from '.'

let url = ''
vi.mock('../http', () => ({ apiClient: { buildUrl: () => url } }))

/** How the service answers each request in turn; the last answer also serves all later ones. */
let replies: ((reply: ServerResponse) => unknown)[] = []

const server = createServer((request, reply) => {
  reply.setHeader('Access-Control-Allow-Origin', '*')
  reply.setHeader('Access-Control-Allow-Headers', '*')
  if (request.method === 'OPTIONS') return reply.end()
  return (replies.length > 1 ? replies.shift()! : replies[0]!)(reply)
})

beforeAll(async () => {
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
})
afterAll(() => {
  server.closeAllConnections()
  server.close()
})
beforeEach(() => {
  for (const kind of ['log', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const chunks =
  (...pieces: (string | Buffer)[]) =>
  async (reply: ServerResponse) => {
    for (const piece of pieces) {
      reply.write(piece)
      await wait(10)
    }
    reply.end()
  }
const brokenAfter = (text: string) => async (reply: ServerResponse) => {
  reply.write(text)
  await wait(10)
  reply.destroy()
}
const silence = () => {}
const badGateway = (reply: ServerResponse) => reply.writeHead(502).end('<h1>Bad\n  gateway</h1>')

/** Everything that the caller of a stream gets to see, in its order. */
async function read({ abortAt, ...options }: StreamOptions & { abortAt?: string } = {}) {
  const seen: unknown[] = []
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
const noEvents = ': hello\r\nevent: x\r\ndata: [DONE]\r\ndata:\r\ndata: 7\r\ndata: {"te\r\n'
const inCharacter = Buffer.from(sea).indexOf('海') + 1
const halves = [Buffer.from(sea).subarray(0, inCharacter), Buffer.from(sea).subarray(inCharacter)]

describe('a reply in chunks', () => {
  it.each([
    { when: 'it says so', reply: chunks(sea, done, cat), seen: ['海', 'done', 'completed'] },
    { when: 'its body ends', reply: chunks(sea + cat), seen: ['海', '猫', 'completed'] },
    { when: 'a character was split', reply: chunks(...halves), seen: ['海', 'completed'] },
    { when: 'some lines were no events', reply: chunks(noEvents, sea), seen: ['海', 'completed'] },
    { when: 'its last line is unfinished', reply: chunks(sea, cat.trim()), seen: ['海', 'completed'] },
    { when: 'it is empty', reply: chunks(), seen: ['SSE_EMPTY'] },
    {
      when: 'the connection breaks',
      reply: brokenAfter(sea),
      seen: ['海', expect.stringMatching(/^request:fail/)],
    },
  ])('ends once when $when', async ({ reply, seen }) => {
    replies = [reply]
    expect(await read()).toEqual(seen)
  })

  it('ends with an abort, which also ends the request', async () => {
    const closed = new Promise((resolve) => {
      replies = [(reply) => reply.on('close', resolve).write(sea + cat)]
    })
    expect(await read({ abortAt: '海' })).toEqual(['海', 'SSE_ABORTED'])
    await closed
  })

  it.each([
    { after: 'nothing', text: ':\n', seen: ['SSE_TIMEOUT'] },
    { after: 'an event', text: sea, seen: ['海', 'completed'] },
  ])('ends at the time-out after $after', async ({ text, seen }) => {
    replies = [(reply) => reply.write(text)]
    expect(await read({ timeout: 100 })).toEqual(seen)
  })
})

it.each([
  { when: 'the reply grows', reply: chunks(sea, cat, done), seen: ['海', '猫', 'done', 'completed'] },
  { when: 'the reply is empty', reply: chunks(), seen: ['SSE_EMPTY'] },
  { when: 'the service is down', reply: badGateway, seen: ['HTTP 502 <h1>Bad gateway</h1>'] },
  { when: 'the connection breaks', reply: brokenAfter(sea), seen: ['海', 'SSE_NETWORK'] },
])('a platform without chunks polls the text when $when', async ({ reply, seen }) => {
  const request = net.request
  vi.spyOn(net, 'request').mockImplementation((options) => {
    const transfer = request(options)
    delete transfer.onChunk
    return transfer
  })
  replies = [reply]
  expect(await read()).toEqual(seen)
})

it.each([
  { end: 'answers', reply: chunks(sea, done), seen: ['海', 'done', 'completed'] },
  { end: 'is given up after 2.5 seconds', reply: silence, seen: ['SSE_NO_INCREMENT'] },
])('a service silent for 6 seconds is asked once more and $end', async ({ reply, seen }) => {
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'Date'] })
  replies = [silence, reply]
  const reading = read()
  await vi.advanceTimersByTimeAsync(6000)
  await wait(50)
  await vi.advanceTimersByTimeAsync(2500)
  expect(await reading).toEqual(seen)
})
