/*
 * Answers a service call over HTTP, by itself or as an order prescribes. answerCall finds account
 * and client, merges the parameters, notes the request and takes the order for that client and
 * method, which may delay, replace, cut or break the answer. Otherwise runMethod supplies the
 * payload, sent as JSON or, when it is an async iterable, as a stream of events. The note is
 * shared with the client's list, so a status set later shows up there.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'
import { addressOf, clientOfCookie, readForm, readJson, sendJson, sendText, siteOf } from './http'
import { runMethod } from './methods'
import { takeOrder, type Order } from './orders'
import { runAs } from './points/paidMethods'
import { loginExpired, Refusal, refuse, refuseInside } from './service'
import { accountOfToken, closeSession, timeOf, type Client, type RequestNote } from './state'

/** Answers one call of a service method, after whatever was ordered for it. */
export async function answerCall(request: IncomingMessage, response: ServerResponse) {
  // Token and tenant code are taken out here so that they do not reach the method among its
  // parameters.
  const { s, token = '', tenant_code: _, ...parameters } = Object.fromEntries(addressOf(request).searchParams)
  const name = s!.replace(/^App\./i, '')
  const account = accountOfToken(token)
  const client = account?.client ?? clientOfCookie(request)
  const isForm = /form-data|urlencoded/.test(request.headers['content-type'] ?? '')
  const sent = isForm ? Object.fromEntries(await readForm(request)) : await readJson(request)
  // A field in the request's body wins over a parameter of the same name in the address.
  const body = { ...parameters, ...sent }
  // Noted before any order takes effect, so even a call whose connection is broken at once leaves
  // a trace, with status 0.
  const note = noteRequest(client, name, request.method!, body)

  const order = takeOrder(client, name)
  if (order.delay) await sleep(order.delay)
  // With true the method never runs. With "answer", tested further down, it runs and its changes
  // stay, but the caller does not get the result.
  if (order.drop === true) return breakConnection(response)
  if (order.html === true) return sendErrorPage(response, note)
  if (order.expire) closeSession(token)

  const site = siteOf(request)
  // An ordered answer takes the place of the method, which then has no effects.
  const payload =
    orderedAnswer(order) ?? (await runMethod(name, { client, account, body, now: timeOf(client), site }))
  note.status = payload instanceof Refusal ? payload.code : 200
  // A generator's body runs only while it is read, thus after runMethod has returned, so the
  // sending itself is wrapped in runAs. This test precedes the one for a dropped answer because
  // sendEvents breaks a stream in its own way.
  if (isStream(payload)) return runAs(name, () => sendEvents(response, payload, order))
  if (order.drop === 'answer') return breakConnection(response)
  if (order.html === 'answer') return sendErrorPage(response, note)
  if (payload instanceof Refusal) {
    return sendJson(response, { ret: payload.code, code: payload.code, msg: payload.text, data: null })
  }
  const answer = { ret: 200, msg: '', data: payload }
  if (!order.half) return sendJson(response, answer)
  // Half of the JSON text under status 200, which the receiver cannot parse.
  const text = JSON.stringify(answer)
  sendText(response, 200, text.slice(0, text.length / 2), 'application/json')
}

function orderedAnswer({ expire, refuse: no, answer }: Order) {
  if (expire) return loginExpired
  if (no) return no.inside ? refuseInside(no.code, no.text) : refuse(no.code, no.text)
  return answer
}

/** What a gateway in front of the service says when it gets no answer itself. */
function sendErrorPage(response: ServerResponse, note: RequestNote) {
  note.status = 502
  sendText(response, 502, '<html><body><h1>502 Bad Gateway</h1></body></html>', 'text/html')
}

/** A browser silently sends a request again when its connection closes without one byte of an answer. */
const breakConnection = (response: ServerResponse) => response.socket?.end('?')

/** Keeps what tests look at, with long texts cut. */
function noteRequest({ requests }: Client, method: string, http: string, sent: Record<string, unknown>) {
  // Strings are cut to 500 characters first. If the whole is still longer than 4000, the note
  // holds the beginning of the JSON as plain text instead of an object.
  const text = JSON.stringify(sent, (_, value) => (typeof value === 'string' ? value.slice(0, 500) : value))
  const body: unknown = text.length > 4000 ? text.slice(0, 4000) : JSON.parse(text)
  const note = { method, http, body, at: new Date().toISOString(), status: 0 }
  requests.push(note)
  if (requests.length > 1000) requests.shift()
  return note
}

const isStream = (payload: unknown): payload is AsyncIterable<object> =>
  typeof payload === 'object' && payload !== null && Symbol.asyncIterator in payload

/** Sends each event as it comes. An order can split a character over two chunks or break the stream. */
async function sendEvents(response: ServerResponse, events: AsyncIterable<object>, { split, drop }: Order) {
  response.writeHead(200, { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-store' })
  let sent = 0
  for await (const event of endWithRefusal(events)) {
    if (response.destroyed) return
    // Breaks off when the third event is due, so two have been written before.
    if (drop === 'answer' && sent === 2) return response.destroy()
    const bytes = Buffer.from(`data: ${JSON.stringify(event)}\n\n`)
    // Cuts behind the first byte of the first character outside ASCII. In data: {"a":"猫"} that
    // byte has index 12, so 13 bytes go first. Pure ASCII gives -1 + 1 = 0 and no cut.
    const cut = split ? bytes.findIndex((byte) => byte > 0x7f) + 1 : 0
    if (cut) {
      response.write(bytes.subarray(0, cut))
      await sleep(30)
    }
    response.write(bytes.subarray(cut))
    sent++
  }
  response.end()
}

/** A refusal after the stream has begun is its last event. */
async function* endWithRefusal(events: AsyncIterable<object>) {
  try {
    yield* events
  } catch (error) {
    // Any other error goes on to the caller and is not turned into an event.
    if (!(error instanceof Refusal)) throw error
    yield { type: 'error', code: error.code, message: error.text }
  }
}
