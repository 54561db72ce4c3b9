/// <reference types="cordova-plugin-purchase/www/store" />
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { SignInWithApple } from '@capacitor-community/apple-sign-in'
import { events } from '../events'
import { ShellFailure } from '../failure'
import type { ApplePurchase, ShellPhone } from '../phone'

type Shop = CdvPurchase.AppleAppStore.Bridge.Bridge

/** What Apple has charged and the app has not finished: numbers of charges, with their products. */
const charges = new Map<string, string>()

/** An order for which Apple was asked to take money, and the charge that pays it. */
interface Asked extends Pick<ApplePurchase, 'orderId' | 'type'> {
  product: string
  charge?: string
  /** The service has credited it. Apple may tell of the charge once more all the same. */
  isDone?: boolean
}

/**
 * The newest first, but those last that Apple has refused. It tells of a charge perhaps days later, and only its
 * product, so they lie where no update and no cleared cache takes them away.
 */
let asked: Asked[] = []
const askedFile = { path: 'apple-orders.json', directory: Directory.Library, encoding: Encoding.UTF8 }

async function readAsked(): Promise<Asked[]> {
  try {
    return JSON.parse(String((await Filesystem.readFile(askedFile)).data))
  } catch {
    return [] // None was made yet.
  }
}
let lastWrite: Promise<unknown> = Promise.resolve()
function keepAsked() {
  const write = () => Filesystem.writeFile({ ...askedFile, data: JSON.stringify(asked), recursive: true })
  return (lastWrite = lastWrite.then(write, write))
}

async function noteOrder(order: Asked) {
  const before = asked
  asked = [order, ...asked].slice(0, 50)
  try {
    await keepAsked()
  } catch {
    asked = before
    await keepAsked().catch(() => undefined) // A full phone has emptied the file.
    throw new ShellFailure('buyFromApple', 'no space')
  }
}

const unpaid = (product: string) => asked.find((order) => order.product === product && !order.charge)
const orderOf = (charge: string) => asked.find((order) => order.charge === charge)

/** Who waits for the end of a payment. */
let buyer: { product: string; settle(charge: string): void; fail(error: ShellFailure): void } | undefined

const listeners = {
  purchased(charge: string, product: string) {
    if (charges.has(charge)) return
    charges.set(charge, product)
    const order = orderOf(charge) ?? unpaid(product)
    // Others may be told of in the same moment.
    if (order?.isDone) return void setTimeout(finishAll, 3000, product)
    if (order && !order.charge) {
      order.charge = charge
      keepAsked().catch(() => undefined)
    }
    if (buyer?.product === product) buyer.settle(charge)
    else events.emit('apple:charged')
  },
  /** Someone else must allow it first, such as a parent. The charge comes later, or never. */
  deferred: (product: string) => {
    if (buyer?.product === product) buyer.fail(new ShellFailure('buyFromApple', 'deferred'))
  },
  error(code: CdvPurchase.ErrorCode, message: string, about?: { productId: string }) {
    if (!about) return // It concerns no payment.
    // Also a refused one may be charged, when a bank has asked the user in an app of its own.
    const refused = unpaid(about.productId)
    if (refused) asked = [...asked.filter((order) => order !== refused), refused]
    if (about.productId !== buyer?.product) return
    const isCancel = code === CdvPurchase.ErrorCode.PAYMENT_CANCELLED
    buyer.fail(new ShellFailure('buyFromApple', isCancel ? 'cancel' : message, isCancel ? 2 : code))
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
  asked = await readAsked()
  await new Promise<void>((resolve, reject) => {
    const refuse = (_: unknown, message: string) => {
      const reason = message.includes("Can't make payments") ? 'restricted' : 'not available'
      reject(new ShellFailure('appleProducts', reason, undefined, message))
    }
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

type AskReceipt = (tell: (receipt: { appStoreReceipt?: string }) => void, fail: () => void) => void
const receiptFrom = (ask: AskReceipt) =>
  new Promise<string>((resolve) =>
    ask(
      ({ appStoreReceipt }) => resolve(appStoreReceipt ?? ''),
      () => resolve(''),
    ),
  )
/** A phone without a receipt fetches one, for which Apple may ask for the password: once at each start. */
let fetched: Promise<string> | undefined
const readReceipt = async (shop: Shop) =>
  (await receiptFrom((...ends) => shop.loadReceipts(...ends))) ||
  (fetched ??= receiptFrom((...ends) => shop.refreshReceipts(...ends)))

async function unfinishedApplePurchases(): Promise<ApplePurchase[]> {
  const shop = await open()
  const orders = asked.filter(({ charge, isDone }) => charge && charges.has(charge) && !isDone)
  if (!orders.length) return []
  const receipt = await readReceipt(shop)
  return orders.map(({ charge, orderId, type }) => ({ id: charge!, orderId, type, receipt }))
}

const chargesFor = (product: string) =>
  [...charges.keys()].filter((charge) => charges.get(charge) === product)

/**
 * The receipt holds all that is unfinished, and the service may take any charge for an order of the same product. So
 * none may leave the receipt before each has paid one.
 */
async function finishAll(product: string) {
  const ended = chargesFor(product)
  if (!ended.every((charge) => orderOf(charge)?.isDone)) return
  const shop = await open()
  for (const charge of ended) {
    // It fails only when Apple knows no such charge any more.
    await new Promise<void>((resolve) => shop.finish(charge, resolve, () => resolve()))
    charges.delete(charge)
  }
}

/** Has Apple ask the user for the money. How it goes on, the listeners hear. */
async function askForMoney(shop: Shop, product: string): Promise<string> {
  try {
    return await new Promise((resolve, reject) => {
      buyer = { product, settle: resolve, fail: reject }
      const nothing = () => undefined
      shop.purchase(product, 1, undefined, undefined, nothing, nothing)
    })
  } finally {
    buyer = undefined
  }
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
      const fail = (code?: number, message = '') =>
        reject(new ShellFailure('appleProducts', message.replace('Load failed: ', ''), code))
      shop.load(wanted, tell, fail)
      setTimeout(fail, 30_000) // Apple may stay silent on a poor network.
    })
  },
  async buyFromApple(product, orderId, type) {
    const shop = await open()
    await finishAll(product)
    const unfinished = chargesFor(product)
    // Paid before the app was installed anew, for an order that nobody knows any more.
    const orphan = unfinished.find((charge) => !orderOf(charge))
    // Apple would hand out the old charge again, in place of a new one.
    if (unfinished.length && !orphan) throw new ShellFailure('buyFromApple', 'unfinished')
    await noteOrder({ product, orderId, type, charge: orphan })
    const charge = orphan ?? (await askForMoney(shop, product))
    return { id: charge, orderId, type, receipt: await readReceipt(shop) }
  },
  unfinishedApplePurchases,
  async finishApplePurchase(id) {
    await open()
    const order = orderOf(id)
    if (!order) return
    order.isDone = true
    keepAsked().catch(() => undefined)
    await finishAll(order.product)
  },
} satisfies Partial<ShellPhone>
