/*
 * Leads an order for a picture from the main button to its outcome. submit checks the form, waits
 * for the tenant's configuration and opens the payment sheet; pay sorts out the user's choice and,
 * if nothing is lacking, hands over to send. Success ends in isTaken, failure in tellFailure, and
 * an unknown outcome in tellLost. Along the way a stage is noted with the kept form, "sent" and
 * then "taken", from which restore tells after a reload how things stood.
 */
import { onUnmounted, type Ref, ref } from 'vue'
import { useShortage } from '@/points/useShortage'
import type { UsageCost } from '@/points/usageCost'
import type { UsageChoice } from '@/points/vk-usage.vue'
import { openLogin } from '@/service/openLogin'
import { showFailure } from '@/service/showFailure'
import { mayHaveRun } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { type Hold, withLoading } from '@/shell/dialogs/loading'
import { ShellFailure, wasCancelled } from '@/shell/failure'
import { usePage } from '@/shell/pages/hooks'
import { collectFaults } from '@/studio/cards/faults'
import { lostOrder } from '@/studio/lostOrder'
import { useKeptForm } from '@/ui/form/useKeptForm'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'
import { openWorks } from '@/works/openWorks'
import { bodyOf, type ChannelForm, missedPoints } from './channels'

/**
 * What the page lends to this flow. The cost is a ref because readConfig may change it while an
 * order is under way.
 */
interface Desk {
  cost: Readonly<Ref<UsageCost>>
  /** Resolves once the tenant's channels and prices are known, or cannot be had. */
  loadConfig(): Promise<void>
  /** Asks again for what is known. */
  readConfig(): Promise<void>
  askHowToPay(): void
  closePayment(): void
}

/** From the tap on the main button to the outcome. The user chooses on the way how to pay. */
export function useChannelJob(form: ChannelForm, desk: Desk) {
  const page = usePage()
  const user = useUserStore()
  const kept = useKeptForm(form)
  // Set while an order is being sent; submit and send both turn back on it, so a second tap starts
  // no second order.
  const isBusy = ref(false)
  // Tells the page that an order was accepted, now or before a reload. close takes it back.
  const isTaken = ref(false)
  /** What the user has too little of, where they can buy more. */
  const missing = ref<'算力' | '创作次数'>()
  // Undefined means that the balance is not known, which is not the same as 0: pay lets an unknown
  // balance pass.
  const points = () => (user.USERINFO ? asNumber(user.USERINFO.points) : undefined)
  const { shortage, offerPoints } = useShortage(points)
  const lost = lostOrder(form, page.route)
  const fault = collectFaults()
  // Sending can outlast the page. From then on the outcome is told by a toast, without touching
  // the page's state.
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))

  // allSettled lets one of the two requests fail without rejecting the whole, so callers need no
  // catch.
  async function refreshAccount() {
    if (user.hasLogin()) await Promise.allSettled([user.getUserInfo(), user.getUserBalance()])
  }

  /** Signed out, the payment sheet waits beneath the login. */
  async function submit() {
    if (isBusy.value) return
    if (!user.hasLogin()) openLogin()
    if (!form.prompt.trim() && !form.image_urls.length) return uiKit.toast('请添加参考图或输入描述内容')
    const reason = fault()
    if (reason) return uiKit.toast(reason)
    // Loading the configuration can move the form to another channel. If pro is chosen but turns
    // out to be off, type changes from 2 to 1, and the user must agree before paying for that.
    const { type } = form
    try {
      await withLoading('加载中...', desk.loadConfig, { page })
      if (form.type === type) desk.askHowToPay()
      else uiKit.toast('该通道暂未开放，请确认后再提交')
    } catch (error) {
      if (!wasCancelled(error)) throw error
    }
  }

  // 99 and 100 say what the user lacks, 1 pays with points and 0 with creation counts. Only points
  // are compared here: with 5 points and a cost of 20, the user is offered points and nothing is
  // sent.
  function pay(choice: UsageChoice) {
    // Returns before the sheet is closed, so it is still there after the login.
    if (!user.hasLogin()) return openLogin()
    desk.closePayment()
    if (choice === 99) missing.value = '算力'
    else if (choice === 100) missing.value = '创作次数'
    else if (choice === 1 && (points() ?? Infinity) < desk.cost.value.point)
      offerPoints(desk.cost.value.point)
    else void send(choice)
  }

  async function send(usage: 0 | 1) {
    if (isBusy.value) return
    // Set before the first await; a second call in between would otherwise get through.
    isBusy.value = true
    try {
      if (!(await lost.mayGo())) return
      const create = (hold: Hold) =>
        lost.send({
          method: 'ImageGenerate/create',
          body: bodyOf(form, usage),
          silent: true,
          onLeave: () => leave(hold),
        })
      await withLoading('任务创建中...', create, { page, cancelled: '已取消提交' })
      // Not awaited: a slow balance must not hold back the good news.
      void refreshAccount()
      if (hasLeft) return uiKit.toast('任务已提交，可在作品中查看')
      uiKit.toast('任务创建成功', 'success')
      // Noted before the short pause, so a reload during it still finds the order as taken.
      kept.note('taken')
      await new Promise((resolve) => setTimeout(resolve, 200))
      isTaken.value = true
    } catch (error) {
      if (!wasCancelled(error)) await tellFailure(error)
    } finally {
      isBusy.value = false
    }
  }
  // Throws while the order can still be called off, if the user cancelled or the page is gone.
  // Otherwise the hold is released and "sent" noted, so that a reload from here on reports an
  // unknown outcome.
  function leave({ signal, letGo }: Hold) {
    if (signal.aborted || hasLeft) throw new ShellFailure('submit', 'cancel')
    letGo()
    kept.note('sent')
  }

  async function tellFailure(error: unknown) {
    // This comes first, since an order that may have run must not be reported as failed. Past this
    // line the stage can be cleared.
    if (mayHaveRun(error)) return tellLost()
    kept.note('')
    // A function, not a value: the cost is read again after readConfig has renewed it.
    const missed = () => missedPoints(String(error), desk.cost.value.point)
    if (!missed() || hasLeft) return showFailure(error, '提交失败，请重试')
    await Promise.all([refreshAccount(), desk.readConfig()])
    offerPoints(missed()!)
  }

  /** The job may run all the same: whoever tried again at once could pay twice. */
  async function tellLost() {
    const content = '网络中断，任务可能已提交，请先到作品中查看'
    if (hasLeft) return dialogs.toast({ title: content, duration: 3000 })
    const { confirm } = await dialogs.modal({
      title: '提交结果未知',
      content,
      confirmText: '查看作品',
      cancelText: '关闭',
    })
    // Cleared only once the dialog is closed; a reload while it is open brings the warning back.
    kept.note('')
    if (confirm) openWorks({ nav: 'image', refresh: true })
  }

  /** Fills the form as it was before a reload, and says how its submit ended; false on a new visit. */
  function restore(): boolean {
    // The kept stage decides: "sent" warns that the outcome is unknown, "taken" shows the success
    // again, and undefined means there was nothing to restore.
    const stage = kept.restore()
    if (stage === 'sent') void tellLost()
    isTaken.value = stage === 'taken'
    return stage !== undefined
  }
  function close() {
    isTaken.value = false
    kept.note('')
  }

  return {
    isBusy,
    isTaken,
    missing,
    shortage,
    refreshAccount,
    submit,
    pay,
    restore,
    close,
  }
}
