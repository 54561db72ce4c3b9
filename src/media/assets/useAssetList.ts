import { computed, ref, shallowRef } from 'vue'
import { askRecord } from '@/service/askService'
import { readPage, usePagedList } from '@/ui/list/usePagedList'
import { formatDateTime } from '@/utils/time'
import { asText, type Fields, isYes } from '@/utils/values'

/** A file of the user's on the service. */
export interface AssetItem {
  id: number | string
  file_url: string
  thumb_url: string
  /** "image", "video" or another kind. */
  file_type: string
  file_name: string
  file_ext: string
  file_size_text: string
  created_at: string
  /** It broke the rules. */
  is_blocked: boolean
}

export const assetTypes = [
  { type: '', name: '全部' },
  { type: 'image', name: '图片' },
  { type: 'video', name: '视频' },
]

function readAsset(fields: Fields): AssetItem {
  return {
    id: typeof fields.id === 'number' ? fields.id : asText(fields.id),
    file_url: asText(fields.file_url),
    thumb_url: asText(fields.thumb_url),
    file_type: asText(fields.file_type),
    file_name: asText(fields.file_name),
    file_ext: asText(fields.file_ext),
    file_size_text: asText(fields.file_size_text),
    created_at: formatDateTime(fields.created_at),
    is_blocked: isYes(fields.is_blocked),
  }
}

/** The user's asset library, page after page, and what they have chosen in it. */
export function useAssetList(perPage = 20) {
  const type = ref('')
  /** An empty text: the whole library. */
  const folder = ref('')

  /** Rows that were no files. They have their place on the service's pages all the same. */
  let leftOut = 0
  async function load(page: number) {
    if (page === 1) leftOut = 0
    // Whatever was moved or deleted meanwhile has drawn the next files nearer.
    const next = page === 1 ? 1 : Math.floor((items.value.length + leftOut) / perPage) + 1
    const filter = { ...(type.value && { type: type.value }), ...(folder.value && { folder: folder.value }) }
    const answer = await askRecord('Asset.List', { page: next, per_page: perPage, ...filter })
    const { list, sent } = readPage(answer, readAsset)
    leftOut += sent - list.length
    return { list, sent }
  }
  const list = usePagedList(load, perPage)
  const { items } = list

  function show(next: { type?: string; folder?: string }) {
    type.value = next.type ?? type.value
    folder.value = next.folder ?? folder.value
    list.clear()
    return list.reload()
  }

  /** In the order of choice. Files stay chosen while another type or folder is shown. */
  const chosen = shallowRef<AssetItem[]>([])
  const chosenIds = computed(() => new Set(chosen.value.map(({ id }) => id)))
  const isChosen = ({ id }: AssetItem) => chosenIds.value.has(id)
  /** The chosen files that are in view: only these are moved or deleted. */
  const chosenHere = computed(() => {
    const here = new Set(items.value.map(({ id }) => id))
    return chosen.value.filter(({ id }) => here.has(id))
  })
  function toggle(asset: AssetItem) {
    chosen.value = isChosen(asset)
      ? chosen.value.filter(({ id }) => id !== asset.id)
      : [...chosen.value, asset]
  }

  /** Takes files out of what is shown, which keeps its place. */
  function drop(ids: AssetItem['id'][]) {
    const gone = new Set(ids.map(String))
    const stays = ({ id }: AssetItem) => !gone.has(String(id))
    items.value = items.value.filter(stays)
    chosen.value = chosen.value.filter(stays)
    // Without a file in sight, nothing asks for the next page.
    if (!items.value.length) void list.reload()
  }

  return { ...list, type, folder, show, chosen, chosenHere, isChosen, toggle, drop }
}
export type AssetList = ReturnType<typeof useAssetList>
