import { computed, onUnmounted, ref } from 'vue'
import { agreesTo } from '@/points/agreesTo'
import { useShortage } from '@/points/useShortage'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { type Hold, withLoading } from '@/shell/dialogs/loading'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { onPageUnload, usePage } from '@/shell/pages/hooks'
import type { useKeptForm } from '@/ui/form/useKeptForm'
import { uiKit } from '@/utils/uiKit'
import { copyOf } from '@/utils/values'
import { orderBook } from './orderBook'
import { type Outcome, sendCopies } from './sendCopies'
import { type Job, pointsOf, type StudioForm, totalOf } from './studio'
import { type OrderingStudio, useOutcome } from './useOutcome'

interface StudioWithPrices<Form extends StudioForm> extends OrderingStudio<Form> {
  /** The service is about to name the price of these options. */
  isQuoteAwaited(): boolean
  /** What stands on the page against any order. */
  fault(): string | false | undefined
  /** Asks again for all that the price still waits for; the job then stands on it. */
  complete(): Promise<Job<Form>>
  /** Keeps what is written, and no order. */
  kept: Pick<ReturnType<typeof useKeptForm<Form>>, 'send' | 'noteOrdered'>
  /** Runs right before the order leaves the phone. */
  onLeave(): void
  /** See `StudioPage`. */
  hasFailed?(): boolean
}

/** From the tap on the main button to the outcome. Nobody pays more than the button has said without being asked. */
export function useOrder<Form extends StudioForm>(form: Form, studio: StudioWithPrices<Form>) {
  const page = usePage()
  const user = useUserStore()
  const isBusy = ref(false)
  /** The order has left the phone and its page, and the answer is awaited. */
  const isAwaited = ref(false)
  /** What the last tap has found missing. */
  const fault = ref('')
  const book = orderBook(studio.place, page.id)
  const { shortage, offerPoints, buyPoints, openLedger } = useShortage()
  const { success, tell, tellShortage, ...outcome } = useOutcome(form, {
    ...studio,
    offerPoints,
    openLedger,
    submitAgain,
    book,
  })
  let hasLeft = false
  function leave() {
    hasLeft = true
    book.forgetTaken()
  }
  onPageUnload(leave)
  onUnmounted(leave)

  /** What the button says for sure: the least price of a range, and nothing while the price is unknown. */
  const said = computed<number | undefined>((last) => {
    const job = studio.job()
    const total = job.least ?? totalOf(job)
    // The page's own guess would show for a moment only.
    return total !== undefined && studio.isQuoteAwaited() ? (last ?? total) : total
  })

  /** No open popup lets a tap or a key through to the page; what follows an order must be answered before the next. */
  function isReady(): boolean {
    if (isBusy.value || success.isOpen || shortage.isOpen) return false
    const faults = [...studio.job().checks, studio.fault()]
    fault.value = faults.find((found) => typeof found === 'string') ?? ''
    if (fault.value) uiKit.toast(fault.value)
    return !fault.value
  }

  async function submit() {
    if (!isReady()) return
    const job = studio.job()
    isBusy.value = true
    try {
      const options = { page, cancelled: '已取消提交' }
      const order = await withLoading(job.loading ?? '提交中...', (hold) => place(hold, said.value), options)
      if (!order) return
      await tell(await order.outcome, order.job, order.form)
      const isInView = success.isOpen || order.job.success?.ending === 'page'
      if (hasLeft || !isInView) book.forgetTaken()
    } catch (error) {
      // What must be done before the order can refuse it for the same reason.
      if (isShortOfPoints(error)) await tellShortage(error)
      else if (!wasCancelled(error)) showFailure(error, '提交失败，请重试')
    } finally {
      isBusy.value = false
    }
  }
  function submitAgain() {
    isBusy.value = false
    return submit()
  }

  /** Sends the job as it is at the tap; nothing when a check or the user says no. */
  async function place(hold: Hold, promised: number | undefined) {
    const stopIfCancelled = () => {
      if (hold.signal.aborted || hasLeft) throw new ShellFailure('submit', 'cancel')
    }
    const job = await studio.complete()
    stopIfCancelled()
    const total = totalOf(job)
    if (!(await passes(job, pointsOf(job)))) return undefined
    stopIfCancelled()
    if (studio.hasFailed?.()) book.forgetTaken()
    if (!(await agreesTo(total, promised, job)) || !(await book.mayGo(form))) return undefined

    const request = typeof job.request === 'function' ? await job.request(hold.signal) : job.request
    const ordered = copyOf(form)
    let close: ReturnType<typeof book.leave> | undefined
    let letPageGo = () => {}
    const departure = new Promise<void>((resolve) => (letPageGo = resolve))
    const onLeave = () => {
      // The other copies follow, wherever the user is by then.
      if (close) return
      stopIfCancelled()
      // Nobody pays twice for what was free.
      close = book.leave(total === 0 ? undefined : ordered)
      hold.letGo()
      studio.onLeave()
      void studio.kept.send(() => outcome)
      if (!job.leavesPageOpen) return
      isAwaited.value = true
      letPageGo()
    }
    function settle(outcome: Outcome) {
      isAwaited.value = false
      const { taken, lost, refused } = outcome
      if (!lost.length && !refused.length) studio.kept.noteOrdered(ordered)
      close?.(lost.length ? 'sent' : taken.length ? 'taken' : undefined)
      studio.refreshAccount()
      return outcome
    }
    // `onLeave` needs it, and may run at once.
    const outcome: Promise<Outcome> = Promise.resolve()
      .then(() => sendCopies(request, job, onLeave))
      .then(settle)
    await Promise.race([departure, outcome])
    return { job, outcome, form: ordered }
  }

  async function passes({ checks }: Job<Form>, total: number | undefined) {
    const order = { total, balance: user.points, offerPoints: () => offerPoints(total ?? 0) }
    for (const check of checks) {
      if (!check) continue
      if (typeof check === 'string') uiKit.toast(check)
      if (typeof check === 'string' || !(await check(order))) return false
    }
    return true
  }

  return {
    ...outcome,
    success,
    said,
    isBusy,
    isAwaited,
    fault,
    shortage,
    isReady,
    submit,
    buyPoints,
    openLedger,
  }
}
