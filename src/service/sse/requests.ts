import { net, type ShellRequest } from '@/shell/net'
import { clientPlatform } from '@/utils/site'
import type { PieceSource } from './flow'
import { streamError, type StreamHandle, type StreamOptions, streamRequest } from './options'
import { startStream, type Stream } from './stream'

const header = {
  'Content-Type': 'application/json;charset=UTF-8',
  Accept: 'text/event-stream',
  'X-App-Platform': clientPlatform,
}

export function openRequestStream(options: StreamOptions): StreamHandle {
  const stream = startStream(options)
  readChunks(stream, { ...streamRequest(options), method: 'POST', header })
  return stream
}

/** The platform hands over the body in chunks. Where it does not, the polled request takes over. */
function readChunks(stream: Stream, post: ShellRequest) {
  const request = net.request({ ...post, chunked: true })
  const decoder = new TextDecoder()
  const probe = setTimeout(giveUp, 6000, '6 秒内没有分块')
  let gaveUp = false

  function giveUp(reason: string) {
    gaveUp = true
    clearTimeout(probe)
    request.abort()
    console.warn('[SSE] 改用轮询：', reason)
    pollText(stream, post)
  }

  stream.carryBy({ abort: () => request.abort(), release: () => clearTimeout(probe) })
  request.then(
    ({ data }) => {
      if (gaveUp) return
      if (!stream.hasEvents()) stream.read(typeof data === 'string' ? data : JSON.stringify(data), 'body')
      if (stream.hasEvents()) stream.complete()
      else stream.fail(streamError('SSE_EMPTY'))
    },
    (failure) => {
      if (!gaveUp) stream.fail(failure)
    },
  )
  if (!request.onChunk) return giveUp('平台不支持分块')
  request.onChunk((bytes) => {
    clearTimeout(probe)
    // A character may be split over two chunks: the decoder keeps its first half.
    if (!gaveUp) stream.read(decoder.decode(bytes, { stream: true }), 'chunk')
  })
}

/** The response text grows while the body arrives. Not every platform reports that, so we also look ourselves. */
function pollText(stream: Stream, { url, data, timeout = 0 }: ShellRequest) {
  const request = net.streamingRequest()
  const sentAt = Date.now()
  let seen = 0

  function read(source: PieceSource) {
    const text = request.responseText.slice(seen)
    seen += text.length
    stream.read(text, source)
    if (seen === 0 && Date.now() - sentAt >= 2500)
      stream.fail(streamError('SSE_NO_INCREMENT', { reason: 'xhr-no-increment' }))
  }

  function finish() {
    read('state')
    const { status: statusCode, responseText } = request
    const bodyPreview = responseText.slice(0, 160).replace(/\s+/g, ' ')
    const details = { statusCode, bodyPreview }
    if (statusCode >= 400) stream.fail(streamError(`HTTP ${statusCode} ${bodyPreview}`.trim(), details))
    else if (!stream.hasEvents()) stream.fail(streamError('SSE_EMPTY', details))
    else stream.complete()
  }

  const poll = setInterval(read, 100, 'timer')
  stream.carryBy({ abort: () => request.abort(), release: () => clearInterval(poll) })
  request.onprogress = () => read('progress')
  request.onreadystatechange = () => read('state')
  request.onload = finish
  request.ontimeout = () => stream.fail(streamError('SSE_TIMEOUT'))
  request.onerror = () => stream.fail(streamError('SSE_NETWORK'))
  request.open('POST', url)
  request.timeout = timeout
  for (const [name, value] of Object.entries(header)) request.setRequestHeader(name, value)
  request.send(JSON.stringify(data))
}
