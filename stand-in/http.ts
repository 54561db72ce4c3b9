/*
 * Reads requests and writes responses for handlers on node's plain HTTP objects. The body readers
 * all go through readBytes, which limits the size, and sendJson hands short answers to sendText.
 * sendBytes serves files whole or in part.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { gzipSync } from 'node:zlib'
import { refuse } from './service'
import { clientNamed } from './state'

export type Handler = (request: IncomingMessage, response: ServerResponse) => unknown

/** Anyone can ask for something that is no path, such as "*:x". */
export const addressOf = ({ url = '' }: IncomingMessage) =>
  new URL(`http://localhost/${url.replace(/^\/+/, '')}`)

/** Where the caller reaches this service, which may stand behind a server that speaks https for it. */
export function siteOf({ headers }: IncomingMessage) {
  // Only an exact 'https' counts; a missing or different header gives http.
  const scheme = headers['x-forwarded-proto'] === 'https' ? 'https' : 'http'
  return `${scheme}://${headers.host}`
}

/** The client that a request without a token belongs to. */
export function clientOfCookie(request: IncomingMessage) {
  const [, name = ''] = /(?:^|; )stand-in-client=([^;]*)/.exec(request.headers.cookie ?? '') ?? []
  return clientNamed(name)
}

const largestBody = 210 * 1024 * 1024

export async function readBytes(request: IncomingMessage): Promise<Buffer<ArrayBuffer>> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request) {
    size += chunk.length
    // Counted while the data arrives, so a body over 210 MiB is dropped midway instead of being
    // held in full.
    if (size > largestBody) throw refuse(413, '文件过大')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

export const readForm = async (request: IncomingMessage) =>
  new Response(await readBytes(request), {
    headers: { 'content-type': request.headers['content-type'] ?? '' },
  }).formData()

export async function readJson(request: IncomingMessage): Promise<Record<string, unknown>> {
  const text = (await readBytes(request)).toString()
  // An empty body counts as no parameters. Spreading turns a JSON null into an empty object too,
  // while malformed JSON throws.
  return text ? { ...JSON.parse(text) } : {}
}

export function sendText(response: ServerResponse, status: number, text: string, type = 'text/plain') {
  response
    .writeHead(status, { 'content-type': `${type}; charset=utf-8`, 'cache-control': 'no-store' })
    .end(text)
}

export function sendJson(response: ServerResponse, body: unknown, status = 200) {
  const text = JSON.stringify(body)
  const takesGzip = String(response.req.headers['accept-encoding']).includes('gzip')
  // Short texts are not worth compressing, and a missing header becomes the text 'undefined',
  // which holds no 'gzip'.
  if (text.length < 10_000 || !takesGzip) return sendText(response, status, text, 'application/json')
  response
    .writeHead(status, {
      'content-type': 'application/json; charset=utf-8',
      'content-encoding': 'gzip',
      'cache-control': 'no-store',
    })
    .end(gzipSync(text, { level: 1 }))
}

/** Sends the whole file or the range asked for: players jump to a place by its bytes. */
export function sendBytes(request: IncomingMessage, response: ServerResponse, bytes: Buffer) {
  const size = bytes.length
  // Of 1000 bytes, "bytes=200-299" gives 200 to 299, "bytes=900-" gives 900 to 999 and
  // "bytes=-100" the last hundred. Several ranges at once do not match, so the whole file goes
  // out.
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  response.setHeader('accept-ranges', 'bytes')
  if (!from && !to) {
    response.writeHead(200, { 'content-length': size }).end(bytes)
    return
  }
  const start = from ? Number(from) : Math.max(size - Number(to), 0)
  // HTTP counts the last byte in, so an end past the file is cut to size - 1, and subarray, which
  // leaves its end out, needs one more.
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  if (start > end) {
    response.writeHead(416, { 'content-range': `bytes */${size}` }).end()
    return
  }
  response
    .writeHead(206, { 'content-range': `bytes ${start}-${end}/${size}`, 'content-length': end - start + 1 })
    .end(bytes.subarray(start, end + 1))
}
