import { onUnmounted } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { device } from '@/shell/device'
import { onPageShow } from '@/shell/hooks'
import { rawServiceGet } from '@/utils/rawServiceGet'
import { asNumber, isRecord } from '@/utils/values'

/** What a section shows: the entries of its settings or, when they hold none, those that the service has. */
export function useSectionData<Item>(own: Item[], load: () => Promise<Item[]>) {
  const { items, isLoading, reload, retry } = usePagedList(async () => ({ list: await load() }), Infinity)
  if (own.length) items.value = own
  else {
    void reload()
    onPageShow(retry)
    onUnmounted(device.onNetworkChange(({ isConnected }) => isConnected && retry()))
  }
  return { items, isLoading }
}

/** A list that every visitor may see. */
export async function loadPublicList<Item>(method: string, read = (data: unknown) => data): Promise<Item[]> {
  const data = await rawServiceGet(method)
  if (data === undefined) throw new Error(`${method} 请求失败`)
  const list = read(data)
  return Array.isArray(list) ? (list.filter(isRecord) as Item[]) : []
}

/** The tenant keeps some entries for later. */
export const isOn = ({ status }: { status?: unknown }) => asNumber(status) === 1
