import { computed, ref } from 'vue'
import { askService } from '@/service/askService'
import { onPageShow } from '@/shell/pages/hooks'
import { usePagedList } from '@/ui/list/usePagedList'
import { rowsOf } from '@/utils/values'
import type { Goods } from './shop'

/** What the tenant sells, for anyone to look at. The `fitting` or first package is chosen until the user takes one. */
export function usePackages<Package extends Goods>(
  method: string,
  fitting: (items: Package[]) => Package | undefined = () => undefined,
) {
  const { items, state, reload, retry } = usePagedList<Package>(async () => {
    return { list: rowsOf<Package>(await askService(method)) }
  }, Infinity)
  void reload()
  onPageShow(retry)

  const chosenId = ref<Goods['id']>()
  return {
    items,
    state,
    reload,
    chosen: computed(
      () => items.value.find(({ id }) => id === chosenId.value) ?? fitting(items.value) ?? items.value[0],
    ),
    choose: ({ id }: Package) => void (chosenId.value = id),
  }
}
