import { computed, ref, shallowRef, watch } from 'vue'
import { loadPrices, type PriceList, priceList } from '@/points/points'
import { ApiError, apiClient } from '@/service/http'
import { useUserStore } from '@/service/user'
import type { Fields } from '@/utils/values'
import type { Studio, StudioForm } from './studio'
import type { StudioPage } from './useStudio'

/**
 * What the service tells about prices: the tenant's list, and its quotes for the chosen options. The tenant may change
 * them while a page is open, so both are asked for again at each chance.
 */
export function usePrices<Form extends StudioForm>(
  studio: Studio<Form>,
  form: Form,
  settings?: StudioPage['settings'],
) {
  const user = useUserStore()
  const prices = shallowRef(priceList({}, !studio.projects))
  /** The service could not tell its list when it was asked last. */
  const isInDoubt = ref(false)
  const isAwaited = computed(() => !prices.value.isKnown && !isInDoubt.value)
  let loading: Promise<void> | undefined

  async function load() {
    if (!studio.projects) return
    loading ??= loadPrices(studio.projects)
      .then(take)
      .finally(() => (loading = undefined))
    await loading
  }
  /** A list that says the same, or less, changes nothing on the page. */
  function take(list: PriceList) {
    isInDoubt.value = !list.isKnown
    const isNews = JSON.stringify(list.config) !== JSON.stringify(prices.value.config)
    if (list.isKnown ? isNews || !prices.value.isKnown : !prices.value.isKnown) prices.value = list
  }

  /** The settings could not be read again, and the prices in them may have risen. */
  const areSettingsOld = ref(false)
  async function renewSettings() {
    areSettingsOld.value = (await settings?.renew()) === false
    if (settings?.isKnown() === false) throw new ApiError('价格加载失败，请重试')
  }

  /**
   * The service's answers, by the question: a quote holds only for the options that it was asked for. One without an
   * answer could not be had, and one that is not sure could not be had again.
   */
  const quotes = ref<Record<string, { answer?: Fields; isSure: boolean }>>({})
  const asked: Record<string, Promise<void> | undefined> = {}
  const questionOf = (chosen: Form) => {
    const question = studio.quote?.(chosen)
    return question ? JSON.stringify(question) : ''
  }
  const quoteFor = (chosen: Form): Fields | undefined => quotes.value[questionOf(chosen)]?.answer
  const mayAsk = (chosen: Form) => studio.quote?.(chosen)?.isPublic || user.hasLogin()
  const isQuoteAwaited = (chosen = form) => {
    const question = questionOf(chosen)
    return question !== '' && !(question in quotes.value) && mayAsk(chosen)
  }
  /** What the service could not tell stands on old prices or the page's own, and the tenant's may be higher. */
  const isGuessed = (chosen: Form) =>
    isInDoubt.value ||
    areSettingsOld.value ||
    (questionOf(chosen) !== '' && !quotes.value[questionOf(chosen)]?.isSure && !isQuoteAwaited(chosen))

  async function ask(question: string) {
    const { method, verb = 'get', body } = JSON.parse(question)
    const options = { silent: true, timeout: 15_000 }
    const answer = await apiClient[verb as 'get'](method, body, options).catch(() => undefined)
    const quote = (answer?.code === 200 && answer.data) || undefined
    quotes.value[question] = { answer: quote ?? quotes.value[question]?.answer, isSure: quote !== undefined }
  }
  /** Resolves when the price of these options is known or cannot be had. */
  async function askQuote(chosen = form) {
    const question = questionOf(chosen)
    if (!question || !mayAsk(chosen)) return
    asked[question] ??= ask(question).finally(() => delete asked[question])
    await asked[question]
  }
  if (studio.quote) {
    watch(
      () => questionOf(form),
      (_, __, onCleanup) => {
        const timer = setTimeout(() => askQuote(), 100)
        onCleanup(() => clearTimeout(timer))
      },
    )
  }
  /** All that the price stands on. The tenant may have changed it since the page has read it. */
  const renew = () => Promise.all([load(), askQuote(), renewSettings()])
  return { prices, isAwaited, load, quoteFor, isQuoteAwaited, isGuessed, askQuote, renew }
}
