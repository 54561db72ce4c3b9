import { apiClient } from '../http'
import type { StreamEvent } from './events'

export interface StreamOptions {
  /** Service method; the assistant's chat when not given. */
  service?: string
  data?: object
  /** Runs before the first event. */
  onOpen?: () => void
  onEvent?: (event: StreamEvent) => void
  /** Either `onDone` or `onError` ends the stream, once. */
  onDone?: () => void
  onError?: (error: StreamError) => void
  /** Milliseconds for the whole stream; 3 minutes when not given. */
  timeout?: number
  /** The web view plays the speech itself. */
  pcmAudio?: boolean
  /** Goes on with the speech that the web view is playing. */
  append?: boolean
  /** The last request of that speech. */
  last?: boolean
}

export interface StreamHandle {
  abort(): void
}

/** Its message is a code such as "SSE_EMPTY" or "HTTP 502 ...", the network's own failure, or a text for the user. */
export type StreamError = Error & { reason?: string; statusCode?: number; bodyPreview?: string }

export const streamError = (message: string, details: Omit<StreamError, keyof Error> = {}): StreamError =>
  Object.assign(new Error(message), details)

export const defaultTimeout = 180_000

export const streamRequest = ({
  service = 'AIAssistant.ChatStream',
  data = {},
  timeout = defaultTimeout,
}: StreamOptions) => ({ url: apiClient.buildUrl(service), data, timeout })
