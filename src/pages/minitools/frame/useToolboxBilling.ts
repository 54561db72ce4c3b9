import { computed, onUnmounted, reactive, ref } from 'vue'
import { useShortage } from '@/points/useShortage'
import { askRecord } from '@/service/askService'
import { ApiError } from '@/service/http'
import { openLogin } from '@/service/openLogin'
import { isShortOfPoints, mayHaveRun } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { onPageShow } from '@/shell/pages/hooks'
import { localStore } from '@/utils/localStore'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asText, type Fields } from '@/utils/values'

/** By which names the service knows a tool. */
export interface BilledTool {
  cat: 'image' | 'text' | 'qr'
  toolId: string
  toolName: string
}

/** What one use costs now. */
interface Quote {
  needLogin: boolean
  enabled: boolean
  amount: number
  price: number
  freeLeft: number
  balance: number
}

const readQuote = (answer: Fields): Quote => ({
  needLogin: asNumber(answer.need_login) !== 0,
  enabled: asNumber(answer.enabled) !== 0,
  amount: asNumber(answer.amount),
  price: asNumber(answer.price),
  freeLeft: asNumber(answer.free_left),
  balance: asNumber(answer.balance),
})
/** A tool whose price cannot be read is free. */
const free: Quote = { needLogin: false, enabled: false, amount: 0, price: 0, freeLeft: 0, balance: 0 }

/** The charges of uses that came to nothing, until the service has given them back to their owner. */
const openRefunds = {
  key: 'toolbox_refunds',
  read(owner: string): string[] {
    const kept = localStore.get<{ owner: string; charges: string[] }>(this.key)
    return kept?.owner === owner ? kept.charges : []
  },
  write(owner: string, charges: string[]) {
    localStore.set(this.key, { owner, charges })
  },
}

/** What doesn't arrive is sent again at the next chance. */
async function sendRefunds(owner: string) {
  for (const log_id of openRefunds.read(owner)) {
    const answer = askRecord('ToolboxBilling.Refund', { log_id }, { verb: 'post' })
    // A refusal is final, too.
    const isAnswered = await answer.then(
      () => true,
      (error) =>
        error instanceof ApiError && !error.isAnswerLost && !error.originalError && !error.isLoginExpired,
    )
    if (!isAnswered) return
    openRefunds.write(
      owner,
      openRefunds.read(owner).filter((charge) => charge !== log_id),
    )
    events.emit('points:changed')
  }
}

/** Charges the uses of one tool. The service decides what each costs; nobody pays more than was shown. */
export function useToolboxBilling({ cat, toolId, toolName }: BilledTool) {
  const user = useUserStore()
  const quote = ref<Quote>()
  const { shortage, offerPoints, buyPoints } = useShortage(() => quote.value?.balance)
  let lastAsked = 0
  /** The charge to pay back when the use comes to nothing. */
  let logId = ''
  /** What stood in the quote before a charge whose answer was lost. */
  let unanswered: Quote | undefined

  /** Undefined when the service does not tell; what is known then stays. */
  async function loadQuote() {
    const asked = ++lastAsked
    const body = { cat, tool_id: toolId }
    const answer = await askRecord('ToolboxBilling.Quote', body, { verb: 'post' }).then(
      readQuote,
      () => undefined,
    )
    // The newest answer counts, wherever it was asked for.
    if (asked === lastAsked) quote.value = answer ?? quote.value ?? free
    return answer
  }

  /** Whether the use may go ahead; if not, the user knows why. Throws what they have not been told. */
  async function check(): Promise<boolean> {
    logId = ''
    if (unanswered && (await wasPaid(unanswered))) return true
    const shown = quote.value
    // Free uses may have run out since the price was shown, and points been bought or spent.
    const known = (await loadQuote()) ?? shown ?? free
    const { needLogin, enabled, amount, price, balance } = known
    if (needLogin) {
      if (!enabled || price <= 0) return true
      openLogin()
      return false
    }
    if (!enabled) return true
    if (shown && !shown.needLogin && amount > shown.amount) {
      uiKit.toast(`本次需要消耗 ${amount} 积分，请再点一次确认`)
      return false
    }
    if (amount > 0 && balance < amount) {
      offerPoints(amount)
      return false
    }
    return charge(known)
  }

  async function charge(known: Quote) {
    const body = { cat, tool_id: toolId, tool_name: toolName }
    try {
      const answer = await askRecord('ToolboxBilling.Charge', body, { verb: 'post' })
      logId = asText(answer.log_id)
      return true
    } catch (error) {
      if (mayHaveRun(error)) {
        unanswered = known
        if (await wasPaid(known)) return true
        throw new ApiError('网络中断，本次没有扣费，请重试')
      }
      if (!isShortOfPoints(error)) throw error
      offerPoints(((await loadQuote()) ?? known).amount)
      return false
    } finally {
      events.emit('points:changed')
      void loadQuote()
    }
  }

  /** After a lost answer, the points and the free uses tell whether the charge was made. */
  async function wasPaid({ amount, balance, freeLeft }: Quote) {
    const now = await loadQuote()
    if (!now) throw new ApiError('网络中断，暂时查不到本次是否已扣费，请稍后重试')
    unanswered = undefined
    return amount > 0 ? now.balance <= balance - amount : now.freeLeft < freeLeft
  }

  /** Gives the last charge back: the use came to nothing through no fault of the user. */
  async function refund() {
    if (logId) openRefunds.write(user.account, [...openRefunds.read(user.account), logId])
    logId = ''
    await catchUp()
  }
  async function catchUp() {
    if (user.account) await sendRefunds(user.account)
    await loadQuote()
  }

  const costLabel = computed(() => {
    if (!quote.value) return ''
    const { amount, price, freeLeft } = quote.value
    if (amount > 0) return `消耗 ${amount} 积分`
    return price > 0 && freeLeft > 0 ? `限时免费 · 今日剩 ${freeLeft} 次` : '限时免费'
  })

  onPageShow(catchUp)
  onUnmounted(events.on('loginSuccess', loadQuote))
  onUnmounted(events.on('points:changed', () => void (shortage.isOpen && loadQuote())))

  const balance = computed(() => quote.value?.balance ?? 0)
  const cost = computed(() => quote.value?.amount ?? 0)
  return reactive({ check, refund, cost, costLabel, balance, shortage, offerPoints, buyPoints })
}
export type ToolboxBilling = ReturnType<typeof useToolboxBilling>
