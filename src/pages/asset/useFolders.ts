import { computed, shallowRef } from 'vue'
import { askRecord } from '@/service/askService'
import { asNumber, asText, type Fields, rowsOf } from '@/utils/values'

export interface AssetFolder {
  /** Its key; an empty text for the whole library. */
  folder: string
  display_name: string
  count: number
}

const readFolder = ({ name, display_name, count }: Fields): AssetFolder => ({
  folder: asText(name),
  display_name: asText(display_name) || asText(name) || '全部',
  count: asNumber(count),
})

/** The folders of the library with the number of their files of one type. What is there stays when a load fails. */
export function useFolders(type: () => string) {
  const folders = shallowRef<AssetFolder[]>([])
  let run = 0

  /** Resolves to whether they are up to date. */
  async function load(): Promise<boolean> {
    const thisRun = ++run
    try {
      const answer = await askRecord('Asset.Folders', type() ? { type: type() } : {})
      if (thisRun === run) folders.value = rowsOf(answer.folders).map(readFolder)
      return true
    } catch (error) {
      console.warn('[素材] 分组', error)
      return false
    }
  }
  function clear() {
    run++
    folders.value = []
  }

  const named = computed(() => folders.value.filter(({ folder }) => folder))
  return { folders, named, load, clear }
}
