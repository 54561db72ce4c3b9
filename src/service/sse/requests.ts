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

/** One request, whatever becomes of it: each may be charged. Long thinking is silence. */
export function openRequestStream(options: StreamOptions): StreamHandle {
  const stream = startStream(options)
  const read = net.canChunk ? readChunks : pollText
  read(stream, { ...streamRequest(options), method: 'POST', header })
  return stream
}

function readChunks(stream: Stream, post: ShellRequest) {
  const request = net.request({ ...post, chunked: true })
  const decoder = new TextDecoder()
  stream.carryBy(request)
  // A character may be split over two chunks: the decoder keeps its first half.
  request.onChunk?.((bytes) => stream.read(decoder.decode(bytes, { stream: true }), 'chunk'))
  request.then(({ statusCode, data }) => stream.close(statusCode, data), stream.fail)
}

/** The response text grows while the body arrives. Not every platform reports that, so we also look ourselves. */
function pollText(stream: Stream, { url, data, timeout = 0 }: ShellRequest) {
  const request = net.streamingRequest()
  let seen = 0

  function read(source: PieceSource) {
    const text = request.responseText.slice(seen)
    seen += text.length
    stream.read(text, source)
  }

  const poll = setInterval(read, 100, 'timer')
  stream.carryBy({ abort: () => request.abort(), release: () => clearInterval(poll) })
  request.onprogress = () => read('progress')
  request.onreadystatechange = () => read('state')
  request.onload = () => {
    read('state')
    stream.close(request.status, request.responseText)
  }
  request.ontimeout = () => stream.fail(streamError('SSE_TIMEOUT'))
  request.onerror = () => stream.fail(streamError('SSE_NETWORK'))
  request.open('POST', url)
  request.timeout = timeout
  for (const [name, value] of Object.entries(header)) request.setRequestHeader(name, value)
  request.send(JSON.stringify(data))
}
