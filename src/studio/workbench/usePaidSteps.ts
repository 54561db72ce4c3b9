import { onUnmounted, ref, watch } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { useShortage } from '@/points/useShortage'
import { ApiError, hasLoginEnded, mayHaveRun } from '@/service/http'
import { ownNote } from '@/service/session/ownNote'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints, pointsNeeded, type TaskRequest } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { wasCancelled } from '@/shell/failure'
import { usePage } from '@/shell/pages/hooks'
import { running } from '@/shell/running'
import { untilSeen } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import { orderBook } from '../orderBook'
import { asking, Question } from './asking'
import { askForConsent } from './consent'

/** What one tap of a workbench orders. */
export interface PaidStep {
  /** Points; 0 is free, and undefined what only the service knows. */
  price: number | undefined
  /** The price could not be read again, and may have risen. */
  isGuess?: boolean
  request: TaskRequest
  /** What is paid for, where the request only names it. */
  of?: unknown
  /** In place of a reason, when there is none. */
  failed?: string
  /** What the user reads once it is ordered, where the page says nothing more. */
  taken?: string
}

/** The button may already offer the next step, such as another shot: only what the user has read is paid for. */
const keyOf = ({ request, of }: PaidStep) => JSON.stringify([request, of])

/**
 * Pays for the steps of a workbench. The work itself tells what comes next: `look` reads it, and its prices, before each
 * order, so whoever taps again after a lost answer, on another phone or behind a reload never pays twice. `stage` says
 * how far the work is, once that is known.
 */
export function usePaidSteps(
  look: () => Promise<unknown>,
  stage: () => string | undefined,
  prepare?: () => Promise<unknown>,
) {
  const page = usePage()
  const { withLogin } = useLoginGate()
  const user = useUserStore()
  const { shortage, offerPoints, buyPoints, openLedger } = useShortage()
  const isBusy = ref(false)
  /** An order may take minutes to show in the work. Whatever is ordered meanwhile would be paid besides. */
  const book = orderBook(page.fullPath, page.id)
  const anyStep = {}
  /** When the last order left, and in which stage. It has arrived as soon as the work is in another one. */
  const left = ownNote<{ stage: string; time: number }>(`ORDERED_${page.fullPath}`, {
    seconds: 86_400,
    isOfPage: true,
  })
  watch(
    stage,
    (now) => {
      const { stage: before, time = 0 } = left.read()
      if (!now || !before || now === before) return
      book.forget(anyStep)
      left.write({ stage: now, time })
    },
    { immediate: true },
  )
  const orderedAt = () => left.read().time ?? 0
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))

  /** Whether the service has taken it. `next` tells the step as the work and the page stand now. */
  async function pay(next: () => PaidStep | undefined): Promise<boolean> {
    const wanted = next()
    if (isBusy.value || !wanted) return false
    let [isSent, isTaken] = [false, false]
    const consent = { points: wanted.price ?? 0 }
    isBusy.value = true
    try {
      await withLoading(
        '提交中...',
        ({ signal, letGo }) =>
          // Each order reads what the one before has left behind.
          asking(() =>
            running.inTurn(page.fullPath, async () => {
              const stopIfCancelled = () => signal.throwIfAborted()
              const readStep = async () => {
                await look()
                stopIfCancelled()
                const step = next()
                if (step && keyOf(step) === keyOf(wanted)) return step
                return uiKit.toast('作品已更新，请确认后再提交')
              }
              const [step] = await Promise.all([readStep(), user.getUserBalance()])
              stopIfCancelled()
              if (!step) return
              if (step.price && step.price > (user.points ?? Infinity)) return offerPoints(step.price)
              askForConsent(step.isGuess ? undefined : step.price, consent)
              if (book.has(anyStep)) throw new Question(() => book.mayGo(anyStep))
              await prepare?.()
              // Somebody may have written something else meanwhile.
              if (prepare && !(await readStep())) return
              letGo()
              isSent = true
              left.write({ stage: stage() ?? '', time: Date.now() })
              await book.send(step.request, anyStep).catch(async (error: unknown) => {
                if (!mayHaveRun(error)) left.remove()
                if (!mayHaveRun(error) || hasLeft) throw error
                // The work tells whether it has arrived, unless it cannot be reached either.
                await look().catch(() => Promise.reject(error))
                const now = next()
                if (now && keyOf(now) === keyOf(wanted))
                  throw new ApiError('网络中断，没有查到本次提交，请稍后重试')
                book.forget(anyStep)
              })
              isTaken = true
            }),
          ),
        { page, cancelled: '已取消提交' },
      )
    } catch (error) {
      if (!wasCancelled(error)) tellFailure(error, wanted, isSent)
    } finally {
      await look().catch(() => undefined)
      events.emit('points:changed')
      const letGo = () => void (isBusy.value = false)
      // The button may offer the next shot already.
      if (isTaken) void untilSeen().then(letGo)
      else letGo()
    }
    return isTaken
  }

  function tellFailure(error: unknown, { price, failed = '提交失败，请重试' }: PaidStep, isSent: boolean) {
    if (hasLoginEnded(error))
      dialogs.toast({ title: '登录已失效，任务未提交。登录后可以继续', duration: 3000 })
    if (!isSent) return showFailure(error, failed)
    if (hasLeft) return dialogs.toast({ title: '提交结果未知，请到作品中查看', duration: 3000 })
    // The page asks on.
    if (mayHaveRun(error)) return dialogs.toast({ title: '网络中断，正在确认是否已提交', duration: 3000 })
    if (isShortOfPoints(error)) return offerPoints(pointsNeeded(error) ?? price ?? 0)
    return showFailure(error, failed)
  }

  return {
    isBusy,
    /** When the last order left that was not refused; 0 when there is none. */
    orderedAt,
    /** The last order has no answer, and may still arrive: whoever follows the work goes on asking. */
    isAwaited: () => !isBusy.value && book.has(anyStep) && Date.now() - orderedAt() < 180_000,
    shortage,
    buyPoints,
    openLedger,
    pay: (next: () => PaidStep | undefined) =>
      new Promise<boolean>((resolve) => {
        let hasBegun = false
        withLogin(() => {
          hasBegun = true
          void pay(next).then(resolve)
        })
        if (!hasBegun) resolve(false)
      }),
  }
}
export type PaidSteps = ReturnType<typeof usePaidSteps>
