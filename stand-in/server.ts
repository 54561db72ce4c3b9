/*
 * Runs an HTTP server on the loopback address and hands each request to the part of the service
 * that answers it. A request passes down a chain of tests on path and query, and the first match
 * answers, so their order matters. Whatever a handler throws ends in one catch, which sends a JSON
 * envelope or cuts the connection. The caller gets the address and a way to stop once the port is
 * open.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { fileURLToPath } from 'node:url'
import { answerCall } from './calls'
import { sendClientFile, sendMedia } from './files'
import { addressOf, sendJson, type Handler } from './http'
import { acceptUpload } from './objectStore'
import { answerCommand } from './orders'
import { answerPayment } from './points/paymentPage'
import { Refusal } from './service'

export interface ServiceOptions {
  /** 0 takes any free port. */
  port: number
  clientFolder?: string
  /** Gets the requests for the client in place of the folder. */
  fallback?: Handler
}

/** The phone app's pages come from addresses of their own, for which its web view asks this service first. */
const appOrigins = ['https://localhost', 'capacitor://localhost']

/** Answers whether that was all the request wanted to know. */
function admitApp({ method, headers }: IncomingMessage, response: ServerResponse): boolean {
  if (!headers.origin || !appOrigins.includes(headers.origin)) return false
  // Set for the preflight and for the call that follows it. On the latter, false lets the route go
  // on, and the header stays on whatever response the handler writes.
  response.setHeader('access-control-allow-origin', headers.origin)
  if (method !== 'OPTIONS') return false
  const allowed = 'content-type, x-app-platform'
  response
    .writeHead(204, { 'access-control-allow-headers': allowed, 'access-control-max-age': '86400' })
    .end()
  return true
}

const builtClient = fileURLToPath(new URL('../dist/demo', import.meta.url))

export async function startService({ port, clientFolder = builtClient, fallback }: ServiceOptions) {
  const sendClient = fallback ?? sendClientFile(clientFolder)

  const route: Handler = (request, response) => {
    const { pathname, searchParams } = addressOf(request)
    // Must come before the test for "s": a preflight carries the same query as its call and would
    // otherwise be answered as one.
    if (pathname === '/' && admitApp(request, response)) return undefined
    if (pathname === '/' && searchParams.has('s')) return answerCall(request, response)
    if (pathname === '/' && request.method === 'POST') return acceptUpload(request, response)
    if (pathname.startsWith('/h5/')) return sendClient(request, response)
    if (/^\/(uploads|static)\//.test(pathname)) return sendMedia(request, response)
    if (pathname.startsWith('/payment/')) return answerPayment(request, response)
    if (pathname.startsWith('/stand-in/')) return answerCommand(request, response)
    response.writeHead(302, { location: '/h5/' }).end()
  }

  // Some methods send long texts in their address.
  const server = createServer({ maxHeaderSize: 96 * 1024 }, async (request, response) => {
    try {
      // Without the await, a rejected promise from a handler would escape the catch below.
      await route(request, response)
    } catch (error) {
      // With the headers out, the status can't change any more. Cutting the connection keeps a
      // partial answer from passing as a whole one.
      if (response.headersSent) response.destroy()
      else if (error instanceof Refusal) sendJson(response, { ret: error.code, msg: error.text })
      else sendJson(response, { ret: 500, msg: '服务器错误' }, 500)
      if (!(error instanceof Refusal)) console.error(request.method, addressOf(request).pathname, error)
    }
  })
  server.listen(port, '127.0.0.1')
  // The port is known only from here on, which matters for port 0. A failure to listen rejects
  // here.
  await once(server, 'listening')

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    server,
    async close() {
      // Waits for the event from before the closing starts, so that it can't be missed.
      // Connections that are kept alive would hold it up, hence closeAllConnections.
      const closed = once(server, 'close')
      server.close()
      server.closeAllConnections()
      await closed
    },
  }
}
