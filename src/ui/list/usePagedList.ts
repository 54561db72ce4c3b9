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
  let asked: [first: number, last: number] = [1, 1]
  let run = 0

  /** The pages from `first` to `last`, at once. */
  async function loadPages(first: number, last = first) {
    const thisRun = ++run
    asked = [first, last]
    isLoading.value = true
    hasFailed.value = false
    try {
      const numbers = Array.from({ length: last - first + 1 }, (_, index) => first + index)
      const pages = await Promise.all(numbers.map((page) => load(page)))
      if (thisRun !== run) return
      const above = first === 1 ? [] : items.value
      items.value = pages.reduce((known, { list }) => [...known, ...withoutKnown(list, known)], above)
      const { list, total, sent = list.length } = pages.at(-1)!
      isComplete.value = total === undefined ? sent < perPage : items.value.length >= total || !list.length
      lastPage = last
    } catch (error) {
      if (thisRun !== run) return
      hasFailed.value = true
      console.warn('[列表]', error)
    } finally {
      if (thisRun === run) isLoading.value = false
    }
  }

  const reload = () => loadPages(1)
  /** For a user who comes back to the list: they keep their place in it, and each row tells its state of now. */
  const refresh = () => loadPages(1, Math.max(1, lastPage))
  const loadMore = async () => {
    if (!isLoading.value && !isComplete.value) await loadPages(lastPage + 1)
  }
  /** Asks again for what failed. */
  const retry = async () => {
    if (hasFailed.value) await loadPages(...asked)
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
