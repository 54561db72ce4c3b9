/*
 * Answers streams by hand through a fake web view and checks what their caller gets to see. `read`
 * opens a stream, hands the given answers to the handlers that `bridge` keeps, and returns what
 * the callbacks noted. The order of the expectations matters: `streamState` and the count of
 * failures in a row outlive a single stream.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { openStream, type SseBridge, type SseBridgeMessage, streamState } from '.'

vi.mock('../http', () => ({ apiClient: { buildUrl: (method: string) => `/${method}` } }))

setActivePinia(createPinia())
for (const kind of ['log', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue()

const handlers = new Map<string, (message: SseBridgeMessage) => void>()

const bridge: SseBridge = {
  webAudio: false,
  start: vi.fn(),
  stop: vi.fn(),
  attach: (reqId, handler) => handlers.set(reqId, handler),
  detach: (reqId) => handlers.delete(reqId),
}

type Answer =
  | { kind: 'event'; payload: string }
  | { kind: 'done'; body?: string }
  | { kind: 'error' | 'aborted'; message: string }

/** Everything that the caller gets to see when the web view answers like this. */
async function read(...answers: Answer[]) {
  const seen: unknown[] = []
  const handle = openStream({
    onEvent: (event) => seen.push(event.type),
    onDone: () => seen.push('completed'),
    // Several failures share one text for the user, so a reason, where there is one, tells them
    // apart.
    onError: (error) => seen.push(error.reason ?? error.message),
  })
  for (const answer of answers) for (const [reqId, handler] of handlers) handler({ reqId, ...answer })
  // An unavailable bridge is reported from a timer that was set before this one, so its error is
  // in `seen` by now.
  await new Promise((turn) => setTimeout(turn))
  handle.abort()
  return seen
}

const text: Answer = { kind: 'event', payload: '{"type":"text"}' }
const done: Answer = { kind: 'event', payload: '{"type":"done"}' }
const speechEnded: Answer = { kind: 'event', payload: '{"type":"tts_pcm_ended"}' }
const end: Answer = { kind: 'done' }
const noPhone: Answer = { kind: 'done', body: '{"ret":2410,"msg":"请先绑定手机号"}' }
const offline: Answer = { kind: 'error', message: 'TypeError: Failed to fetch' }
/**
 * Its words match a network failure, too; the status is what keeps it from being counted.
 */
const refused: Answer = { kind: 'error', message: 'HTTP 502 network error' }

it('a web view that cannot start a stream ends it', async () => {
  streamState.streamBridge = bridge
  vi.mocked(bridge.start).mockImplementationOnce(() => {
    throw new Error('gone')
  })
  expect(await read(text)).toEqual(['gone'])
})

it('streams run through the web view until it fails twice in a row to reach the service', async () => {
  streamState.streamBridge = bridge
  const failure = '网络异常，请稍后重试'

  // A "done" event leaves the stream open here, since the end of the speech may follow. The last
  // text comes after the end and is dropped.
  expect(await read(text, done, speechEnded, end, text)).toEqual([
    'text',
    'done',
    'tts_pcm_ended',
    'completed',
  ])
  expect(await read(text)).toEqual(['text', 'SSE_ABORTED'])
  expect(await read(noPhone)).toEqual(['请先绑定手机号'])
  expect(await read(refused)).toEqual([failure])
  expect(await read(refused)).toEqual([failure])
  // The count is 1 here. The event in the next read sets it back to 0, the failure after that
  // event is not counted, and the following read makes it 1 again.
  expect(await read(offline)).toEqual([failure])
  expect(await read(text, offline)).toEqual(['text', failure])
  expect(await read(offline)).toEqual([failure])
  expect(streamState.streamBridgeUnavailable).toBe(false)

  expect(await read(offline)).toEqual([failure])
  expect(streamState.streamBridgeUnavailable).toBe(true)
  vi.mocked(bridge.start).mockClear()
  expect(await read()).toEqual(['stream-unavailable'])
  expect(bridge.start).not.toHaveBeenCalled()
  expect(handlers.size).toBe(0)
})
