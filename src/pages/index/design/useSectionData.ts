import { onUnmounted } from 'vue'
import { rawServiceGet } from '@/service/rawServiceGet'
import { device } from '@/shell/device'
import { onPageShow } from '@/shell/pages/hooks'
import { asNumber, rowsOf } from '@/utils/values'
import { useCachedList } from '../modules/useCachedList'

/**
 * What a section shows: the entries of its settings or, when they hold none, those that the service has. What the last
 * visit has seen under `key` is there at once.
 */
export function useSectionData<Item>(own: Item[], key: string, load: () => Promise<Item[]>) {
  const { items, isLoading, reload, retry } = useCachedList(key, async () => ({ list: await load() }))
  if (own.length) items.value = own
  else {
    void reload()
    onPageShow(retry)
    onUnmounted(device.onNetworkChange(({ isConnected }) => isConnected && retry()))
  }
  return { items, isLoading }
}

/** A list that every visitor may see. */
export async function loadPublicList<Item>(method: string): Promise<Item[]> {
  const data = await rawServiceGet(method)
  if (data === undefined) throw new Error(`${method} 请求失败`)
  return rowsOf<Item>(data)
}

/** The tenant keeps some entries for later. */
export const isOn = ({ status }: { status?: unknown }) => asNumber(status) === 1
