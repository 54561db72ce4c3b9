import { computed, onUnmounted, reactive, ref } from 'vue'
import { chargeOptions, readStanding } from '@/points/ledger'
import { agreesTo } from '@/points/agreesTo'
import { useShortage } from '@/points/useShortage'
import { askRecord } from '@/service/askService'
import { ApiError, mayHaveRun } from '@/service/http'
import { openLogin } from '@/service/openLogin'
import { isShortOfPoints } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { onPageShow } from '@/shell/pages/hooks'
import { asNumber, asText, type Fields } from '@/utils/values'
import { openCharges } from './openCharges'
import { useOpenCharge } from './useOpenCharge'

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
}

const readQuote = (answer: Fields): Quote => ({
  needLogin: asNumber(answer.need_login) !== 0,
  enabled: asNumber(answer.enabled) !== 0,
  amount: asNumber(answer.amount),
  price: asNumber(answer.price),
  freeLeft: asNumber(answer.free_left),
})
/** A tool whose price cannot be read is free. */
const free: Quote = { needLogin: false, enabled: false, amount: 0, price: 0, freeLeft: 0 }

/** Charges the uses of one tool. The service decides what each costs; nobody pays more than was shown. */
export function useToolboxBilling({ cat, toolId, toolName }: BilledTool) {
  const user = useUserStore()
  const quote = ref<Quote>()
  const { shortage, offerPoints, buyPoints } = useShortage()
  let lastAsked = 0
  const open = useOpenCharge(toolId)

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
  const loadAll = () => Promise.all([loadQuote(), user.getUserBalance()])

  /**
   * Whether the use may go ahead; `finish` or `refund` then ends it. If not, the user knows why. Throws what they have
   * not been told. The signal is that of the cover, which says what takes time.
   */
  async function check(signal?: AbortSignal): Promise<boolean> {
    const shown = quote.value
    const promised = open.isOwed.value ? 0 : (shown?.amount ?? 0)
    const refund = user.hasLogin() ? openCharges.giveBack() : undefined
    // Free uses may have run out since the price was shown, and points been bought or spent.
    let [answer] = await loadAll()
    // Only who needs the points of the last use for this one waits until they are back.
    if (answer && answer.amount > (user.points ?? Infinity) && (await refund)) [answer] = await loadAll()
    const known = answer ?? shown ?? free
    const { needLogin, enabled, amount, price } = known
    if (!enabled || (needLogin && price <= 0)) return true
    // Whoever has left is asked nothing on another page.
    if (open.hasLeft()) return false
    if (needLogin) {
      openLogin()
      return false
    }
    if (user.hasLogin() && (await open.takeOwed(signal))) return true
    // On another page, nobody knows what they are asked for.
    if (open.hasLeft()) return false
    if (amount > (user.points ?? Infinity)) {
      offerPoints(amount)
      return false
    }
    const due = answer || !amount ? amount : undefined
    if (open.hasLeft() || !(await agreesTo(due, promised, { verb: '使用' }))) return false
    return charge(known, signal)
  }

  async function charge(known: Quote, signal?: AbortSignal) {
    const { amount } = known
    // Nobody misses a free use whose answer gets lost.
    const before = amount > 0 && user.hasLogin() ? await readStanding('toolbox') : {}
    open.begin({ amount, before })
    const body = { cat, tool_id: toolId, tool_name: toolName }
    try {
      const answer = await askRecord('ToolboxBilling.Charge', body, chargeOptions)
      open.note({
        stage: 'paid',
        logId: asText(answer.log_id),
        amount: asNumber(answer.amount, amount),
      })
      return true
    } catch (error) {
      if (mayHaveRun(error)) {
        // The service may only have counted a free use, or not even that.
        if (!amount || (await open.takeOwed(signal))) return true
        throw new ApiError('网络中断，本次没有扣费，请重试')
      }
      open.finish()
      if (!isShortOfPoints(error)) throw error
      const [now = known] = await loadAll()
      offerPoints(now.amount)
      return false
    } finally {
      events.emit('points:changed')
      void loadQuote()
    }
  }

  /** Gives the last charge back. */
  async function refund() {
    open.fail()
    await catchUp()
  }
  async function catchUp() {
    if (user.hasLogin()) await openCharges.giveBack()
    await loadQuote()
    await open.tellOwed()
  }

  const costLabel = computed(() => {
    if (open.isOwed.value) return '上次已扣费，本次免费'
    if (!quote.value) return ''
    const { amount, price, freeLeft } = quote.value
    if (amount > 0) return `消耗 ${amount} 积分`
    return price > 0 && freeLeft > 0 ? `限时免费 · 今日剩 ${freeLeft} 次` : '限时免费'
  })

  onPageShow(catchUp)
  onUnmounted(device.onNetworkChange(({ isConnected }) => void (isConnected && catchUp())))
  onUnmounted(events.on('loginSuccess', loadQuote))

  const cost = computed(() => quote.value?.amount ?? 0)
  const { isOwed, finish } = open
  return reactive({
    check,
    finish,
    refund,
    isOwed,
    cost,
    costLabel,
    shortage,
    offerPoints,
    buyPoints,
  })
}
export type ToolboxBilling = ReturnType<typeof useToolboxBilling>
