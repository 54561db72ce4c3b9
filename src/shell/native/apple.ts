/// <reference types="cordova-plugin-purchase/www/store" />
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { SignInWithApple } from '@capacitor-community/apple-sign-in'
import { ShellFailure } from '../failure'
import type { ApplePurchase, ShellPhone } from '../phone'

type Shop = CdvPurchase.AppleAppStore.Bridge.Bridge

/** What Apple has charged and the app has not finished: numbers of charges, with their products. */
const charges = new Map<string, string>()

/** Who waits for the end of a payment. */
let buyer: { product: string; settle(charge: string): void; fail(error: ShellFailure): void } | undefined

const listeners = {
  purchased(charge: string, product: string) {
    charges.set(charge, product)
    if (buyer?.product === product) buyer.settle(charge)
  },
  /** Someone else must allow it first, such as a parent. The charge comes later, or never. */
  deferred: (product: string) => {
    if (buyer?.product === product) buyer.fail(new ShellFailure('buyFromApple', 'deferred'))
  },
  error(code: CdvPurchase.ErrorCode, message: string, about?: { productId: string }) {
    if (about && about.productId !== buyer?.product) return
    const isCancel = code === CdvPurchase.ErrorCode.PAYMENT_CANCELLED
    buyer?.fail(new ShellFailure('buyFromApple', isCancel ? 'cancel' : message, isCancel ? 2 : code))
  },
}

/** The plug-in's scripts run before ours, but its shop comes a moment later. */
async function findShop(): Promise<Shop> {
  for (let tries = 0; tries < 100; tries++) {
    const found = (globalThis as { CdvPurchase?: Partial<typeof CdvPurchase> }).CdvPurchase?.AppleAppStore
    if (found) return new found.Bridge.Bridge()
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  throw new ShellFailure('appleProducts', 'not available')
}

/** Once it is open, it has told of all that was charged before. */
async function openShop(): Promise<Shop> {
  const shop = await findShop()
  await new Promise<void>((resolve, reject) => {
    const refuse = (_: unknown, message: string) =>
      reject(new ShellFailure('appleProducts', 'not available', undefined, message))
    shop.init(listeners, resolve, refuse)
  })
  await shop.pendingTransactionsReady
  return shop
}

let opening: Promise<Shop> | undefined
function open() {
  opening ??= openShop().catch((error) => {
    opening = undefined
    throw error
  })
  return opening
}

/**
 * The order for which each product was last bought. Apple tells of a charge perhaps days later, and only its product,
 * so this lies where no update and no cleared cache takes it away.
 */
const ordersFile = { path: 'apple-orders.json', directory: Directory.Library, encoding: Encoding.UTF8 }

async function readOrders(): Promise<Record<string, string>> {
  try {
    return JSON.parse(String((await Filesystem.readFile(ordersFile)).data))
  } catch {
    return {} // None was made yet.
  }
}

async function noteOrder(product: string, order: string) {
  const orders = { ...(await readOrders()), [product]: order }
  await Filesystem.writeFile({ ...ordersFile, data: JSON.stringify(orders), recursive: true }).catch(() => {
    throw new ShellFailure('buyFromApple', 'no space')
  })
}

const readReceipt = (shop: Shop) =>
  new Promise<string>((resolve) => {
    shop.loadReceipts(
      ({ appStoreReceipt }) => resolve(appStoreReceipt ?? ''),
      () => resolve(''),
    )
  })

async function unfinishedApplePurchases(): Promise<ApplePurchase[]> {
  const shop = await open()
  if (!charges.size) return []
  const [orders, receipt] = await Promise.all([readOrders(), readReceipt(shop)])
  return [...charges].map(([id, product]) => ({ id, orderId: orders[product] ?? '', receipt }))
}

/** iPhones pay through Apple, and know no WeChat: its plug-in takes each sign-in there for cancelled. */
export const applesWays = {
  signInServices: async () => ['apple'],
  async signInWithApple() {
    try {
      const scopes = { clientId: '', redirectURI: '', scopes: 'name email' }
      const { response } = await SignInWithApple.authorize(scopes)
      const { identityToken, user: openid, email, givenName, familyName } = response
      const isFirst = email || givenName || familyName
      return { identityToken, openid: openid ?? '', user: isFirst && { email, givenName, familyName } }
    } catch (error) {
      // The sentence is in the phone's language. Only the number in it tells what has happened.
      const { message } = error as Error
      const code = Number(/AuthorizationError\D*(\d+)/.exec(message)?.[1])
      throw new ShellFailure('signInWithApple', code === 1001 ? 'cancel' : message, code || undefined)
    }
  },

  canPay: () => true,
  async appleProducts(wanted) {
    const shop = await open()
    return new Promise((resolve, reject) => {
      const tell = (products: { id: string }[]) => resolve(products.map(({ id }) => id))
      shop.load(wanted, tell, (code, message) => reject(new ShellFailure('appleProducts', message, code)))
    })
  },
  async buyFromApple(product, order) {
    const shop = await open()
    // Apple would hand out the old charge again, in place of a new one.
    if ([...charges.values()].includes(product)) throw new ShellFailure('buyFromApple', 'unfinished')
    await noteOrder(product, order)
    try {
      const charge = await new Promise<string>((resolve, reject) => {
        buyer = { product, settle: resolve, fail: reject }
        // How it goes on, the listeners hear.
        const nothing = () => undefined
        shop.purchase(product, 1, undefined, undefined, nothing, nothing)
      })
      return { id: charge, orderId: order, receipt: await readReceipt(shop) }
    } finally {
      buyer = undefined
    }
  },
  unfinishedApplePurchases,
  async finishApplePurchase(id) {
    const shop = await open()
    await new Promise<void>((resolve, reject) => {
      const refuse = (message: string) =>
        // Apple knows no such charge any more.
        message.includes('#CdvPurchase:100')
          ? resolve()
          : reject(new ShellFailure('finishApplePurchase', message))
      shop.finish(id, resolve, refuse)
    })
    charges.delete(id)
  },
} satisfies Partial<ShellPhone>
