import { useUserStore } from '@/service/user'
import { usePolling } from '@/utils/usePolling'
import { type ListPage, usePagedList } from './usePagedList'

/** The user's own tasks. They are read anew whenever the page is shown, and again for as long as one of them runs. */
export function useTaskList<Task>(
  load: (page: number) => Promise<ListPage<Task>>,
  perPage: number,
  isRunning: (task: Task) => boolean,
) {
  const list = usePagedList(load, perPage)
  const polling = usePolling(
    async () => {
      // More rows are on their way.
      if (list.isLoading.value) return
      await list.refresh()
      if (list.hasFailed.value || !list.items.value.some(isRunning)) polling.stop()
    },
    5000,
    useUserStore().hasLogin,
  )
  return list
}
