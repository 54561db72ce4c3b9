import { storage } from '@/shell/storage'
import { type ListPage, usePagedList } from '@/ui/list/usePagedList'
import { localStore } from '@/utils/localStore'
import { rowsOf } from '@/utils/values'

/** What was kept under a key; undefined when there is nothing. Old versions of the app kept it without a prefix. */
function readHomeCache<Item>(key: string): Item[] | undefined {
  const cached = localStore.get(key) ?? storage.get(key)
  return Array.isArray(cached) ? rowsOf<Item>(cached) : undefined
}

/** What was asked for before the page was drawn, by the key of its list. */
const ahead = new Map<string, Promise<ListPage<unknown>>>()

/**
 * Asks for a list that no visit has kept yet, and hands it to `prepare`. The page then begins with it and takes this
 * answer, or this failure, for its first one.
 */
export async function askAhead<Item>(
  key: string,
  load: () => Promise<ListPage<Item>>,
  prepare?: (list: Item[]) => void,
) {
  if (readHomeCache(key)) return
  const answer = load()
  ahead.set(key, answer)
  await answer
    .then(({ list }) => {
      localStore.set(key, list)
      prepare?.(list)
    })
    .catch(() => undefined) // Whatever it is, the app starts.
}
function takeAhead<Item>(key: string) {
  const answer = ahead.get(key)
  ahead.delete(key)
  return answer as Promise<ListPage<Item>> | undefined
}

/** A list that shows at once what it held at the last visit, until the service has answered. */
export function useCachedList<Item>(
  key: string,
  load: (page: number) => Promise<ListPage<Item>>,
  perPage = Infinity,
) {
  const list = usePagedList(async (page) => {
    const answer = await (takeAhead<Item>(key) ?? load(page))
    if (page === 1) localStore.set(key, answer.list)
    return answer
  }, perPage)

  const cached = readHomeCache<Item>(key)
  list.items.value = cached ?? []
  list.isComplete.value = cached?.length === 0
  return list
}
