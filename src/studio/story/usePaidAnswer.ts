import { canRecharge } from '@/points/ad'
import { useShortage } from '@/points/useShortage'
import { askService } from '@/service/askService'
import { showFailure } from '@/service/showFailure'
import { isShortOfPoints, mayHaveRun } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import type { Fields } from '@/utils/values'

interface Question {
  /** On the cover of the page while the service works. */
  busy: string
  /** Keeps the answer, or throws when it holds nothing of use. */
  take: (answer: unknown) => void
  /** In place of a reason, when there is none. */
  failed: string
}

/**
 * Asks for answers that cost points. Who goes back stops waiting but has paid: the answer is kept all the same, and
 * whoever asks the same thing again meanwhile waits on and pays no second time.
 */
export function usePaidAnswer() {
  let running: { question: string; answer: Promise<void> } | undefined
  const { buyPoints } = useShortage(() => undefined)

  function send(method: string, params: Fields, take: Question['take']) {
    const question = JSON.stringify([method, params])
    if (running?.question === question) return running.answer
    const asked = { question, answer: Promise.resolve() }
    // What is written or drawn takes its time.
    asked.answer = askService(method, params, { verb: 'post', timeout: 300_000 })
      .then((answer) => running === asked && take(answer))
      .then(() => events.emit('points:changed'))
      .finally(() => running === asked && (running = undefined))
    running = asked
    return asked.answer
  }

  async function offerPoints() {
    const { confirm } = await dialogs.modal({
      title: '积分不足',
      content: '您的积分不足以完成本次生成',
      confirmText: '去充值',
      cancelText: '取消',
    })
    if (confirm) buyPoints()
  }

  return async function ask(method: string, params: Fields, { busy, take, failed }: Question) {
    try {
      const answer = send(method, params, take)
      await withLoading(busy, () => answer, { cancelled: '完成后会保留在这里' })
    } catch (error) {
      if (isShortOfPoints(error) && canRecharge()) await offerPoints()
      else if (mayHaveRun(error))
        dialogs.toast({ title: '网络中断，没有收到结果，但积分可能已扣除', duration: 3000 })
      else showFailure(error, failed)
    }
  }
}
