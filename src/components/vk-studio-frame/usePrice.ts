import { computed, ref, watch } from 'vue'
import { apiClient } from '@/utils/http'
import { loadPrices, priceList, roundPoints } from '@/utils/points'
import { asNumber, type Fields } from '@/utils/values'
import type { Studio, StudioForm } from './studio'

interface Quote {
  key: string
  copy: number
  total: number
}

/** What the chosen options cost: by the tenant's prices, or as the service works it out. */
export function usePrice<Form extends StudioForm>(studio: Studio<Form>, form: Form) {
  const config = ref<Fields>({})
  const prices = computed(() => priceList(config.value))
  const quoted = ref<Quote>()
  let asked: { key: string; answer: Promise<unknown> } | undefined

  const priceOf = (chosen: Form) =>
    typeof studio.price === 'number' ? studio.price : studio.price(chosen, prices.value)
  const quoteKey = () => (studio.quote ? JSON.stringify(studio.quote.body(form)) : '')

  const copyPrice = computed(() => quoted.value?.copy || priceOf(form))
  const total = computed(() => quoted.value?.total || roundPoints(copyPrice.value * form.count))

  async function ask(key: string) {
    const { method, verb = 'post' } = studio.quote!
    const { code, data } = await apiClient[verb](method, JSON.parse(key))
    // Meanwhile other options may have been chosen.
    if (code === 200 && key === quoteKey())
      quoted.value = { key, copy: asNumber(data?.single_cost), total: asNumber(data?.points_cost) }
  }

  /** Asks for the price of the options as they are; resolves when it is known or cannot be had. */
  function quote() {
    const key = quoteKey()
    if (!studio.quote || quoted.value?.key === key) return Promise.resolve()
    if (asked?.key !== key) asked = { key, answer: ask(key).catch(() => (asked = undefined)) }
    return asked.answer
  }
  if (studio.quote) {
    watch(quoteKey, (_, __, onCleanup) => {
      const timer = setTimeout(quote, 100)
      onCleanup(() => clearTimeout(timer))
    })
  }

  async function load() {
    if (studio.projects?.length) config.value = await loadPrices(studio.projects)
  }
  return { prices, priceOf, copyPrice, total, load, quote }
}
