import { asRecord } from '@/utils/values'
import { expireLogin } from '../http/loginPrompt'
import { detectLoginExpiry, isRefusal } from '../http/reply'
import { refusal } from '../http/request'
import { useSession } from '../session/session'
import { parseEvent, parseStreamLines, type StreamEvent } from './events'
import { type PieceSource, watchFlow } from './flow'
import { defaultTimeout, type StreamError, streamError, type StreamOptions } from './options'

export interface Transport {
  abort(): void
  /** Ends timers and listeners. The request itself may run on. */
  release?(): void
}

export type Stream = ReturnType<typeof startStream>

/** What all channels have in common: whatever they do, the caller sees one stream that ends once. */
export function startStream({ onOpen, onEvent, onDone, onError, timeout = defaultTimeout }: StreamOptions) {
  const flow = watchFlow()
  const sentToken = useSession().getToken()
  let transport: Transport | undefined
  let unfinishedLine = ''
  let hasEvents = false
  let hasContent = false
  let isOver = false

  const timer = setTimeout(() => (hasEvents ? complete() : fail(streamError('SSE_TIMEOUT'))), timeout)

  /** False when the stream had ended before. */
  function end(): boolean {
    if (isOver) return false
    isOver = true
    clearTimeout(timer)
    transport?.release?.()
    return true
  }

  function complete() {
    if (!end()) return
    flow.report({ hasEvents, hasContent })
    onDone?.()
  }

  function fail(error: StreamError) {
    if (!end()) return
    flow.report({ hasEvents, hasContent, error })
    onError?.(error)
  }

  function abort() {
    const wasOpen = end()
    transport?.abort()
    if (wasOpen) onError?.(streamError('SSE_ABORTED'))
  }

  function deliver(event: StreamEvent) {
    if (isOver) return
    if (!hasEvents) onOpen?.()
    hasEvents = true
    hasContent ||= event.type !== 'done'
    onEvent?.(event)
  }

  /** Takes the next piece of the reply's text. */
  function read(text: string, source: PieceSource) {
    if (isOver || !text) return
    flow.add(source)
    parse(text)
  }
  function parse(text: string) {
    unfinishedLine = parseStreamLines(unfinishedLine + text, (event) => {
      deliver(event)
      if (event.type === 'done') complete()
    })
  }

  /** The reply has ended. Its last line counts also without a line feed. */
  function close(statusCode: number, body: unknown) {
    if (isOver) return
    parse('\n')
    if (hasEvents && statusCode < 400) complete()
    else fail(whyNoStream(statusCode, body, sentToken))
  }

  return {
    flow,
    complete,
    fail,
    abort,
    deliver,
    read,
    close,
    hasEvents: () => hasEvents,
    carryBy: (next: Transport) => void (transport = next),
  }
}

/** The service can refuse in an ordinary envelope, and a gateway can answer in its place. */
function whyNoStream(statusCode: number, body: unknown, sentToken: string | null): StreamError {
  const answer = typeof body === 'string' ? parseEvent(body) : body
  if (detectLoginExpiry(answer)) return expireLogin(sentToken)
  const no = [answer, asRecord(answer).data].find(isRefusal)
  if (no) return Object.assign(refusal(no, { silent: true }), { statusCode })

  const text = typeof body === 'string' ? body : JSON.stringify(body)
  const bodyPreview = text.slice(0, 160).replace(/\s+/g, ' ')
  const message = statusCode < 400 ? 'SSE_EMPTY' : `HTTP ${statusCode} ${bodyPreview}`.trim()
  return streamError(message, { statusCode, bodyPreview })
}
