import { ref, type Ref, watch } from 'vue'
import { useUserStore } from '@/service/user'
import { onPageShow, onPullDown } from '@/shell/pages/hooks'
import { type ListPage, usePagedList } from './usePagedList'

/**
 * What the service has noted about the signed-in user, such as their orders, under one of several filters. It is read
 * anew whenever the page is shown or pulled down.
 */
export function useRecords<Item, Filter>(
  firstFilter: Filter,
  load: (page: number, filter: Filter) => Promise<ListPage<Item>>,
  perPage = 20,
) {
  const user = useUserStore()
  const filter = ref(firstFilter) as Ref<Filter>
  const list = usePagedList((page) => load(page, filter.value), perPage)
  onPageShow(() => user.hasLogin() && list.refresh())
  onPullDown(() => user.hasLogin() && list.reload())
  watch(filter, () => {
    list.clear()
    if (user.hasLogin()) void list.reload()
  })
  return { ...list, filter }
}
export type Records<Item, Filter> = ReturnType<typeof useRecords<Item, Filter>>
