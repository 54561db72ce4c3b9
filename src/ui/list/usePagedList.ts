import { computed, type Ref, ref, shallowRef } from 'vue'
import { asRecord, type Fields, listOf, rowsOf } from '@/utils/values'

export interface ListPage<Item> {
  list: Item[]
  /** Number of all items, where the service tells it; otherwise a short page is the last one. */
  total?: number
  /** How many rows the service has sent, where `list` may leave some out. */
  sent?: number
}

/** One page of a list, as the service has sent it, with what `read` makes of its rows. */
export const readPage = <Item>(data: unknown, read: (row: Fields) => Item) => ({
  list: rowsOf(data).map(read),
  sent: listOf(data).length,
})

export type ListState = 'loading' | 'failed' | 'empty' | 'ready'

const idOf = (item: unknown) => asRecord(item).id

/** What has come meanwhile moves items to the next page, where the service hands them out again. */
function withoutKnown<Item>(list: Item[], known: Item[]) {
  const ids = new Set(known.map(idOf).filter(Boolean))
  return list.filter((item) => !ids.has(idOf(item)))
}

/** What lies below a first page that is still the same. */
function below<Item>(firstPage: Item[], known: Item[]) {
  const isSame = firstPage.every((item, index) => idOf(item) && idOf(item) === idOf(known[index]))
  return isSame && firstPage.length ? known.slice(firstPage.length) : []
}

/**
 * A list that the service hands out in pages. `reload` replaces a running load and keeps what is on screen until
 * the answer is there; a page that failed is asked for again by the next `loadMore`.
 */
export function usePagedList<Item>(load: (page: number) => Promise<ListPage<Item>>, perPage: number) {
  const items = shallowRef<Item[]>([]) as Ref<Item[]>
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const isComplete = ref(false)
  let lastPage = 0
  let askedPage = 1
  let run = 0

  async function loadPage(page: number, keepsRest = false) {
    const thisRun = ++run
    askedPage = page
    isLoading.value = true
    hasFailed.value = false
    try {
      const { list, total, sent = list.length } = await load(page)
      if (thisRun !== run) return
      const rest = keepsRest ? below(list, items.value) : []
      items.value = page === 1 ? [...list, ...rest] : [...items.value, ...withoutKnown(list, items.value)]
      if (rest.length) return
      isComplete.value = total === undefined ? sent < perPage : items.value.length >= total || !list.length
      lastPage = page
    } catch (error) {
      if (thisRun !== run) return
      hasFailed.value = true
      console.warn('[列表]', error)
    } finally {
      if (thisRun === run) isLoading.value = false
    }
  }

  const reload = () => loadPage(1)
  /** For a user who comes back to the list: they keep their place in it unless something has changed. */
  const refresh = () => loadPage(1, true)
  const loadMore = async () => {
    if (!isLoading.value && !isComplete.value) await loadPage(lastPage + 1)
  }
  /** Asks again for the page that failed. */
  const retry = async () => {
    if (hasFailed.value) await loadPage(askedPage)
  }
  /** Empties the list, for example before another filter is loaded. */
  function clear() {
    run++
    items.value = []
    isLoading.value = hasFailed.value = isComplete.value = false
    lastPage = 0
  }

  const state = computed<ListState>(() => {
    if (items.value.length) return 'ready'
    if (hasFailed.value) return 'failed'
    return isLoading.value || !isComplete.value ? 'loading' : 'empty'
  })
  return { items, state, isLoading, hasFailed, isComplete, reload, refresh, loadMore, retry, clear }
}
export type PagedList<Item> = ReturnType<typeof usePagedList<Item>>
