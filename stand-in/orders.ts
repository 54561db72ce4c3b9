/*
 * Lets a caller prepare and inspect the state of one client by posting JSON to a command.
 * `answerCommand` checks where the request comes from, picks the command by the rest of the path
 * and finds the client by token, or else by cookie. The `order` command queues entries on
 * `client.orders`, from which `takeOrder` later serves matching requests. Other commands fill an
 * account with samples or change the client's settings, and `look` reports what has come of it.
 */
import { loginResult } from './account/account'
import { addSupport } from './account/support'
import type { DesignOrder } from './home/pageDesign'
import { addressOf, clientOfCookie, readJson, sendJson, sendText, siteOf, type Handler } from './http'
import { bringUpToDate } from './methods'
import { addTeam } from './points/dealer'
import { addBills } from './points/sampleBills'
import { asNumber, asText } from './service'
import { accountOfToken, createAccount, latestAccount, setSpeed, type Account, type Client } from './state'
import { addActors } from './studio/actors'
import { addDrama } from './studio/dramas'
import { addSeries } from './studio/stories'
import { addWorks } from './works/sampleWorks'

/** What is to happen to the next requests for one method. README.md tells each. */
export interface Order {
  /** Any letter case; without one, every method. */
  method?: string
  times?: number
  delay?: number
  refuse?: { code: number; text: string; inside?: boolean }
  answer?: unknown
  html?: boolean | 'answer'
  half?: boolean
  drop?: boolean | 'answer'
  expire?: boolean
  split?: boolean
}

const sameMethod = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/** The order for this request, if there is one. It is used up once it has served `times` requests. */
export function takeOrder({ orders }: Client, method: string): Order {
  // The earliest match wins, so an order without a method also goes before a more specific one
  // that was pushed after it.
  const index = orders.findIndex((order) => !order.method || sameMethod(order.method, method))
  // Without a match the index is -1, which finds undefined here and leads to the empty order.
  const order = orders[index]
  if (!order) return {}
  // With `times: 3` the count goes to 2, 1 and 0, and the third request removes the order; without
  // `times` the first one does.
  order.times = (order.times ?? 1) - 1
  if (order.times <= 0) orders.splice(index, 1)
  return order
}

/** The commands below `/stand-in/`. */
const commands: Record<string, (client: Client, body: Record<string, unknown>) => unknown> = {
  account(client, body) {
    // The sample switches are split off so that only fields of the account itself reach
    // `createAccount`.
    const { works, actors, support, bills, dealer, ...given } = body
    const account = createAccount(client, given as Partial<Account>)
    addWorks(account, works)
    if (works === 'series') addSeries(account)
    if (works === 'drama') addDrama(account)
    if (actors === 'samples') addActors(account)
    if (support === 'samples') addSupport(account)
    if (bills === 'samples') addBills(account)
    if (dealer === 'samples') addTeam(account)
    return loginResult(account)
  },
  order(client, body) {
    client.orders.push(body as Order)
    return {}
  },
  tenant(client, body) {
    client.tenant = body
    return {}
  },
  design(client, body) {
    // Merged, unlike `tenant`: fields that this body doesn't name keep their earlier values.
    client.design = { ...client.design, ...(body as DesignOrder) }
    return {}
  },
  speed(client, body) {
    setSpeed(client, asNumber(body.factor, 1))
    return {}
  },
  payments(client, body) {
    client.creditsAfter = asNumber(body.creditsAfter)
    return {}
  },
  look(client, body) {
    const method = asText(body.method)
    const account = latestAccount(client)
    // Comes before the answer is built, so that the answer shows whatever this changes in the
    // account.
    if (account) bringUpToDate(account)
    return {
      points: account?.points,
      productions: account?.productions,
      works: account?.jobs.map(({ id }) => id),
      requests: client.requests.filter((request) => !method || sameMethod(request.method, method)),
      codes: Object.fromEntries([...client.codes].map(([phone, { code }]) => [phone, code])),
    }
  },
}

/**
 * Anchored at both ends, so a longer host that merely begins with `localhost` fails, as does a
 * missing one.
 */
const isLocal = (host = '') => /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/.test(host)

/** Orders come from this machine and never from another site that is open in its browser. */
export const answerCommand: Handler = async (request, response) => {
  const { host, origin } = request.headers
  if (!isLocal(host) || (origin && origin !== siteOf(request))) return sendText(response, 403, 'Forbidden')
  const { pathname, searchParams } = addressOf(request)
  const name = pathname.slice('/stand-in/'.length)
  // `hasOwn` keeps inherited names such as `constructor` from passing for commands.
  const command = Object.hasOwn(commands, name) && commands[name]
  if (!command || request.method !== 'POST') return sendText(response, 404, 'See stand-in/README.md')
  const client = accountOfToken(searchParams.get('token') ?? '')?.client ?? clientOfCookie(request)
  sendJson(response, command(client, await readJson(request)))
}
