import { ShellFailure } from './failure'
import type { ApplePurchase, WechatAppPayParams } from './phone'

/** How the user has left the payment page. After "silent", no phone tells the app anything. */
type End = { end: 'paid'; charge: ApplePurchase } | { end: 'cancel' | 'failed' | 'silent' }

/** The app lives on beneath another one, and hears what it would hear on a phone. */
function cover(isCovered: boolean) {
  const value = isCovered ? 'hidden' : 'visible'
  Object.defineProperty(document, 'visibilityState', { value, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
  if (!isCovered) Reflect.deleteProperty(document, 'visibilityState')
}

/** Resolves when the money has been taken. */
function openPaymentPage(bill: Record<string, string>, failures: Record<'cancel' | 'failed', ShellFailure>) {
  const frame = document.createElement('iframe')
  frame.src = `/payment/?${new URLSearchParams(bill)}`
  frame.title = '支付'
  frame.style.cssText =
    'position:fixed;inset:0;z-index:200000;width:100%;height:100%;border:0;background:#fff'
  document.body.append(frame)
  cover(true)

  return new Promise<ApplePurchase>((resolve, reject) => {
    function hear({ source, data }: MessageEvent<End>) {
      if (source !== frame.contentWindow) return
      removeEventListener('message', hear)
      frame.remove()
      cover(false)
      if (data.end === 'paid') resolve(data.charge)
      else if (data.end !== 'silent') reject(failures[data.end])
    }
    addEventListener('message', hear)
  })
}

async function askShop(action: string, body: object = {}) {
  const reply = await fetch(`/payment/${action}`, { method: 'POST', body: JSON.stringify(body) })
  return (await reply.json()).data
}

/** The payment page of the local service stands for WeChat and for Apple. */
export const playedPayments = {
  canPay: () => true,
  async payWithWechat({ prepayid }: WechatAppPayParams) {
    await openPaymentPage(
      { prepayid },
      {
        cancel: new ShellFailure('payWithWechat', 'cancel'),
        failed: new ShellFailure('payWithWechat', 'errCode -1'),
      },
    )
  },
  async appleProducts(wanted: string[]): Promise<string[]> {
    const { products } = await askShop('apple')
    return wanted.filter((product) => products.includes(product))
  },
  buyFromApple: (product: string, order: string) =>
    openPaymentPage(
      { product, order },
      {
        cancel: new ShellFailure('buyFromApple', 'Code=2', 2),
        failed: new ShellFailure('buyFromApple', 'Code=0', 0),
      },
    ),
  unfinishedApplePurchases: async (): Promise<ApplePurchase[]> => (await askShop('apple')).unfinished,
  finishApplePurchase: (id: string): Promise<void> => askShop('finish', { id }),
}
