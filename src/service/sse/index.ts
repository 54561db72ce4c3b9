/*
 * Chooses the channel of a stream when it is opened: the web view's bridge if one is mounted,
 * otherwise a request of our own. Once the bridge counts as unavailable, streams fail without
 * trying either.
 */
import { openBridgeStream, streamState, unavailableText } from './bridge'
import { openRequestStream } from './requests'
import { streamError, type StreamHandle, type StreamOptions } from './options'

export { type SseBridge, type SseBridgeMessage, streamState } from './bridge'
export type { StreamEvent } from './events'
export type { StreamError, StreamHandle, StreamOptions } from './options'

/** Reads a service method that answers in "data:" lines. Never throws: what goes wrong reaches `onError`. */
export function openStream(options: StreamOptions): StreamHandle {
  const { streamBridge, streamBridgeUnavailable } = streamState
  if (streamBridgeUnavailable) {
    // The timer lets the caller have its handle before `onError` runs.
    setTimeout(() => options.onError?.(streamError(unavailableText, { reason: 'stream-unavailable' })))
    return { abort: () => {} }
  }
  return streamBridge ? openBridgeStream(streamBridge, options) : openRequestStream(options)
}
