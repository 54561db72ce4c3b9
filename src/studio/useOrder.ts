import { computed, onUnmounted, reactive, ref } from 'vue'
import { roundPoints } from '@/points/points'
import { explainFailure } from '@/service/explainedRefusals'
import { ApiError } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { isShortOfPoints, pointsNeeded, type Task } from '@/service/tasks'
import { dialogs } from '@/shell/dialogs'
import { type Hold, withLoading } from '@/shell/dialogs/loading'
import { events } from '@/shell/events'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { usePage } from '@/shell/pages/hooks'
import { visitStorage } from '@/shell/storage'
import type { Stage } from '@/ui/form/useKeptForm'
import { openPage, pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'
import type { Fields } from '@/utils/values'
import { openWorks } from '@/works/openWorks'
import type { Check } from './checks'
import { type Outcome, sendCopies } from './sendCopies'
import type { Job, Result, StudioForm, Success } from './studio'
import { type AssistantReport, useAssistant } from './useAssistant'

/** Points for all copies; undefined while nobody knows it. */
export function totalOf({
  price,
  total,
  copies = 1,
}: Pick<Job, 'price' | 'total' | 'copies'>): number | undefined {
  return total ?? (price === undefined ? undefined : roundPoints(price * copies))
}

type Found = Pick<AssistantReport, 'task_id' | 'result_url' | 'result_text'>

interface Desk<Form extends StudioForm> {
  job(): Job<Form>
  /** The service is about to name the price of these options. */
  isQuoteAwaited(): boolean
  /** Asks again for all that the price still waits for; the job then stands on it. */
  complete(): Promise<Job<Form>>
  balance(): number | undefined
  refreshAccount(): unknown
  /** Keeps how far the submit got, for a reload. */
  note(stage: Stage): void
  /** Lets the form wait for the user's next visit. */
  keepForm(): void
  finish?(task: Task): unknown
  follow?(task: Task): void
  offerInstead?(): unknown
}

/** From the tap on the main button to the outcome. Nobody pays more than the button has said without being asked. */
export function useOrder<Form extends StudioForm>(form: Form, desk: Desk<Form>) {
  const page = usePage()
  const { answerAssistant } = useAssistant()
  const isBusy = ref(false)
  const shortage = reactive({ isOpen: false, cost: 0, deficit: 0 })
  const success = reactive({
    isOpen: false,
    title: undefined as string | undefined,
    text: '' as string | undefined,
    again: undefined as string | undefined,
  })
  /** The form as it was ordered when the answer was lost: another order of it could be paid twice. */
  const uncertain = {
    key: `uncertain:${page.route}`,
    isThis: () => visitStorage.get(uncertain.key) === JSON.stringify(form),
    note: () => visitStorage.set(uncertain.key, JSON.stringify(form)),
    end: () => visitStorage.remove(uncertain.key),
  }
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))

  /** What the button says for sure: the least price of a range, and nothing while the price is unknown. */
  const said = computed<number | undefined>((last) => {
    const job = desk.job()
    const total = job.least ?? totalOf(job)
    // The page's own guess would show for a moment only.
    return total !== undefined && desk.isQuoteAwaited() ? (last ?? total) : total
  })

  function offerPoints(cost: number) {
    const missing = roundPoints(cost - (desk.balance() ?? 0))
    // The service may ask for more than the price that we know.
    Object.assign(shortage, { isOpen: true, cost, deficit: missing > 0 ? missing : cost || 1 })
  }

  /** No open popup lets a tap or a key through to the page; what follows an order must be answered before the next. */
  async function submit() {
    if (isBusy.value || success.isOpen || shortage.isOpen) return
    const job = desk.job()
    const fault = job.checks.find(Boolean)
    if (typeof fault === 'string') return uiKit.toast(fault)
    isBusy.value = true
    try {
      const options = { page, cancelled: '已取消提交' }
      const order = await withLoading(job.loading ?? '提交中...', (hold) => place(hold, said.value), options)
      if (order) await tell(order.outcome, order.job)
    } catch (error) {
      // What must be done before the order can refuse it for the same reason.
      if (isShortOfPoints(error)) offerPoints(totalOf(job) ?? 0)
      else if (!wasCancelled(error)) showFailure(error, '提交失败，请重试')
    } finally {
      isBusy.value = false
    }
  }

  /** Sends the job as it is at the tap; nothing when a check or the user says no. */
  async function place(hold: Hold, promised: number | undefined) {
    const stopIfCancelled = () => {
      if (hold.signal.aborted || hasLeft) throw new ShellFailure('submit', 'cancel')
    }
    const job = await desk.complete()
    stopIfCancelled()
    const total = totalOf(job)
    if (!(await passes(job.checks, total))) return undefined
    stopIfCancelled()
    if (!(await agreesTo(total, promised)) || !(await agreesToRepeat())) return undefined

    const request = typeof job.request === 'function' ? await job.request(hold.signal) : job.request
    let isOnItsWay = false
    const outcome = await sendCopies(request, job, () => {
      // The other copies follow, wherever the user is by then.
      if (!isOnItsWay) stopIfCancelled()
      isOnItsWay = true
      hold.letGo()
      desk.note('sent')
    })
    if (!outcome.lost.length) desk.note('')
    desk.refreshAccount()
    // The user may be back on the same page, which then shows its own balance.
    if (hasLeft) events.emit('points:changed')
    return { job, outcome }
  }

  async function passes(checks: (Check | string | false | undefined)[], total: number | undefined) {
    const order = { total, balance: desk.balance(), offerPoints: () => offerPoints(total ?? 0) }
    for (const check of checks) {
      if (!check) continue
      if (typeof check === 'string') uiKit.toast(check)
      if (typeof check === 'string' || !(await check(order))) return false
    }
    return true
  }

  async function agreesTo(total: number | undefined, promised: number | undefined) {
    if (total !== undefined && total <= (promised ?? 0)) return true
    const { confirm } = await dialogs.modal({
      title: '确认积分',
      content:
        total === undefined
          ? '暂时查不到本次价格，提交后按服务的实际价格扣除积分。确定提交吗？'
          : `本次需要消耗 ${total} 积分，确定提交吗？`,
      confirmText: '确定提交',
      cancelText: '取消',
    })
    return confirm
  }

  async function agreesToRepeat() {
    if (!uncertain.isThis()) return true
    const { confirm } = await dialogs.modal({
      title: '可能重复扣费',
      content: '上次提交没有收到结果，可能已扣除积分。相同的内容仍要再次提交吗？',
      confirmText: '再次提交',
      cancelText: '取消',
    })
    if (confirm) uncertain.end()
    return confirm
  }

  async function tell({ taken, lost, refused }: Outcome, job: Job<Form>) {
    const [task] = taken
    if (lost.length) return tellLost(job, taken.length)
    if (!task) return tellRefusal(refused[0], job)
    if (job.result) return deliver(job.result(task.answer), job, task)
    if (hasLeft) return uiKit.toast('任务已提交，可在作品中查看')
    taken.forEach((task) => desk.follow?.(task))
    const task_id = taken.find(({ id }) => id)?.id ?? job.report?.task_id ?? ''
    if (reportToAssistant(job, task, { task_id })) return

    let words = job.success?.toast
    if (refused.length) {
      const { partly = '部分任务提交失败' } = job.success ?? {}
      if (typeof partly === 'string') {
        const title = `${partly} (${taken.length}/${taken.length + refused.length})`
        return dialogs.toast({ title, duration: 2500 })
      }
      words = partly(failureText(refused.at(-1), ''))
    }
    if (words) dialogs.toast({ title: words, duration: 2500 })
    await end(job, task)
  }

  function reportToAssistant({ report }: Job<Form>, { answer }: Task, found: Found) {
    if (!report) return false
    const cost = typeof report.cost === 'function' ? report.cost(answer) : report.cost
    return answerAssistant({ ...report, cost, ...found })
  }

  /** No list has this result, so it finds its user on whatever page they are. */
  async function deliver(result: Result | string, job: Job<Form>, task: Task) {
    const { report, success = {} } = job
    if (typeof result === 'string') {
      dialogs.toast({ title: result, duration: 3000 })
      return hasLeft ? undefined : desk.offerInstead?.()
    }
    const { route, url, text, keep } = result
    const found = { ...(url && { result_url: url }), ...(text && { result_text: text }), task_id: '' }
    if ((url || text) && reportToAssistant(job, task, found)) return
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
    if (success.ending === 'page') await desk.finish?.(task)
    else openPage(route)
  }

  /** The button stays busy until the outcome is in view: another tap would pay again. */
  async function end({ success: words = {}, works }: Job<Form>, task: Task) {
    const { ending = 'popup' } = words
    if (ending === 'page') return desk.finish?.(task)
    if (ending === 'works' && works) {
      await new Promise((resolve) => setTimeout(resolve, works.delay ?? 800))
      return openWorks({ refresh: true, ...works })
    }
    desk.note('taken')
    tellSuccess(words, task.answer)
  }
  function tellSuccess({ title, text, again }: Success<Form> = {}, answer: Fields = {}) {
    const told = typeof text === 'function' ? text(answer) : text
    Object.assign(success, { isOpen: true, title, text: told, again })
  }

  /** The job may run all the same: whoever tried again at once could pay twice. */
  async function tellLost(job: Job<Form>, taken = 0) {
    const { works, result } = job
    if (result && totalOf(job) === 0) {
      desk.note('')
      return dialogs.toast({ title: '网络中断，没有收到结果，请重试', duration: 3000 })
    }
    uncertain.note()
    const unknown = result ? '网络中断，没有收到结果，但积分可能已扣除' : '网络中断，任务可能已提交'
    const begin = taken ? `${taken} 个任务已提交，其余没有收到结果` : unknown
    const content = works ? `${begin}，请先到作品中查看` : `${begin}，请先查看积分明细，再决定是否重试`
    if (hasLeft) return dialogs.toast({ title: content, duration: 3000 })
    const { confirm } = await dialogs.modal({
      title: '提交结果未知',
      content,
      confirmText: works ? '查看作品' : '查看积分',
      cancelText: '关闭',
    })
    desk.note('')
    void desk.refreshAccount()
    if (!confirm) return
    if (!works) return openLedger()
    // Should nothing have arrived, the user can send it again.
    desk.keepForm()
    showResults()
  }

  async function tellRefusal(reason: unknown, job: Job<Form>) {
    if (!hasLeft && isShortOfPoints(reason)) {
      await desk.refreshAccount()
      return offerPoints(pointsNeeded(reason) ?? totalOf(job) ?? 0)
    }
    if (reason instanceof ApiError && reason.isLoginExpired)
      dialogs.toast({ title: '登录已失效，任务未提交。登录后可以继续', duration: 3000 })
    const { refusal = '', failed, offersRetry, explains } = job
    const otherwise = failed ?? (refusal ? '请重试' : '提交失败，请重试')
    const content = failureText(reason, otherwise)
    if (explains && !hasLeft) return explainFailure(reason, explains, otherwise)
    if (!offersRetry || !content || hasLeft) {
      showFailure(reason, otherwise, refusal)
      return content && !hasLeft ? desk.offerInstead?.() : undefined
    }
    const { confirm } = await dialogs.modal({
      title: '提交失败',
      content,
      confirmText: '重试',
      cancelText: '取消',
    })
    isBusy.value = false
    if (confirm) await submit()
  }

  /** After a reload: says how the submit ended that was on its way, as far as anybody knows. */
  function resume(stage: Stage) {
    const job = desk.job()
    if (stage === 'sent') void tellLost(job)
    if (stage === 'taken') tellSuccess(job.success)
  }

  /** After a submit the list is loaded anew. */
  function showResults() {
    success.isOpen = false
    const { works } = desk.job()
    if (works) setTimeout(() => openWorks({ refresh: true, ...works }), works.delay ?? 100)
  }
  const returnPage = encodeURIComponent(page.route)
  const openLedger = () => pageNav.open(`/pages/bill/point?returnPage=${returnPage}`)
  function buyPoints() {
    shortage.isOpen = false
    pageNav.open(`/pages/plans/index?returnPage=${returnPage}`)
  }

  function startAnew() {
    success.isOpen = false
    desk.note('')
    const { clears, cleared = '已清空，可继续生成' } = desk.job().success ?? {}
    const fields = Object.entries(form).filter(([field, value]) =>
      clears ? clears.includes(field as never) : field === 'prompt' || Array.isArray(value),
    )
    const empty = (value: unknown) => (Array.isArray(value) ? [] : typeof value === 'string' ? '' : null)
    for (const [field, value] of fields) Object.assign(form, { [field]: empty(value) })
    uiKit.toast(cleared)
  }

  return { said, isBusy, shortage, success, submit, resume, startAnew, showResults, buyPoints, openLedger }
}
