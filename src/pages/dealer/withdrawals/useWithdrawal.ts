import { defineStore } from 'pinia'
import { computed, reactive, ref, watch } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { ApiError, mayHaveRun } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { showAccountChange } from '@/service/showAccountChange'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { askUncovered, type Hold, withLoading } from '@/shell/dialogs/loading'
import { onPageLoad, usePage } from '@/shell/pages/hooks'
import { isBlank, useKeptForm } from '@/ui/form/useKeptForm'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'
import { useReviewGate } from '../parts/useReviewGate'
import { useWayBack } from '../parts/useWayBack'
import { whenSignedIn } from '../parts/whenSignedIn'
import { yuan } from '../parts/yuan'
import { usePaymentCode } from './usePaymentCode'
import { amountOf, noObjection, objectionTo, readVerdict } from './withdrawalForm'
import { useWithdrawalSettings } from './withdrawalSettings'

const arrived = '上一笔提现申请已提交'

/** A withdrawal that nobody has answered yet, and how things stood before it. */
interface Unanswered {
  price: number
  count: number
  balance: number
}
/** It outlives the page and the app: the service may still be at it, and the next one would be paid besides. */
const unanswered = ownNote<Unanswered>('WITHDRAWAL', { seconds: 86_400 })
const unansweredOne = () => {
  const { price, count, balance } = unanswered.read()
  return price === undefined ? undefined : ({ price, count, balance } as Unanswered)
}

/** Outlives the page, which may be opened again while one is being sent. */
const useOutgoing = defineStore('withdrawal', () => ({ isSending: ref(false) }))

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

  const form = reactive({ price, address: paymentCode.address })
  const kept = useKeptForm(form, usePage().route)
  const isDone = ref(false)
  const empty = () => Object.assign(form, { price: '', address: '' })
  onPageLoad(() => void (kept.restore() || kept.takeUp()))

  /** Who cannot be judged may try. */
  async function readEligibility() {
    const answer = await askRecord('Dealer.GetWithdrawalEligibility').catch(() => undefined)
    verdict.value = answer ? readVerdict(answer) : noObjection
  }
  /** All that a withdrawal is judged by. It changes at midnight, with each commission and on other phones. */
  async function look() {
    if (!user.hasLogin()) return
    await Promise.all([readToday(), readEligibility(), user.getUserInfo({ hasChanged: true })])
  }

  /** Closes the unanswered one if the page now shows that the service has taken it. */
  function settle(): boolean {
    const before = unansweredOne()
    if (!before || (count.value <= before.count && balance.value >= before.balance)) return false
    unanswered.remove()
    return true
  }
  async function load() {
    const sum = unansweredOne()?.price
    try {
      await look()
    } catch (error) {
      return showFailure(error, '提现规则加载失败')
    }
    if (outgoing.isSending || !settle()) return
    dialogs.toast({ title: arrived, duration: 4000 })
    // What is still in the form is that very withdrawal.
    if (amountOf(price.value) === sum) empty()
  }
  if (!isClosed) whenSignedIn(load)
  // It may have been sent from this page before, which was then left. What was refused goes on here.
  watch(
    () => outgoing.isSending,
    (isSending) => {
      if (isSending) return
      if (isBlank(form) && !isDone.value) kept.takeUp()
      look().catch(() => undefined)
    },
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

  async function mayWithdrawAgain({ price }: Unanswered) {
    const { confirm } = await dialogs.modal({
      title: '可能重复提现',
      content: `上一笔 ¥${yuan(price)} 的提现还没有收到结果，可能仍在处理。仍要再提现一次吗？`,
      confirmText: '仍要提现',
      cancelText: '暂不提现',
    })
    return confirm
  }

  /** Resolves to what the user reads once a withdrawal is with the service, and to nothing when they wait. */
  async function send({ signal, letGo }: Hold): Promise<string | undefined> {
    const { withdrawal_fee: fee } = settings.value
    const isKnown = await look().then(
      () => true,
      () => false,
    )
    const open = unansweredOne()
    if (open && !isKnown) throw new ApiError('网络中断，暂时无法确认上一笔提现的结果，请稍后重试')
    if (settle()) return arrived
    if (open && !(await askUncovered(() => mayWithdrawAgain(open)))) return undefined
    const objection = findObjection()
    if (objection) throw new ApiError(objection)
    if (Number(settings.value.withdrawal_fee) > Number(fee))
      throw new ApiError('手续费已调整，请确认实际到账金额后再提现')

    const request = { method: 1, price: price.value, qrcode: await paymentCode.store() }
    signal.throwIfAborted()
    letGo()
    unanswered.write({
      price: amountOf(price.value),
      count: isCounted() ? count.value : Number.MAX_VALUE,
      balance: balance.value,
    })
    await kept.send(async () => {
      try {
        await askService('Dealer.Withdrawal', request, { verb: 'post', timeout: 60_000 })
        unanswered.remove()
      } catch (error) {
        if (!mayHaveRun(error)) {
          unanswered.remove()
          throw error
        }
        await pause(1000) // The service may still be at it.
        await look().catch(() => undefined)
        if (!settle()) throw new ApiError('没有收到提现结果，可能仍在处理，请稍后再看')
      }
      kept.noteOrdered(form)
    })
    return '提现申请已提交'
  }

  const isSending = computed(() => outgoing.isSending)

  async function submit() {
    if (isSending.value || isDone.value) return
    // What the user has left out needs no look at the service.
    if (!amountOf(price.value)) return uiKit.toast(findObjection())

    outgoing.isSending = true
    try {
      const outcome = await withLoading('提交中...', send)
      if (!outcome) return
      isDone.value = true
      empty()
      uiKit.toast(outcome)
      leaveIn(800)
      void showAccountChange()
    } catch (error) {
      showFailure(error, '提现失败，请重试')
    } finally {
      outgoing.isSending = false
    }
  }

  return { isClosed, settings, shown, price, paymentCode, isSending, submit }
}
