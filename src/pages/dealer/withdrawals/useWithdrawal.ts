import { defineStore } from 'pinia'
import { computed, reactive, ref, toRef, watch } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { showAccountChange } from '@/service/showAccountChange'
import { showFailure } from '@/service/showFailure'
import { mayHaveRun } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { withLoading } from '@/shell/dialogs/loading'
import { onPageLoad } from '@/shell/pages/hooks'
import { useKeptForm } from '@/ui/form/useKeptForm'
import { uiKit } from '@/utils/uiKit'
import { asNumber, type Fields } from '@/utils/values'
import { useReviewGate } from '../parts/useReviewGate'
import { useWayBack } from '../parts/useWayBack'
import { whenSignedIn } from '../parts/whenSignedIn'
import { usePaymentCode } from './usePaymentCode'
import { amountOf, noObjection, objectionTo, readVerdict } from './withdrawalForm'
import { useWithdrawalSettings } from './withdrawalSettings'

/** What shows whether a withdrawal has arrived. */
interface Standing {
  count: number
  balance: number
}

/** Outlives the page: nobody sends a withdrawal beside one that is still on its way, or whose fate is unknown. */
const useOutgoing = defineStore('withdrawal', () => ({
  isSending: ref(false),
  /** How things stood before a request that nobody has answered. */
  unanswered: ref<Standing>(),
}))

/** The form of a withdrawal, and the one request that comes of it. */
export function useWithdrawal() {
  const isClosed = useReviewGate()
  const user = useUserStore()
  const outgoing = useOutgoing()
  const leaveIn = useWayBack()
  const { settings, count, isCounted, shown, readToday } = useWithdrawalSettings()
  const verdict = ref(noObjection)
  const paymentCode = usePaymentCode()
  /** As typed, or the whole balance as the service has told it. */
  const price = ref<number | string>('')
  const balance = computed(() => asNumber(user.USERINFO?.balance))

  const unanswered = toRef(outgoing, 'unanswered')
  const kept = useKeptForm(reactive({ price, address: paymentCode.address, unanswered }))
  onPageLoad(() => {
    if (kept.restore() !== 'taken') return
    price.value = ''
    paymentCode.address.value = ''
  })

  const refreshUser = () => user.getUserInfo({ hasChanged: true })
  /** Who cannot be judged may try. */
  async function readEligibility() {
    const answer = await askRecord('Dealer.GetWithdrawalEligibility').catch(() => undefined)
    verdict.value = answer ? readVerdict(answer) : noObjection
  }
  const readRules = () => Promise.all([readToday(), readEligibility()])
  async function load() {
    const { unanswered } = outgoing
    // After a reload, the stored balance may be older than the last withdrawal.
    const [rules, record] = await Promise.allSettled([readRules(), refreshUser()])
    if (rules.status === 'rejected') return showFailure(rules.reason, '提现规则加载失败')
    // The page now shows what has become of it. What is still in the form may be that very withdrawal.
    const isShown = record.status === 'fulfilled' && !price.value
    if (isShown && outgoing.unanswered === unanswered) outgoing.unanswered = undefined
  }
  if (!isClosed) whenSignedIn(load)
  // It may have been sent from this page before, which was then left.
  watch(
    () => outgoing.isSending,
    (isSending) => isSending || readRules().catch(() => undefined),
  )

  const findObjection = () =>
    objectionTo({
      amount: amountOf(price.value),
      balance: balance.value,
      qrcode: paymentCode.code.value,
      verdict: verdict.value,
      count: count.value,
      settings: settings.value,
    })

  async function hasArrived(before: Standing) {
    try {
      await Promise.all([readToday(), refreshUser()])
    } catch {
      throw new ApiError('网络中断，暂时无法确认提现结果，请稍后重试')
    }
    return count.value > before.count || balance.value < before.balance
  }

  /** Resolves to what the user reads once a withdrawal is with the service. */
  async function send(request: Fields): Promise<string> {
    if (outgoing.unanswered) {
      const isThere = await hasArrived(outgoing.unanswered)
      outgoing.unanswered = undefined
      if (isThere) return '上一笔提现申请已提交'
      const objection = findObjection()
      if (objection) throw new ApiError(objection)
    }
    const before = { count: isCounted() ? count.value : Number.MAX_VALUE, balance: balance.value }
    outgoing.unanswered = before
    kept.note('sent')
    try {
      await askService('Dealer.Withdrawal', request, { verb: 'post', timeout: 60_000 })
    } catch (error) {
      outgoing.unanswered = mayHaveRun(error) ? before : undefined
      if (!outgoing.unanswered) throw error
      await new Promise((resolve) => setTimeout(resolve, 1000)) // The service may still be at it.
      if (!(await hasArrived(before))) throw new ApiError('网络中断，提现申请未提交，请重试')
    }
    outgoing.unanswered = undefined
    return '提现申请已提交'
  }

  const isSending = computed(() => outgoing.isSending)
  const isDone = ref(false)

  async function submit() {
    if (isSending.value || isDone.value) return
    // What looks like one may come of the request that nobody has answered: that is found out first.
    const objection = !outgoing.unanswered && findObjection()
    if (objection) return uiKit.toast(objection)

    outgoing.isSending = true
    try {
      const outcome = await withLoading('提交中...', async ({ signal, letGo }) => {
        const request = { method: 1, price: price.value, qrcode: await paymentCode.store() }
        signal.throwIfAborted()
        letGo()
        return send(request)
      })
      isDone.value = true
      kept.note('taken')
      uiKit.toast(outcome)
      leaveIn(800)
      void showAccountChange()
    } catch (error) {
      showFailure(error, '提现失败，请重试')
      // The money may have been withdrawn on another phone.
      void refreshUser().catch(() => undefined)
    } finally {
      outgoing.isSending = false
    }
  }

  return { isClosed, settings, shown, price, paymentCode, isSending, submit }
}
