import { readFile, stat } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { basename, extname, join, resolve, sep } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { addressOf, clientOfCookie, sendBytes, sendText, type Handler } from './http'
import { sample } from './samples'
import { timeOf } from './state'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.heic': 'image/heic',
  '.mp4': 'video/mp4',
  '.m4v': 'video/mp4',
  '.mov': 'video/quicktime',
  '.webm': 'video/webm',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.woff2': 'font/woff2',
}
export const typeOf = (path: string) => types[extname(path).toLowerCase()] ?? 'application/octet-stream'

const toBrotli = promisify(brotliCompress)
const toGzip = promisify(gzip)
const packed = new Map<string, Promise<Buffer>>()

/** Packs each version of a file once. */
function packOnce(key: string, bytes: Buffer, encoding: 'br' | 'gzip') {
  const known = packed.get(key + encoding)
  if (known) return known
  const pack =
    encoding === 'br' ? toBrotli(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }) : toGzip(bytes)
  packed.set(key + encoding, pack)
  return pack
}

/** Serves the built client, whose files below `assets/` carry a hash in their names. */
export const sendClientFile =
  (folder: string): Handler =>
  async (request, response) => {
    const { pathname } = addressOf(request)
    const path = decodeURIComponent(pathname.slice('/h5/'.length)) || 'index.html'
    const file = resolve(folder, path)
    const found = file.startsWith(resolve(folder) + sep) && (await stat(file).catch(() => undefined))
    if (!found || !found.isFile()) {
      const hint = path === 'index.html' ? '客户端尚未构建，请运行 npm start' : '文件不存在'
      return sendText(response, 404, hint)
    }
    const type = typeOf(file)
    response.setHeader('content-type', type)
    response.setHeader(
      'cache-control',
      path.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
    )
    const bytes = await readFile(file)
    const accepted = request.headers['accept-encoding'] ?? ''
    const encoding = accepted.includes('br') ? 'br' : accepted.includes('gzip') ? 'gzip' : undefined
    response.setHeader('vary', 'accept-encoding')
    if (!encoding || !/text|json|svg/.test(type)) return sendBytes(request, response, bytes)
    response.setHeader('content-encoding', encoding)
    response.end(await packOnce(`${file} ${found.mtimeMs} `, bytes, encoding))
  }

const uploads = new Map<string, Buffer>()

/** Keeps an uploaded file under a path below `/uploads/`. */
export const keepUpload = (path: string, bytes: Buffer) => void uploads.set(path, bytes)

const sampleFolder = join(import.meta.dirname, 'media/')
/** Samples, and the pictures with which pages explain themselves, such as `demo/tryon/model.jpg`. */
const readSample = (path: string) =>
  /^(demo\/[\w-]+\/|uni\/([\w-]+\/)?)?[\w-]+\.\w+$/.test(path)
    ? readFile(sampleFolder + path).catch(() => undefined)
    : undefined

/** The path of an address on any host; empty when nobody can read it. */
export function pathOf(address: string) {
  try {
    return decodeURIComponent(new URL(address, 'http://localhost').pathname)
  } catch {
    return ''
  }
}

/** What lies at a path below `/uploads/`, or among the pictures of the site itself. */
export const mediaAt = async (path: string) =>
  uploads.get(path) ??
  (await readSample(path.replace(/^\/(uploads\/(sample\/)?|static\/(tenant\/img\/)?)/, '')))

/** Serves uploads and samples. A clip can also be asked for its still; a resized picture comes as it is. */
export const sendMedia: Handler = async (request, response) => {
  const { pathname, searchParams } = addressOf(request)
  const endsAt = Number(searchParams.get('Expires') ?? Infinity)
  if (endsAt < timeOf(clientOfCookie(request))) return sendText(response, 403, '地址已过期')
  let path = decodeURIComponent(pathname)
  if (searchParams.get('x-oss-process')?.startsWith('video/snapshot')) {
    const own = path.replace(/\.\w+$/, '.webp')
    // A sample that was uploaded again has its own still, too.
    const still = sample(basename(own))
    path = (await mediaAt(own)) ? own : (await mediaAt(still)) ? still : sample('clip-sea.webp')
  }
  const bytes = await mediaAt(path)
  if (!bytes) return sendText(response, 404, '文件不存在')
  response.setHeader('content-type', typeOf(path))
  response.setHeader('x-content-type-options', 'nosniff')
  // Like an object store: whoever only shows a picture is not told that it may be read, too.
  if (request.headers.origin && !searchParams.has('closed'))
    response.setHeader('access-control-allow-origin', '*')
  const seconds = Number(searchParams.get('seconds'))
  if (seconds) return sendSlowly(response, bytes, seconds)
  response.setHeader('cache-control', 'public, max-age=3600')
  sendBytes(request, response, bytes)
}

/** As over a slow network, so that a download can be watched and cancelled. */
async function sendSlowly(response: ServerResponse, bytes: Buffer, seconds: number) {
  response.writeHead(200, { 'content-length': bytes.length, 'cache-control': 'no-store' })
  const size = Math.ceil(bytes.length / (seconds * 10))
  for (let start = 0; start < bytes.length && !response.destroyed; start += size) {
    response.write(bytes.subarray(start, start + size))
    await sleep(100)
  }
  response.end()
}
