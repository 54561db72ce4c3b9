import { parseEvent } from './events'
import { streamError, type StreamHandle, type StreamOptions, streamRequest } from './options'
import { startStream } from './stream'

/**
 * `payload` is JSON text. A "done" brings the `body` in which nothing was an event, since it may be a refusal. The message
 * of an "error" is "HTTP 502", or what the network said.
 */
export type SseBridgeMessage =
  | { reqId: string; kind: 'event'; payload: string }
  | { reqId: string; kind: 'done'; body?: string }
  | { reqId: string; kind: 'aborted' | 'error'; message: string }

/** The assistant page's way into its web view, which reads streams and plays raw speech. */
export interface SseBridge {
  /** Whether the web view can play speech. */
  readonly webAudio: boolean
  /** `body` is JSON text. */
  start(
    url: string,
    body: string,
    reqId: string,
    options: Required<Pick<StreamOptions, 'pcmAudio' | 'append' | 'last'>>,
  ): void
  stop(reqId: string): void
  attach(reqId: string, handler: (message: SseBridgeMessage) => void): void
  detach(reqId: string): void
}

export const streamState = {
  /** Set by the bridge itself for as long as it is mounted. */
  streamBridge: undefined as SseBridge | undefined,
  /** The web view cannot reach the service; true until the app ends. */
  streamBridgeUnavailable: false,
}

export const unavailableText = '网络异常，请稍后重试'

const networkFailure =
  /load failed|failed to fetch|network request failed|network error|the network connection was lost|cross origin|cors/i

const httpStatus = /^HTTP\s+(\d{3})/

let requestCount = 0
let failuresInARow = 0

function countFailure(message: string) {
  if (httpStatus.test(message) || !networkFailure.test(message)) return
  failuresInARow++
  if (failuresInARow < 2) return
  streamState.streamBridgeUnavailable = true
  console.warn('[SSE] 网页通道不可用：', message, failuresInARow)
}

export function openBridgeStream(bridge: SseBridge, options: StreamOptions): StreamHandle {
  const { pcmAudio = false, append = false, last = false } = options
  const reqId = `sse-${++requestCount}-${Date.now()}`
  const stream = startStream(options)
  stream.carryBy({ abort: () => bridge.stop(reqId), release: () => bridge.detach(reqId) })

  function takeEvent(payload: string) {
    const event = parseEvent(payload)
    if (!event) return
    failuresInARow = 0
    stream.flow.add('bridge')
    stream.deliver(event)
  }

  bridge.attach(reqId, (message) => {
    if (message.kind === 'event') return takeEvent(message.payload)
    if (message.kind === 'done') return message.body ? stream.close(200, message.body) : stream.complete()
    if (message.kind === 'aborted') return stream.fail(streamError('SSE_ABORTED'))
    if (!stream.hasEvents()) countFailure(message.message)
    const [, status] = httpStatus.exec(message.message) ?? []
    stream.fail(streamError(unavailableText, status ? { statusCode: Number(status) } : {}))
  })
  const { url, data } = streamRequest(options)
  try {
    bridge.start(url, JSON.stringify(data), reqId, { pcmAudio, append, last })
  } catch (error) {
    stream.fail(error as Error)
  }
  return stream
}
