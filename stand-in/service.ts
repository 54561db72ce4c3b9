import type { Account, Client } from './state'

/** What a method gets to see of a request. */
export interface Call {
  client: Client
  account?: Account
  /** The parameters of a GET, or the body of a POST. A sent file is a `File`. */
  body: Record<string, unknown>
  /** Milliseconds on the clock of this client, which can run faster than ours. */
  now: number
  /** Where the caller reaches this service, such as `http://127.0.0.1:5180`. */
  site: string
}
export type SignedInCall = Call & { account: Account }

/** Methods that need a login. Each answers the payload of its envelope, or the events of a stream. */
export type ServiceMethods = Record<string, (call: SignedInCall) => unknown>
export type PublicMethods = Record<string, (call: Call) => unknown>

export class Refusal {
  constructor(
    readonly code: number,
    readonly text: string,
  ) {}
}

/** The envelope says no. Return it, or throw it from a helper. */
export const refuse = (code: number, text: string) => new Refusal(code, text)

export const loginExpired = refuse(401, '登录已过期，请重新登录')

/** The envelope says yes, and the payload in it says no. */
export const refuseInside = (code: number, text: string) => ({ ret: code, code, msg: text })

export const asText = (value: unknown) =>
  typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : ''

export const asNumber = (value: unknown, otherwise = 0) => {
  const number = parseFloat(asText(value))
  return Number.isFinite(number) ? number : otherwise
}

/** One page of a list, by the names that the service's lists use for it. */
export function pageOf<Item>(items: Item[], body: Record<string, unknown>) {
  const size = asNumber(body.per_page ?? body.page_size ?? body.limit, 20)
  const start = (asNumber(body.page, 1) - 1) * size
  return { list: items.slice(start, start + size), total: items.length }
}

/** Date and time as the service writes them: on China's clock, wherever this runs. */
export const dateText = (time: number) =>
  new Date(time).toLocaleString('sv-SE', { timeZone: 'Asia/Shanghai' })
