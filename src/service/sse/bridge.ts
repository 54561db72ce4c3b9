import { parseEvent } from './events'
import { streamError, type StreamHandle, type StreamOptions, streamRequest } from './options'
import { startStream } from './stream'

/** `payload` is JSON text. */
export type SseBridgeMessage =
  | { reqId: string; kind: 'event'; payload: string }
  | { reqId: string; kind: 'done' }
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

let requestCount = 0
let failuresInARow = 0

function countFailure(message: string) {
  if (/^HTTP\s+\d{3}/.test(message) || !networkFailure.test(message)) return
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
    if (message.kind === 'done') return stream.complete()
    if (message.kind === 'aborted') return stream.fail(streamError('SSE_ABORTED'))
    if (!stream.hasEvents()) countFailure(message.message)
    stream.fail(streamError(unavailableText))
  })
  const { url, data } = streamRequest(options)
  try {
    bridge.start(url, JSON.stringify(data), reqId, { pcmAudio, append, last })
  } catch (error) {
    stream.fail(error as Error)
  }
  return stream
}
