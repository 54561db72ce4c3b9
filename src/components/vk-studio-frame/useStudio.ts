/*
 * Holds the state of one studio page and joins the composables for price, preferences, templates
 * and polishing around a single reactive form. On load the form is filled from the preferences and
 * then from what other pages left. A submit freezes a copy of the form with its price, passes it
 * through the studio's checks, sends the copies and tells the outcome by popup, toast, dialog or a
 * return to the assistant. Because the page can close during any wait, `hasLeft` is asked again
 * before steps that need it.
 */
import { onUnmounted, reactive, ref, watchEffect } from 'vue'
import { useBalance } from '@/composables/useBalance'
import { useLoginGate } from '@/composables/useLoginGate'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { handOffs } from '@/shell/handoffs'
import { onPageLoad, onPageShow, usePage } from '@/shell/hooks'
import { pageStack } from '@/shell/pages'
import { useUserStore } from '@/stores/user'
import { appFlags } from '@/utils/appFlags'
import { openWorks } from '@/utils/openWorks'
import { pageNav } from '@/utils/page'
import { roundPoints } from '@/utils/points'
import { countTemplateUse, type PromptTemplateItem } from '@/utils/promptTemplates'
import { failureText, showFailure } from '@/utils/showFailure'
import { isShortOfPoints, mayHaveRun } from '@/utils/tasks'
import { checkTemplate } from '@/utils/templateCheck'
import { uiKit } from '@/utils/uiKit'
import { asText, type Fields } from '@/utils/values'
import { type Job, mediaOf, type Studio, type StudioForm } from './studio'
import { type Outcome, submitCopies } from './submitCopies'
import { usePolish } from './usePolish'
import { usePreferences } from './usePreferences'
import { usePrice } from './usePrice'
import { useTemplates } from './useTemplates'

/**
 * Goes through JSON, so the result shares nothing with the original and is no longer reactive.
 * Form values must be plain data for this.
 */
const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

/** The life of a studio: it fills the form, knows the price, submits the job and tells how it went. */
export function useStudio<Form extends StudioForm>(
  studio: Studio<Form>,
  popups: { offerPoints(): void; tellSuccess(): void },
) {
  const page = usePage()
  const user = useUserStore()
  const gate = useLoginGate()
  const form = reactive(copyOf(studio.form)) as Form
  const { balance, readBalance } = useBalance()
  const price = usePrice(studio, form)
  const { isPolishing, polishPrompt } = usePolish(form, studio.prompt.polish)
  const preferences = usePreferences(studio, form, () => price.prices.value)
  const templates = useTemplates(studio.templates, form)
  const isSubmitting = ref(false)
  const deficit = ref(0)
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))

  /** In front of what needs a session. */
  function withLogin(action: () => unknown) {
    // Asked before the gate acts, so the extra run depends on the state at the tap.
    const isSignedIn = user.hasLogin()
    gate.withLogin(action)
    if (!isSignedIn && studio.signedOut === 'run') void action()
  }

  function fill(given: Fields) {
    const prompt = asText(given.prompt)
    const image = asText(given.image_url) || asText(given.image)
    // A studio's own fill replaces the default entirely; it gets prompt and image as texts
    // whichever name the image came under.
    if (studio.handOff?.fill) return studio.handOff.fill(form, { ...given, prompt, image })
    const [media] = studio.media ?? []
    if (prompt) form.prompt = prompt
    if (image && media) Object.assign(form, { [media.field]: [image] })
  }

  function takeHandOffs() {
    const template = handOffs.take('$promptTemplate', page) as PromptTemplateItem | undefined
    if (template && studio.handOff?.gated) {
      void checkTemplate(template, () => {
        // Without an own fill, only the prompt is handed on, so the template's image does not
        // reach the media field.
        fill(studio.handOff?.fill ? { ...template } : { prompt: template.prompt })
        uiKit.toast('已填入模板提示词')
        countTemplateUse(template)
      })
    } else if (template) fill({ ...template })
    // Comes after the template, so a work's prompt and image win when both were filled directly.
    const work = handOffs.take('$remakeData', page)
    if (work) fill(work)
  }

  // Runs at once and again whenever something that `adjust` reads changes, the loaded prices
  // included. Later runs wait for the current code to finish, so they do not cut in between two
  // restored fields.
  if (studio.adjust) watchEffect(() => studio.adjust?.(form, price.prices.value))

  function refreshAccount() {
    if (!user.hasLogin()) return
    void readBalance()
    user.getUserInfo().catch(() => undefined)
  }

  // The order matters: what another page hands over must lie on top of the preferences, and
  // watching starts last so that neither is saved as the user's choice.
  onPageLoad(() => {
    appFlags.$loginPopupDisabled = true
    preferences.restore()
    void price.load()
    void templates.load()
    takeHandOffs()
    preferences.remember()
  })
  onPageShow(() => {
    setTimeout(() => (appFlags.$loginPopupDisabled = false), 1000)
    refreshAccount()
    void price.quote()
  })
  // `on` gives back the function that ends the listening, and that is what runs on unmount.
  onUnmounted(events.on('loginSuccess', refreshAccount))

  function offerPoints(total: number) {
    // With a total of 30 and a balance of 12, 18 are missing. An unknown balance counts as 0.
    const missing = roundPoints(total - (balance.value ?? 0))
    // The service may ask for more than the price that we know.
    deficit.value = missing > 0 ? missing : total || 1
    popups.offerPoints()
  }

  /** The job as it is at the tap: what the user changes afterwards belongs to the next one. */
  async function currentJob(): Promise<Job<Form>> {
    const chosen = copyOf(form)
    // Quotes the frozen copy, so the price belongs to the options that are sent. The balance is
    // read only while it is unknown.
    await Promise.all([price.quote(chosen), balance.value === undefined && readBalance()])
    const { copy, total } = price.costOf(chosen)
    return { form: chosen, copyPrice: copy, total, media: (field) => mediaOf(studio, chosen, field) }
  }

  async function submit() {
    if (isSubmitting.value) return
    // Set before the first wait, so a second tap cannot start another job.
    isSubmitting.value = true
    try {
      const job = await currentJob()
      for (const check of studio.checks) {
        const mayGoOn = await check({
          ...job,
          balance: balance.value,
          offerPoints: () => offerPoints(job.total),
        })
        // Asked after each check, since a check may wait for an answer or for the user.
        if (!mayGoOn || hasLeft) return
      }
      uiKit.loading(studio.submit.loading)
      // Refused copies arrive in the outcome; the catch below is for errors outside them, such as
      // a check that throws.
      const outcome = await submitCopies(studio.submit, job).finally(uiKit.hideLoading)
      refreshAccount()
      // Not awaited: the lock is released while a dialog is still open, and the retry from that
      // dialog needs it released to get through `submit`.
      tell(outcome, job)
    } catch (error) {
      showFailure(error, '提交失败，请重试')
    } finally {
      isSubmitting.value = false
    }
  }

  function tell({ accepted, taskId, refusals }: Outcome, job: Job<Form>) {
    if (!accepted) return tellRefusal(refusals[0], job)
    if (hasLeft) return uiKit.toast('任务已提交，可在作品中查看')
    // A job for the assistant ends here, even if some of its copies were refused.
    if (returnToAssistant(taskId, job.copyPrice)) return
    if (!refusals.length || studio.submit.partly === 'success') return popups.tellSuccess()
    if (studio.submit.copies === 'oneByOne') {
      // The last refusal is the telling one, because an expired login ends the row.
      const reason = failureText(refusals.at(-1), '提交失败')
      dialogs.toast({ title: ['部分任务未提交', reason].filter(Boolean).join('：'), duration: 2500 })
      return popups.tellSuccess()
    }
    const sent = accepted + refusals.length
    dialogs.toast({ title: `部分任务提交失败 (${accepted}/${sent})`, duration: 2500 })
  }

  async function tellRefusal(reason: unknown, job: Job<Form>) {
    const { offersPoints, offersRetry } = studio.submit
    if (offersPoints && isShortOfPoints(reason)) {
      // The known balance was evidently out of step with the service, so it is read again before
      // the missing points are worked out.
      await readBalance()
      return offerPoints(job.total)
    }
    // No retry is offered here: the first request may have been carried out, and a second could be
    // paid for twice.
    if (mayHaveRun(reason)) {
      const { confirm } = await dialogs.modal({
        title: '提交结果未知',
        content: reason.message,
        confirmText: '查看作品',
        cancelText: '关闭',
      })
      return confirm && showResults()
    }
    const content = failureText(reason, '提交失败，请重试')
    if (!offersRetry || !content || hasLeft) return showFailure(reason, '提交失败，请重试')
    const { confirm } = await dialogs.modal({
      title: '提交失败',
      content,
      confirmText: '重试',
      cancelText: '取消',
    })
    // Starts from the beginning with the form as it is now, including price and checks.
    if (confirm) await submit()
  }

  /** After a submit the list is loaded anew. */
  function showResults() {
    // The studio's `works` come last, so its own `refresh` wins over the default.
    setTimeout(() => openWorks({ refresh: true, ...studio.works }), studio.works.delay ?? 100)
  }

  /** A job that the assistant has asked for is answered there. */
  function returnToAssistant(task_id: string, copyPrice: number): boolean {
    // Only read at first; it is taken once the answer is certain, so a context from elsewhere
    // stays where it is.
    const context = handOffs.read('$createContext', page)
    if (context?.from !== 'assistant') return false
    const { module_code, module_title, module_icon, query_api = 'Video.Query', cost = false } = studio.result
    handOffs.take('$createContext', page)
    handOffs.write(
      '$createResult',
      {
        module_code: context.module_code || module_code,
        module_title: context.module_title || module_title,
        module_icon,
        task_id,
        query_api,
        cost: cost ? copyPrice : 0,
      },
      '/pages/assistant/index',
    )
    // Goes back only from its own page, so a page opened on top in the meantime is not closed.
    if (pageStack.top?.id === page.id) pageNav.back()
    return true
  }

  function startAnew() {
    const fields = studio.success?.clears ?? ['prompt', ...(studio.media ?? []).map(({ field }) => field)]
    // Lists become empty lists and everything else an empty text, so `clears` suits texts and
    // media, not numbers.
    for (const field of fields) Object.assign(form, { [field]: Array.isArray(form[field]) ? [] : '' })
    uiKit.toast('已清空，可继续生成')
  }

  const returnPage = encodeURIComponent(page.route)
  const buyPoints = () => pageNav.open(`/pages/plans/index?returnPage=${returnPage}`)
  function openCredit() {
    // True for a balance of 0 and also for one that has not been read yet.
    if (studio.credit === 'plansWhenEmpty' && !balance.value) buyPoints()
    else pageNav.open(`/pages/bill/point?returnPage=${returnPage}`)
  }

  return {
    form,
    balance,
    readBalance,
    deficit,
    price,
    isSubmitting,
    isPolishing,
    note: preferences.note,
    templates,
    withLogin,
    polishPrompt,
    submit,
    startAnew,
    buyPoints,
    openCredit,
    showWorks: () => openWorks({ nav: studio.works.nav, tab: studio.works.tab }),
    showResults,
  }
}
