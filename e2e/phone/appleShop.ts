import { type PlayedPhone, Refusal } from './playedPhone'

/** What the user does when Apple asks for the money. */
type Answer = 'pay' | 'cancel' | 'ask a parent' | 'nothing'

interface Transaction {
  id: string
  product: string
  state: 'Purchased' | 'Failed' | 'Deferred'
  receipt: string
}

const reasons = { cancel: 6777006, none: 0 }

/**
 * Apple's payment queue on a phone, and the native half of its plug-in. The queue keeps each charge until the app has
 * finished it. The native half outlives the page, and tells each charge to one page only.
 */
export class AppleShop {
  /** What the app leaves on the phone. */
  readonly files: Record<string, string> = {}
  queue: Transaction[] = []
  /** What the app has finished. Apple may tell of it at the next start all the same. */
  readonly finished: Transaction[] = []
  /** Every charge ever. */
  readonly taken: string[] = []
  answer: Answer = 'pay'
  isAllowed = true
  hasReceipt = true
  isFull = false
  sold = (product: string) => /^(points|member)\./.test(product)

  #observes = false
  #isReady = false
  #untold: Transaction[] = []
  #unfinished = new Map<string, Transaction>()
  #known = new Set<string>()

  constructor(
    readonly phone: PlayedPhone,
    readonly site: string,
  ) {
    const { ways } = phone
    ways['Filesystem.writeFile'] = ({ path, data }) => {
      // A file is emptied before it is written anew.
      this.files[String(path)] = this.isFull ? '' : String(data)
      if (this.isFull) throw new Refusal('Unable to write file.')
    }
    ways['Filesystem.readFile'] = ({ path }) => {
      const data = this.files[String(path)]
      if (data === undefined) throw new Refusal('File does not exist.')
      return { data }
    }
    ways['InAppPurchase.setup'] = () => {
      this.#observe()
      if (!this.isAllowed) throw new Refusal("Can't make payments")
      this.#isReady = true
      this.#hear(this.queue)
      return 'InAppPurchase initialized'
    }
    ways['InAppPurchase.processPendingTransactions'] = () => {
      for (const one of this.#untold.splice(0)) this.#tell(one)
      return 'processPendingTransactions'
    }
    ways['InAppPurchase.load'] = ({ 0: ids }) => {
      const found = (ids as string[]).filter(this.sold)
      for (const id of found) this.#known.add(id)
      return [found.map((id) => ({ id })), (ids as string[]).filter((id) => !this.sold(id))]
    }
    ways['InAppPurchase.appStoreReceipt'] = () => [this.#receipt(), 'com.example.create', '1', null, null]
    ways['InAppPurchase.appStoreRefreshReceipt'] = () => {
      this.hasReceipt = true
      return [this.#receipt(), 'com.example.create', '1', null, null]
    }
    ways['InAppPurchase.purchase'] = ({ 0: product }) => {
      if (!this.#known.has(String(product))) throw new Refusal('Product does not exist.')
      void this.#sell(String(product))
      return 'Payment added to queue'
    }
    ways['InAppPurchase.finishTransaction'] = ({ 0: id }) => {
      const old = this.#unfinished.get(String(id))
      if (!old) throw new Refusal('Cannot finish transaction [#CdvPurchase:100]')
      this.#unfinished.delete(old.id)
      this.finished.push(old)
      this.queue = this.queue.filter((one) => one.id !== id)
      return undefined
    }
    this.startApp()
  }

  /** The phone has ended the app, and the user opens it again. A new page alone leaves the native half as it is. */
  startApp() {
    this.#observes = this.#isReady = false
    this.#untold = []
    this.#unfinished.clear()
    this.#known.clear()
    this.#observe()
  }

  /** Takes the money. */
  async charge(product: string) {
    const reply = await this.phone.page.request.post(`${this.site}/payment/charge`, { data: { product } })
    const { id, receipt } = (await reply.json()).data
    this.taken.push(id)
    this.#add({ id, product, state: 'Purchased', receipt })
  }

  async #sell(product: string) {
    const old = this.queue.find((one) => one.product === product && one.state === 'Purchased')
    if (old) return this.#hear([old]) // "Already bought": it is handed out again.
    if (this.answer === 'pay') await this.charge(product)
    if (this.answer === 'cancel') this.#add({ id: '', product, state: 'Failed', receipt: '' })
    if (this.answer === 'ask a parent') this.#hear([{ id: '', product, state: 'Deferred', receipt: '' }])
  }

  #receipt() {
    return this.hasReceipt ? this.queue.map(({ receipt }) => receipt).join(' ') || 'empty' : null
  }

  #observe() {
    if (this.#observes || !this.isAllowed) return
    this.#observes = true
    const old = [...this.queue]
    setTimeout(() => this.#hear(old), 200)
  }

  #add(one: Transaction) {
    this.queue.push(one)
    if (this.#observes) this.#hear([one])
  }

  #hear(news: Transaction[]) {
    for (const one of news) {
      if (one.state === 'Failed') this.queue = this.queue.filter((other) => other !== one)
      if (this.#isReady) this.#tell(one)
      else this.#untold.push(one)
    }
  }

  #tell(one: Transaction) {
    const { id, product, state } = one
    const code = state === 'Failed' ? reasons.cancel : reasons.none
    const news = [`PaymentTransactionState${state}`, code, '未能连接', id, product, '', '', '0', '', 1]
    this.#unfinished.set(id, one)
    // A page that is still loading misses it.
    this.phone.page
      .evaluate(`window.storekit?.transactionUpdated(...${JSON.stringify(news)})`)
      .catch(() => undefined)
  }
}
