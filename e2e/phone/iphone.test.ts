import { tap } from '../steps'
import { expect, type PlayedPhone, test } from './playedPhone'

test.use({
  platform: 'ios',
  userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
})

/** Apple's shop: it keeps each charge until the app has finished it, and tells of it at every start. */
class AppleShop {
  readonly charges: { id: string; product: string; receipt: string }[] = []
  readonly files: Record<string, unknown> = {}

  constructor(
    readonly phone: PlayedPhone,
    site: string,
  ) {
    const { ways, page } = phone
    ways['Filesystem.writeFile'] = ({ path, data }) => void (this.files[String(path)] = data)
    ways['Filesystem.readFile'] = ({ path }) => ({ data: this.files[String(path)] })
    ways['InAppPurchase.setup'] = () => 'InAppPurchase initialized'
    ways['InAppPurchase.processPendingTransactions'] = () => this.tell()
    ways['InAppPurchase.load'] = ({ 0: ids }) => [(ids as string[]).map((id) => ({ id })), []]
    ways['InAppPurchase.appStoreReceipt'] = () => [this.charges.at(-1)?.receipt, 'com.example.create']
    ways['InAppPurchase.purchase'] = async ({ 0: product }) => {
      const order = JSON.parse(String(this.files['apple-orders.json']))[String(product)]
      const reply = await page.request.post(`${site}/payment/pay`, { data: { product, order } })
      this.charges.push((await reply.json()).data)
      void this.tell()
    }
    ways['InAppPurchase.finishTransaction'] = ({ 0: id }) => {
      this.charges.splice(
        this.charges.findIndex((charge) => charge.id === id),
        1,
      )
    }
  }

  async tell() {
    const state = 'PaymentTransactionStatePurchased'
    const news = this.charges.map(({ id, product }) => [state, 0, '', id, product, '', '', '0', '', 1])
    for (const one of news)
      await this.phone.page.evaluate(`storekit.transactionUpdated(...${JSON.stringify(one)})`)
  }
}

test('an app that ends before the receipt has arrived gets the points at its next start, once', async ({
  page,
  phone,
  account,
  baseURL,
}) => {
  const shop = new AppleShop(phone, baseURL!)
  await account.signIn({ points: 0 })
  await page.route(/VerifyIapReceipt/, (route) => route.abort())
  await page.goto('https://localhost/#/pages/plans/index')
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await tap(page, '立即支付')
  await expect.poll(() => shop.charges.length).toBe(1)
  await page.goto('about:blank')
  expect(await account.points()).toBe(0)

  await page.unroute(/VerifyIapReceipt/)
  await page.goto('https://localhost/#/pages/user/index')
  await expect(page.getByText('积分已到账，可立即使用')).toBeVisible()
  await expect.poll(() => shop.charges.length).toBe(0)
  await page.reload()
  await expect(page.getByText('600', { exact: true })).toBeVisible()
  expect(await account.points()).toBe(600)
})
