import { computed, nextTick, reactive, watch, watchEffect } from 'vue'
import { useLoginGate } from '@/account/useLoginGate'
import { ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import type { Task } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { withLoading } from '@/shell/dialogs/loading'
import { handOffs } from '@/shell/pages/handoffs'
import type { Query } from '@/shell/pages'
import { onPageLoad, onPageShow, usePage } from '@/shell/pages/hooks'
import { applyTemplate } from '@/templates/check'
import type { PromptTemplateItem } from '@/templates/promptTemplates'
import { useKeptForm } from '@/ui/form/useKeptForm'
import { appFlags } from '@/utils/appFlags'
import { uiKit } from '@/utils/uiKit'
import { copyOf, type Fields } from '@/utils/values'
import { openWorks } from '@/works/openWorks'
import { collectFaults } from './cards/faults'
import { fillFrom, type Job, type Studio, type StudioForm, totalOf } from './studio'
import { useMemory } from './useMemory'
import { useOrder } from './useOrder'
import { usePrices } from './usePrices'

export interface StudioPage {
  /** The one thing of many that an order on this page is about, such as a series. */
  about?: string
  /** Opens the page's own login sheet in place of the login page. */
  openLogin?(): void
  /** Takes the tap on the main button, to ask something first, such as how to pay; `order` then sends. */
  submit?(): unknown
  /** The tenant's settings, where choices and prices stand on them. `renew` answers whether the service has told them. */
  settings?: { isKnown(): boolean; renew(): Promise<boolean> }
  /** Shows the answer of a job whose success ends on the page. `ordered` is the form as it was sent. */
  finish?(task: Task, ordered: StudioForm): unknown
  /** Hears of each job that the service has taken while the page is there. */
  follow?(task: Task): void
  /** Whether the page knows that the job it has ordered last came to nothing: the same may be ordered again unasked. */
  hasFailed?(): boolean
  /** Offers another way out once the user has read why the order has failed. */
  offerInstead?(): unknown
}

/** The life of a studio: it fills the form, knows the price, sends the order and tells how it went. */
export function useStudio<Form extends StudioForm>(studio: Studio<Form>, own: StudioPage = {}) {
  const page = usePage()
  /** Whatever waits for the next visit, or is noted about an order, is found there alone. */
  const place = [page.route, own.about].filter(Boolean).join(' ')
  const user = useUserStore()
  const gate = useLoginGate()
  const form = reactive(copyOf(studio.form)) as Form
  const offer = usePrices(studio, form, own.settings)
  const { prices, load, quoteFor, isQuoteAwaited, isGuessed, askQuote } = offer
  const memory = useMemory(studio.remembers, form)
  const kept = useKeptForm(form, place)
  function jobOf(chosen: Form): Job<Form> {
    const job = studio.job(chosen, prices.value, quoteFor(chosen))
    const total = totalOf(job)
    return total && isGuessed(chosen)
      ? { ...job, price: undefined, total: undefined, least: job.least ?? total }
      : job
  }
  const job = computed(() => jobOf(form))

  async function refreshAccount() {
    if (!user.hasLogin()) return
    user.getUserInfo().catch(() => undefined)
    await user.getUserBalance()
  }

  /** What the tenant's prices have changed in the form must be seen before it is paid for. */
  async function complete() {
    await studio.measure?.(form)
    const chosen = JSON.stringify(form)
    await Promise.all([offer.renew(), user.getUserBalance()])
    await nextTick()
    if (JSON.stringify(form) !== chosen) throw new ApiError('可选项已更新，请确认后再提交')
    memory.save()
    return jobOf(copyOf(form))
  }
  const order = useOrder(form, {
    place,
    job: () => job.value,
    fault: collectFaults(),
    isQuoteAwaited,
    complete,
    refreshAccount,
    refreshAll: () => Promise.all([refreshAccount(), load(), askQuote()]),
    kept,
    onLeave: memory.letPromptGo,
    finish: own.finish,
    hasFailed: own.hasFailed,
    // What the answer brings is no change of the user's.
    follow: (task) => kept.asGiven(() => own.follow?.(task)),
    offerInstead: own.offerInstead,
  })

  const fill = (left: Fields) => kept.asGiven(() => fillFrom(left, form, studio))
  function takeHandOffs() {
    const template = handOffs.take('$promptTemplate', page) as PromptTemplateItem | undefined
    if (template && studio.takes?.gated) {
      void applyTemplate(template, () =>
        fill(studio.takes?.given ? { ...template } : { prompt: template.prompt }),
      )
    } else if (template) fill({ ...template })
    const work = handOffs.take('$remakeData', page)
    if (work) fill(work)
  }

  /** A new visit. What it brings must not get the pictures and copies of the form that waits here. */
  function begin(query: Query, isHanded: boolean) {
    const hasContent = kept.asGiven(() => studio.takes?.query?.(form, query))
    kept.takeUp(isHanded || hasContent)
    kept.asGiven(() => studio.takes?.choice?.(form, query))
    takeHandOffs()
  }

  const settle = () => kept.asGiven(() => studio.settle?.(form, prices.value, quoteFor(form)))
  watchEffect(settle)
  function adapt() {
    // The user may have typed in the meantime.
    memory.saveChange()
    kept.asGiven(() => studio.adapt?.(form, prices.value))
    settle()
    memory.takeAsGiven()
  }
  watch(prices, adapt, { flush: 'sync' })

  onPageLoad((query) => {
    appFlags.$loginPopupDisabled = true
    void load()
    const isHanded = (['$remakeData', '$promptTemplate'] as const).some((name) => handOffs.read(name, page))
    kept.asGiven(() => memory.restore(isHanded))
    if (!kept.restore()) begin(query, isHanded)
    memory.takeAsGiven()
    order.resume()
  })
  onPageShow(() => {
    setTimeout(() => (appFlags.$loginPopupDisabled = false), 1000)
    if (user.hasLogin()) user.getUserInfo().catch(() => undefined)
    void load()
    void askQuote()
  })

  /** In front of what needs a session; signed out, the login opens and nothing else happens. */
  function withLogin(action: () => unknown) {
    if (!user.hasLogin() && own.openLogin) own.openLogin()
    else gate.withLogin(action)
  }
  /** Whether the page knows what can be ordered, and at what price. */
  const isOfferKnown = () => own.settings?.isKnown() !== false && !isQuoteAwaited()
  /** Whether there is something to order, once all is known that the page is about to ask about. */
  async function prepare(): Promise<boolean> {
    if (!order.isReady()) return false
    // Choices that were not there yet are none that the user has made.
    const chosen = isOfferKnown() && JSON.stringify(form)
    try {
      await withLoading('加载中...', offer.renew, { page })
    } catch (error) {
      showFailure(error, '加载失败，请重试')
      return false
    }
    await nextTick()
    const isSame = !chosen || JSON.stringify(form) === chosen
    if (!isSame) uiKit.toast('可选项已更新，请确认后再提交')
    return isSame
  }
  const { said, isBusy, isAwaited, fault, shortage, success } = order

  return {
    form,
    shortage,
    success,
    /** Points for the whole submit; undefined while unknown. */
    get total() {
      return said.value
    },
    /** The price is at least `total`. */
    get isLeast() {
      return job.value.least !== undefined || isGuessed(form)
    },
    /** The tenant's, for choices that tell their price. */
    get prices() {
      return prices.value
    },
    /** They will tell what this tenant offers. Whoever was here before finds the choices of last time. */
    get areChoicesAwaited() {
      return offer.isAwaited.value && !memory.hasRestored.value
    },
    /** The service's answer about the price of these options. */
    get quote() {
      return quoteFor(form)
    },
    get isBusy() {
      return isBusy.value
    },
    /** Of a job that leaves the page open: its answer is still to come. */
    get isAwaited() {
      return isAwaited.value
    },
    /** What the last submit has found missing. */
    get fault() {
      return fault.value
    },
    /** Where the remembered options come from, in a short and a long text. */
    get note() {
      return memory.note.value
    },
    get isOfferKnown() {
      return isOfferKnown()
    },
    /** For what the page itself fills in: it is no change of the user's. */
    asGiven: kept.asGiven,
    withLogin,
    submit: () => (own.submit ? own.submit() : withLogin(order.submit)),
    prepare,
    order: order.submit,
    startAnew: order.startAnew,
    showResults: order.showResults,
    buyPoints: order.buyPoints,
    openLedger: order.openLedger,
    showWorks() {
      const { nav = 'works', tab, page } = job.value.works ?? {}
      openWorks({ nav, tab, page })
    },
  }
}

/** What the frame needs of a studio, whatever its form. */
export type StudioState = Omit<ReturnType<typeof useStudio<StudioForm>>, 'form'>
