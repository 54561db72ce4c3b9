import { computed, ref, watch } from 'vue'
import { useUserStore } from '@/stores/user'
import { apiClient } from '@/utils/http'
import { loadPrices, priceList, roundPoints } from '@/utils/points'
import { asNumber, type Fields } from '@/utils/values'
import type { Studio, StudioForm } from './studio'

interface Cost {
  copy: number
  total: number
}

/** What the chosen options cost: by the tenant's prices, or as the service works it out. */
export function usePrice<Form extends StudioForm>(studio: Studio<Form>, form: Form) {
  const config = ref<Fields>({})
  const prices = computed(() => priceList(config.value))
  const user = useUserStore()
  /** The service's prices, by the options that it was asked about. */
  const quotes = ref<Record<string, Cost>>({})
  const asked: Record<string, Promise<void> | undefined> = {}

  const priceOf = (chosen: Form) =>
    typeof studio.price === 'number' ? studio.price : studio.price(chosen, prices.value)
  const keyOf = (chosen: Form) => (studio.quote ? JSON.stringify(studio.quote.body(chosen)) : '')

  function costOf(chosen: Form): Cost {
    const quoted = quotes.value[keyOf(chosen)]
    const copy = quoted?.copy || priceOf(chosen)
    return { copy, total: quoted?.total || roundPoints(copy * chosen.count) }
  }
  const total = computed(() => costOf(form).total)

  async function ask(key: string) {
    const { method, verb = 'post' } = studio.quote!
    const { code, data } = await apiClient[verb](method, JSON.parse(key), { timeout: 15_000 })
    if (code === 200)
      quotes.value[key] = { copy: asNumber(data?.single_cost), total: asNumber(data?.points_cost) }
  }

  /** Asks for the price of these options; resolves when it is known or cannot be had. */
  async function quote(chosen = form) {
    const key = keyOf(chosen)
    if (!studio.quote || quotes.value[key] || !user.hasLogin()) return
    asked[key] ??= ask(key)
      .catch(() => undefined)
      .finally(() => delete asked[key])
    await asked[key]
  }
  if (studio.quote) {
    watch(
      () => keyOf(form),
      (_, __, onCleanup) => {
        const timer = setTimeout(() => quote(), 100)
        onCleanup(() => clearTimeout(timer))
      },
    )
  }

  async function load() {
    if (studio.projects?.length) config.value = await loadPrices(studio.projects)
  }
  return { prices, priceOf, costOf, total, load, quote }
}
