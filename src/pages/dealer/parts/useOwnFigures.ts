import { ref } from 'vue'
import { askRecord } from '@/service/askService'
import { showFailure } from '@/service/showFailure'
import type { Fields } from '@/utils/values'

/** Figures about the user as the service has them; each "--" until it has told. */
export function useOwnFigures<Name extends string>(method: string, names: Name[]) {
  const figures = ref<Fields>(Object.fromEntries(names.map((name) => [name, '--'])))
  async function load() {
    try {
      figures.value = await askRecord(method)
    } catch (error) {
      showFailure(error, '数据加载失败')
    }
  }
  return { figures, load }
}
