import { ref } from 'vue'
import { agreesTo } from '@/points/agreesTo'
import { offerPlans } from '@/points/offerPlans'
import { useSession } from '@/service/session/session'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints, mayHaveRun } from '@/service/tasks'
import { refreshPublicConfig } from '@/service/tenant/publicConfig'
import { useWebConfigStore, type WebConfig } from '@/service/tenant/webconfig'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { asNumber, type Fields } from '@/utils/values'
import { lostOrder, textOfOrder } from '../lostOrder'
import { untilSeen } from '../useOutcome'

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
function settingsPrice(names: Question['price']): number | undefined {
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

/** Answers that are paid for and were not taken yet. */
const waiting = new Map<string, Promise<unknown>>()
/** The last question of each tool: what is answered to an older one does not take the place of its answer. */
const newest = new Map<string, string>()

/**
 * Asks for answers that cost points. Who goes back, or leaves the page, stops waiting but has paid: the answer is kept
 * all the same, and whoever asks the same thing again gets it and pays no second time.
 */
export function usePaidAnswer(tool: string) {
  const isBusy = ref(false)

  /** The price may have risen since the button has named it. */
  async function mayPay({ price, busy }: Question) {
    const told = settingsPrice(price)
    const isKnown = await withLoading(busy, () => refreshPublicConfig())
    return agreesTo(isKnown ? settingsPrice(price) : undefined, told)
  }

  async function ask(question: Question) {
    const { method, body, busy, take } = question
    const key = textOfOrder([useSession().OWNER, method, body])
    const lost = lostOrder(body, method)
    if (!waiting.has(key)) {
      if (!(await mayPay(question)) || !(await lost.mayGo())) return
      const answer = lost.send({ method, body, silent: true }).then(({ payload }) => payload)
      waiting.set(key, answer)
      answer.then(
        () => events.emit('points:changed'),
        () => waiting.delete(key),
      )
    }
    newest.set(tool, key)
    const taken = waiting.get(key)!.then((answer) => {
      if (newest.get(tool) !== key) return
      waiting.delete(key)
      take(answer)
    })
    await withLoading(busy, () => taken, { cancelled: '完成后会保留在这里' })
    await untilSeen()
  }

  async function askOnce(question: Question) {
    if (isBusy.value) return
    isBusy.value = true
    try {
      await ask(question)
    } catch (error) {
      if (isShortOfPoints(error)) await offerPlans()
      else if (mayHaveRun(error))
        dialogs.toast({ title: '网络中断，没有收到结果，但积分可能已扣除', duration: 3000 })
      else showFailure(error, question.failed)
    } finally {
      isBusy.value = false
    }
  }
  return { ask: askOnce, isBusy }
}
