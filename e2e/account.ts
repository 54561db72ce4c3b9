import { randomUUID } from 'node:crypto'
import type { BrowserContext } from '@playwright/test'
import type { DesignOrder } from '../stand-in/home/pageDesign'
import type { Order } from '../stand-in/orders'
import type { RequestNote } from '../stand-in/state'

const entry = (data: unknown) => JSON.stringify({ data, expiresAt: null })

/** One phone's account on the local service, and its orders to that service. */
export interface TestAccount {
  /** Signs in before the app starts. Takes any field of the account, such as `level`. */
  signIn(given?: Record<string, unknown>): Promise<void>
  points(): Promise<number>
  /** Creation counts left. */
  productions(): Promise<number>
  /** The ids of all jobs, the newest first. */
  works(): Promise<number[]>
  /** The requests that arrived, oldest first. */
  requests(method?: string): Promise<RequestNote[]>
  /** Disturbs the next requests for a method; stand-in/README.md tells how. */
  order(method: string, order: Omit<Order, 'method'>): Promise<void>
  /** Changes settings of the tenant, such as `wechat_login_enabled`. */
  tenant(settings: Record<string, unknown>): Promise<void>
  /** Switches the tenant's own design of the home page on, off or to another version. */
  design(order: DesignOrder): Promise<void>
  /** Lets the service's time run faster, so that jobs end sooner. */
  speed(factor: number): Promise<void>
  /** Credits paid orders so many milliseconds after their payment. */
  payments(settings: { creditsAfter: number }): Promise<void>
  /** The code that was sent to a phone or an e-mail address. */
  codeOf(address: string): Promise<string>
}

/** `pages`: where the client's pages come from, when not from the service itself. */
export async function accountFor(
  context: BrowserContext,
  site: string,
  pages = new URL(site).origin,
): Promise<TestAccount> {
  const { origin, hostname } = new URL(site)
  const cookie = {
    name: 'stand-in-client',
    value: randomUUID(),
    domain: hostname,
    path: '/',
    expires: -1,
    httpOnly: true,
    secure: false,
    sameSite: 'Lax' as const,
  }
  const send = async (command: string, data: object) => {
    const reply = await context.request.post(`${origin}/stand-in/${command}`, { data })
    if (!reply.ok()) throw new Error(`${command}: ${await reply.text()}`)
    return reply.json()
  }
  await context.addCookies([cookie])

  return {
    async signIn(given = {}) {
      const { token, user } = await send('account', given)
      const localStorage = [
        { name: 'KEY_BOT_TOKEN', value: entry(token) },
        { name: 'KEY_BOT_USERINFO', value: entry(user) },
        { name: 'KEY_BOT_PRIVACY_POLICY_AGREED', value: entry(true) },
        { name: 'KEY_BOT_APP_CACHE_VERSION', value: entry('4.5.8') },
      ]
      await context.setStorageState({ cookies: [cookie], origins: [{ origin: pages, localStorage }] })
    },
    points: async () => (await send('look', {})).points,
    productions: async () => (await send('look', {})).productions,
    works: async () => (await send('look', {})).works,
    requests: async (method) => (await send('look', { method })).requests,
    order: (method, order) => send('order', { method, ...order }),
    tenant: (settings) => send('tenant', settings),
    design: (order) => send('design', order),
    speed: (factor) => send('speed', { factor }),
    payments: (settings) => send('payments', settings),
    codeOf: async (address) => (await send('look', {})).codes[address],
  }
}
