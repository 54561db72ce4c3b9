import { ShellFailure } from './failure'
import { fileOf, handleOf } from './files'

/** The phone's network: requests, uploads and downloads. */
export interface ShellRequest {
  url: string
  method?: string
  /** The body; a GET sends its fields as query parameters. */
  data?: unknown
  header?: Record<string, string>
  timeout?: number
  /** Hand over the body in pieces while it arrives (see `onChunk`), where the platform can. */
  chunked?: boolean
  /** Arrives even if the page is closed or loaded anew meanwhile. For small requests. */
  outlivesPage?: boolean
}

export interface ShellReply {
  statusCode: number
  /** The parsed body when it is JSON, else its text. */
  data: unknown
}

/** A running transfer. A failure is a `ShellFailure` whose text tells the reason: "timeout", "abort", "refused"... */
export interface Transfer<Result> extends Promise<Result> {
  abort(): void
}

export interface RequestTransfer extends Transfer<ShellReply> {
  /** Only of a request with `chunked`. */
  onChunk?(listener: (bytes: Uint8Array) => void): void
}

export interface ShellUpload {
  url: string
  /** Handle of a picked file. */
  filePath?: string
  files?: { name: string; file: File }[]
  /** Name of the part that carries the file. */
  name?: string
  /** Further fields, sent in their order before the file. */
  formData?: Record<string, unknown>
  header?: Record<string, string>
  timeout?: number
  onProgress?: (percent: number) => void
}

export interface ShellDownload {
  url: string
  header?: Record<string, string>
  timeout?: number
  onProgress?: (percent: number) => void
}

export interface ShellNet {
  /** Whether a request can hand over its body in pieces. */
  readonly canChunk: boolean
  /** Fails as "offline" only when nothing has left the phone. */
  request(options: ShellRequest): RequestTransfer
  /** The reply's `data` is the body's text. */
  upload(options: ShellUpload): Transfer<ShellReply>
  /** Resolves to the handle of the downloaded file. */
  download(options: ShellDownload): Transfer<{ statusCode: number; filePath: string }>
  /** A request object whose response text grows while the body arrives. */
  streamingRequest(): XMLHttpRequest
}

const defaultTimeout = 60000

export const net: ShellNet = {
  canChunk: 'ReadableStream' in globalThis && 'body' in Response.prototype,

  request(options) {
    let handOver: ((bytes: Uint8Array) => void) | undefined
    const transfer = startTransfer('request', options.timeout, async (signal): Promise<ShellReply> => {
      if (!navigator.onLine && !(await doesSiteAnswer(options.url, signal)))
        throw new ShellFailure('request', 'offline')
      const reply = await fetch(addressOf(options), { ...contentOf(options), signal })
      const text = options.chunked
        ? await readPieces(reply, (bytes) => handOver?.(bytes))
        : await reply.text()
      return { statusCode: reply.status, data: parseBody(text) }
    })
    if (!options.chunked) return transfer
    return Object.assign(transfer, { onChunk: (listener: typeof handOver) => void (handOver = listener) })
  },

  upload({ filePath, files = [], name = 'file', formData = {}, onProgress, ...options }) {
    const request = new XMLHttpRequest()
    if (onProgress) request.upload.onprogress = (event) => onProgress(percentOf(event))

    async function run(): Promise<ShellReply> {
      const form = new FormData()
      for (const [field, value] of Object.entries(formData)) form.append(field, String(value))
      for (const part of filePath ? [{ name, file: fileOf(filePath) }] : files) {
        if (!part.file) throw new ShellFailure('upload', 'file not found')
        form.append(part.name, part.file)
      }
      await send(request, options, form)
      return { statusCode: request.status, data: request.responseText }
    }
    return Object.assign(run(), { abort: () => request.abort() })
  },

  download({ url, header, timeout, onProgress }) {
    return startTransfer('download', timeout, async (signal) => {
      const { origin, pathname } = new URL(url, location.href)
      // Another host tells who only shows a picture nothing of who may read it, and the browser keeps that answer.
      const cache = origin === location.origin ? 'default' : 'reload'
      const reply = await fetch(url, { headers: header, cache, signal })
      const content = await readFile(reply, onProgress)
      const name = pathname.split('/').pop() || 'download'
      const filePath = handleOf(new File([content], name, { type: content.type }))
      return { statusCode: reply.status, filePath }
    })
  },

  streamingRequest: () => new XMLHttpRequest(),
}

/** Runs `work` until it has ended, its time is over or somebody stops it. */
function startTransfer<Result>(
  operation: string,
  timeout = defaultTimeout,
  work: (signal: AbortSignal) => Promise<Result>,
): Transfer<Result> {
  const controller = new AbortController()
  let stoppedBy = ''
  const stop = (reason: string) => {
    stoppedBy ||= reason
    controller.abort()
  }
  async function run() {
    const timer = setTimeout(stop, timeout, 'timeout')
    try {
      return await work(controller.signal)
    } catch (error) {
      if (error instanceof ShellFailure && !stoppedBy) throw error
      throw new ShellFailure(operation, stoppedBy || reasonOf(error))
    } finally {
      clearTimeout(timer)
    }
  }
  return Object.assign(run(), { abort: () => stop('abort') })
}

/** Browsers call some phones offline that reach the service all the same. */
const doesSiteAnswer = (url: string, signal: AbortSignal) =>
  fetch(new URL('/', new URL(url, location.href)), {
    method: 'HEAD',
    mode: 'no-cors',
    cache: 'no-store',
    signal,
  }).then(
    () => true,
    () => false,
  )

/** A GET carries its data in the address. */
function addressOf({ url, method = 'GET', data }: ShellRequest) {
  if (method !== 'GET') return url
  const fields = Object.entries(data ?? {}).filter(([, value]) => value != null)
  if (!fields.length) return url
  const query = new URLSearchParams(fields.map(([field, value]) => [field, String(value)]))
  return `${url}${url.includes('?') ? '&' : '?'}${query}`
}

function contentOf({ method = 'GET', data, header, outlivesPage }: ShellRequest): RequestInit {
  const headers = new Headers(header)
  // A balance or a task out of the browser's cache would look like news. It keeps no answer to a POST, and with
  // "no-store" it would also forget that another host lets the phone app send one, and ask again each time.
  const cache = method === 'POST' ? 'default' : 'no-store'
  const content: RequestInit = { method, headers, cache, keepalive: outlivesPage }
  if (method === 'GET' || data === undefined) return content
  if (typeof data === 'string' || data instanceof FormData) return { ...content, body: data }
  if (!headers.has('Content-Type')) headers.set('Content-Type', 'application/json')
  return { ...content, body: JSON.stringify(data) }
}

/** Hands over the body while it arrives and returns the whole text in the end. */
async function readPieces(reply: Response, handOver: (bytes: Uint8Array) => void) {
  const reader = reply.body?.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
    handOver(piece.value)
    text += decoder.decode(piece.value, { stream: true })
  }
  return text + decoder.decode()
}

/** The browser itself puts the pieces together: a long video would not fit into the page's memory. */
function readFile(reply: Response, onProgress?: (percent: number) => void): Promise<Blob> {
  if (!reply.body || !onProgress) return reply.blob()
  const total = Number(reply.headers.get('content-length'))
  let loaded = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(bytes, next) {
      loaded += bytes.length
      if (total) onProgress(Math.min(100, Math.floor((loaded / total) * 100)))
      next.enqueue(bytes)
    },
  })
  const headers = { 'content-type': reply.headers.get('content-type') ?? '' }
  return new Response(reply.body.pipeThrough(counter), { headers }).blob()
}

function parseBody(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** `fetch` would not tell the progress of what it sends. */
function send(
  request: XMLHttpRequest,
  { url, header = {}, timeout = defaultTimeout }: Pick<ShellUpload, 'url' | 'header' | 'timeout'>,
  form: FormData,
) {
  return new Promise<void>((resolve, reject) => {
    const failWith = (reason: string) => reject(new ShellFailure('upload', reason))
    request.onload = () => resolve()
    request.ontimeout = () => failWith('timeout')
    request.onabort = () => failWith('abort')
    request.onerror = () => failWith(reasonOf())
    request.open('POST', url)
    request.timeout = timeout
    for (const [name, value] of Object.entries(header)) request.setRequestHeader(name, value)
    request.send(form)
  })
}

const percentOf = ({ loaded, total }: ProgressEvent) => (total ? Math.floor((loaded / total) * 100) : 0)

/** Why no reply came, in the words that callers search for. Only iPhones tell more than that there was none. */
function reasonOf(error?: unknown): string {
  const text = error instanceof Error ? error.message : ''
  if (!navigator.onLine) return 'not connected'
  if (/connect to the server|连接到服务器/.test(text)) return 'refused'
  if (/timed out|超时/.test(text)) return 'timeout'
  return text || 'network error'
}
