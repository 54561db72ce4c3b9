import { onUnmounted, reactive } from 'vue'
import { explainFailure } from '@/service/explainedRefusals'
import { hasLoginEnded } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { isShortOfPoints, pointsNeeded, type Task } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { onPageUnload } from '@/shell/pages/hooks'
import { openPage } from '@/utils/page'
import { pause, untilSeen } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'
import type { Fields } from '@/utils/values'
import { noteWorks, openWorks } from '@/works/openWorks'
import type { OrderBook } from './orderBook'
import type { Outcome } from './sendCopies'
import { type Job, pointsOf, type Result, type StudioForm, type Success, totalOf } from './studio'
import { useAssistant } from './useAssistant'

/** The studio that an order comes from. */
export interface OrderingStudio<Form extends StudioForm> {
  /** What the user orders here, such as the route: what is noted about an order belongs to it. */
  place: string
  job(): Job<Form>
  refreshAccount(): unknown
  /** The account and the prices. */
  refreshAll(): Promise<unknown>
  finish?(task: Task, ordered: Form): unknown
  follow?(task: Task): void
  offerInstead?(): unknown
}

interface StudioWithPoints<Form extends StudioForm> extends OrderingStudio<Form> {
  offerPoints(cost: number): void
  openLedger(): unknown
  submitAgain(): unknown
  book: OrderBook
}

/** Where the result will stand. */
const placeOf = ({ works }: Job<never>) => (works?.page ? '历史记录' : '作品')

/** Tells how an order went, wherever its user is by then, and leads them on. */
export function useOutcome<Form extends StudioForm>(form: Form, studio: StudioWithPoints<Form>) {
  const { answerAssistant } = useAssistant()
  const success = reactive({
    isOpen: false,
    title: undefined as string | undefined,
    text: '' as string | undefined,
    again: undefined as string | undefined,
  })
  /** Some copies were refused: whoever orders them anew needs the same words. */
  let isPart = false
  let hasLeft = false
  const leave = () => void (hasLeft = true)
  // Nobody reads a popup on a page that slides away.
  onPageUnload(leave)
  onUnmounted(leave)

  /** `ordered` is the form as it was sent. */
  async function tell({ taken, lost, refused }: Outcome, job: Job<Form>, ordered: Form) {
    const [task] = taken
    if (lost.length) return studio.book.tellLost(() => tellLost(job, taken.length))
    if (!task) return tellRefusal(refused[0], job)
    if (job.result) return deliver(job.result(task.answer), job, task, ordered)
    // The works tab opens there, whichever way the user takes.
    if (job.works && !job.works.page) noteWorks({ ...job.works, refresh: true })
    // An answer that the user could go on without is the result itself, where it ends on the page.
    const isDone = job.leavesPageOpen && job.success?.ending === 'page'
    const submitted = `任务${isDone ? '已完成' : '已提交'}，可在${placeOf(job)}中查看`
    isPart = refused.length > 0
    const part = isPart ? tellPart(taken.length, refused, job) : ''
    if (hasLeft) return dialogs.toast({ title: part || submitted, duration: 4000 })
    taken.forEach((task) => studio.follow?.(task))

    const { toast, partly } = job.success ?? {}
    let words = part || toast
    const task_id = taken.find(({ id }) => id)?.id ?? job.report?.task_id ?? ''
    const hasGoneBack = reportToAssistant(job, task, task_id)
    if (hasGoneBack && !part) words = submitted

    // Elsewhere, nothing else tells of the order.
    if (words) dialogs.toast({ title: words, duration: part || hasGoneBack ? 4000 : 2500 })
    if (!hasGoneBack && (!part || typeof partly === 'function')) await end(job, task, ordered)
  }

  /** Says how many copies were taken, so that the user can order the rest. */
  function tellPart(taken: number, refused: unknown[], { copies = 1, success }: Job<Form>) {
    const { partly = '部分任务提交失败' } = success ?? {}
    // After a login has ended, the rest was not even sent.
    const all = Math.max(copies, taken + refused.length)
    const words =
      typeof partly === 'string' ? `${partly} (${taken}/${all})` : partly(failureText(refused.at(-1), ''))
    return [words, `已提交 ${taken} 个，未提交 ${all - taken} 个`].filter(Boolean).join('；')
  }

  function reportToAssistant({ report }: Job<Form>, { answer }: Task, task_id: string) {
    if (!report) return false
    const cost = typeof report.cost === 'function' ? report.cost(answer) : report.cost
    return answerAssistant({ ...report, cost, task_id })
  }

  /** The result finds its user on whatever page they are. */
  async function deliver(result: Result | string, job: Job<Form>, task: Task, ordered: Form) {
    const { report, success = {} } = job
    if (typeof result === 'string') {
      dialogs.toast({ title: result, duration: 3000 })
      return hasLeft ? undefined : studio.offerInstead?.()
    }
    const { route, keep } = result
    keep?.()
    if (hasLeft) {
      const { confirm } = await dialogs.modal({
        title: '处理完成',
        content: `您刚才提交的${report ? `“${report.module_title}”` : '任务'}已有结果`,
        confirmText: '查看结果',
        cancelText: '关闭',
        // What is kept nowhere must be seen now.
        showCancel: keep !== undefined,
      })
      if (confirm) openPage(route)
      return
    }
    if (success.toast) dialogs.toast({ title: success.toast, duration: 2500 })
    if (success.ending !== 'page') return openPage(route)
    await studio.finish?.(task, ordered)
    await untilSeen()
  }

  /** The button stays busy until the outcome is in view: another tap would pay again. */
  async function end(job: Job<Form>, task: Task, ordered: Form) {
    const { success: words = {}, works, leavesPageOpen } = job
    const { ending = 'popup' } = words
    if (ending === 'page') {
      await studio.finish?.(task, ordered)
      return untilSeen()
    }
    if (ending === 'works' && works) {
      await pause(works.delay ?? 800)
      return openWorks({ refresh: true, ...works })
    }
    if (leavesPageOpen) empty(words, ordered)
    tellSuccess(words, task.answer)
  }
  function tellSuccess({ title, text, again }: Success<Form> = {}, answer: Fields = {}) {
    const told = typeof text === 'function' ? text(answer) : text
    Object.assign(success, { isOpen: true, title, text: told, again })
  }

  /** Says that the answer was lost, and leads to where the job would show: ordered again, it could be paid twice. */
  async function tellLost(job: Job<Form>, taken = 0) {
    const { works, result } = job
    if (result && totalOf(job) === 0)
      return dialogs.toast({ title: '网络中断，没有收到结果，请重试', duration: 3000 })
    const unknown = result ? '网络中断，没有收到结果，但积分可能已扣除' : '网络中断，任务可能已提交'
    const begin = taken ? `${taken} 个任务已提交，其余没有收到结果` : unknown
    const content = works
      ? `${begin}，请先到${placeOf(job)}中查看`
      : `${begin}，请先查看积分明细，再决定是否重试`
    if (hasLeft) return dialogs.toast({ title: content, duration: 3000 })
    const { confirm } = await dialogs.modal({
      title: '提交结果未知',
      content,
      confirmText: works ? `查看${placeOf(job)}` : '查看积分',
      cancelText: '关闭',
    })
    void studio.refreshAccount()
    if (!confirm) return
    if (!works) return studio.openLedger()
    showResults()
  }

  /** The points may have been spent, or the price have risen, since the page has read them. */
  async function tellShortage(reason: unknown) {
    await studio.refreshAll()
    if (!hasLeft) studio.offerPoints(pointsNeeded(reason) ?? pointsOf(studio.job()) ?? 0)
  }

  async function tellRefusal(reason: unknown, job: Job<Form>) {
    if (!hasLeft && isShortOfPoints(reason)) return tellShortage(reason)
    const isSignedOut = hasLoginEnded(reason)
    // What was chosen may no longer be offered.
    if (!hasLeft && !isSignedOut) void studio.refreshAll()
    if (isSignedOut) dialogs.toast({ title: '登录已失效，任务未提交。登录后可以继续', duration: 3000 })
    const { refusal = '', failed, offersRetry, explains } = job
    const otherwise = failed ?? (refusal ? '请重试' : '提交失败，请重试')
    const content = failureText(reason, otherwise)
    if (explains && !hasLeft) return explainFailure(reason, explains, otherwise)
    if (!offersRetry || !content || hasLeft) {
      showFailure(reason, otherwise, refusal)
      return content && !hasLeft ? studio.offerInstead?.() : undefined
    }
    const { confirm } = await dialogs.modal({
      title: '提交失败',
      content,
      confirmText: '重试',
      cancelText: '取消',
    })
    if (confirm) await studio.submitAgain()
  }

  /** After a reload: says how the last submit ended, as far as anybody knows. */
  function resume() {
    const { success, result } = studio.job()
    // What was made at once has shown itself, or lies where its page finds it.
    const isInView = result || success?.ending === 'page'
    if (!isInView && studio.book.isTaken()) tellSuccess(success)
    void studio.book.tellLost(() => tellLost(studio.job()))
  }

  function close() {
    success.isOpen = false
    studio.book.forgetTaken()
  }
  /** After a submit the list is loaded anew. */
  function showResults() {
    close()
    const { works } = studio.job()
    if (works) setTimeout(() => openWorks({ refresh: true, ...works }), works.delay ?? 100)
  }

  function startAnew() {
    close()
    if (isPart) return
    const { success: words = {}, leavesPageOpen } = studio.job()
    if (!leavesPageOpen) empty(words)
    const { cleared = '已清空，可继续生成' } = words
    if (cleared) uiKit.toast(cleared)
  }

  /** Makes room for the next order. What the user has changed since `ordered` belongs to it already. */
  function empty({ clears }: Success<Form>, ordered: Form = form) {
    for (const [field, value] of Object.entries(form)) {
      const isText = field === 'prompt' || Array.isArray(value)
      if (!(clears ? clears.includes(field as never) : isText)) continue
      if (JSON.stringify(value) !== JSON.stringify(ordered[field as keyof Form])) continue
      const nothing = Array.isArray(value) ? [] : typeof value === 'string' ? '' : null
      Object.assign(form, { [field]: nothing })
    }
  }

  return { success, tell, tellShortage, resume, showResults, startAnew }
}
