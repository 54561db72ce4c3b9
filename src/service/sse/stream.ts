import { parseStreamLines, type StreamEvent } from './events'
import { type PieceSource, watchFlow } from './flow'
import { defaultTimeout, type StreamError, streamError, type StreamOptions } from './options'

export interface Transport {
  abort(): void
  /** Ends timers and listeners. The request itself may run on. */
  release(): void
}

export type Stream = ReturnType<typeof startStream>

/** What all channels have in common: whatever they do, the caller sees one stream that ends once. */
export function startStream({ onOpen, onEvent, onDone, onError, timeout = defaultTimeout }: StreamOptions) {
  const flow = watchFlow()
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
    transport?.release()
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
    unfinishedLine = parseStreamLines(unfinishedLine + text, (event) => {
      deliver(event)
      if (event.type === 'done') complete()
    })
  }

  return {
    flow,
    complete,
    fail,
    abort,
    deliver,
    read,
    hasEvents: () => hasEvents,
    carryBy: (next: Transport) => void (transport = next),
  }
}
