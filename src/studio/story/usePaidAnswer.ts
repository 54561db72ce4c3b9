import { agreesTo } from '@/points/agreesTo'
import { offerPlans } from '@/points/offerPlans'
import { mayHaveRun } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { refreshPublicConfig } from '@/service/tenant/publicConfig'
import { useWebConfigStore, type WebConfig } from '@/service/tenant/webconfig'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { asNumber, type Fields } from '@/utils/values'
import { orderBook } from '../orderBook'
import { useSingleWork } from '../singleWork'

interface Question {
  method: string
  body: Fields
  /** The tenant's settings that make up its price. */
  price: (keyof WebConfig)[]
  /** On the cover of the page while the service works. */
  busy: string
  /** Keeps the answer where the next visit finds it, too, or throws when it holds nothing of use. */
  take: (answer: unknown) => void
  /** In place of a reason, when there is none. */
  failed: string
}

/** Undefined while the tenant's settings are not known. */
export function settingsPrice(names: Question['price']): number | undefined {
  const { WEBCONFIG } = useWebConfigStore()
  return WEBCONFIG ? names.reduce((sum, name) => sum + asNumber(WEBCONFIG[name]), 0) : undefined
}

/** Empty while the price is not known. */
export function priceText(names: Question['price'], unit = '算力'): string {
  const price = settingsPrice(names)
  return price === undefined ? '' : `${price}${unit}`
}
/** What a button says, with its price. */
export function priced(label: string, names: Question['price'], unit?: string): string {
  const price = priceText(names, unit)
  return price ? `${label}(${price})` : label
}

/**
 * Asks for answers that cost points, one at a time for each tool. Who goes back, or leaves the page, stops waiting but has
 * paid: the answer is kept all the same.
 */
export function usePaidAnswer(tool: string) {
  const { run, isBusy, about } = useSingleWork(tool)
  const book = orderBook(tool)
  const tellLost = () => dialogs.toast({ title: '网络中断，没有收到结果，但积分可能已扣除', duration: 3000 })
  void book.tellLost(tellLost)

  /** The price may have risen since the button has named it. */
  async function mayPay({ price, busy }: Question) {
    const told = settingsPrice(price)
    const isKnown = await withLoading(busy, () => refreshPublicConfig())
    return agreesTo(isKnown ? settingsPrice(price) : undefined, told)
  }

  async function obtain(question: Question) {
    const { method, body, busy, take } = question
    if (!(await mayPay(question)) || !(await book.mayGo(body))) return
    const taken = book.send({ method, body }, body).then(({ payload }) => {
      events.emit('points:changed')
      take(payload)
    })
    // Who stops waiting still hears of a failure.
    withLoading(busy, () => taken, { cancelled: '完成后会保留在这里' }).catch(() => undefined)
    await taken
  }

  async function tell(error: unknown, { failed, price }: Question) {
    if (isShortOfPoints(error)) await offerPlans({}, settingsPrice(price))
    else if (mayHaveRun(error)) void book.tellLost(tellLost)
    else showFailure(error, failed)
  }
  const ask = (question: Question) =>
    run(question.busy, () => obtain(question)).catch((error: unknown) => tell(error, question))

  return {
    ask,
    isBusy,
    /** What the tool is at work on, in words. */
    awaited: about,
  }
}
