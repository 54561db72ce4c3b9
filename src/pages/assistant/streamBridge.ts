import { onUnmounted } from 'vue'
import { type SseBridge, type SseBridgeMessage, streamState } from '@/service/sse'
import { parseStreamLines } from '@/service/sse/events'
import { app } from '@/shell/app'
import { net } from '@/shell/net'

/** From the phone app's own address, a form with just these two reaches the service without asking it first. */
const header = {
  'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8',
  Accept: 'text/event-stream',
}
function formOf(json: string): string {
  const fields = Object.entries(JSON.parse(json) as object).filter(([, value]) => value != null)
  const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))
  return new URLSearchParams(fields.map(([name, value]) => [name, textOf(value)])).toString()
}

export function createBridge(): SseBridge {
  const handlers = new Map<string, (message: SseBridgeMessage) => void>()
  const running = new Map<string, { abort(): void }>()

  function start(url: string, body: string, reqId: string) {
    // The stream has a time limit of its own, of ten minutes at most.
    const request = net.request({
      url,
      method: 'POST',
      header,
      data: formOf(body),
      chunked: true,
      timeout: 600_000,
    })
    running.set(reqId, request)
    const tell = (message: SseBridgeMessage) => handlers.get(reqId)?.(message)
    const decoder = new TextDecoder()
    let unfinishedLine = ''
    let hasEvents = false
    function read(text: string) {
      unfinishedLine = parseStreamLines(unfinishedLine + text, (event) => {
        hasEvents = true
        tell({ reqId, kind: 'event', payload: JSON.stringify(event) })
      })
    }
    request.onChunk?.((bytes) => read(decoder.decode(bytes, { stream: true })))
    request
      .then(
        ({ statusCode, data }) => {
          read('\n')
          if (statusCode >= 400) return tell({ reqId, kind: 'error', message: `HTTP ${statusCode}` })
          return tell({ reqId, kind: 'done', ...(!hasEvents && { body: JSON.stringify(data) }) })
        },
        (error: Error) => tell({ reqId, kind: 'error', message: error.message }),
      )
      .finally(() => running.delete(reqId))
  }

  return {
    // The page plays speech itself.
    webAudio: false,
    start,
    stop: (reqId) => running.get(reqId)?.abort(),
    attach: (reqId, handler) => void handlers.set(reqId, handler),
    detach: (reqId) => void handlers.delete(reqId),
  }
}

/** In the phone app, streams take this way for as long as the page lives. One that runs then goes on. */
export function useStreamBridge() {
  if (!app.isPhoneApp) return
  const bridge = createBridge()
  streamState.streamBridge = bridge
  onUnmounted(() => {
    if (streamState.streamBridge === bridge) streamState.streamBridge = undefined
  })
}
