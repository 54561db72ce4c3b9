import { ref } from 'vue'
import { askRecord } from '@/service/askService'
import type { Fields } from '@/utils/values'

/** Figures about the user as the service has them; each "--" until it has told. */
export function useOwnFigures<Name extends string>(method: string, names: Name[]) {
  const figures = ref<Fields>(Object.fromEntries(names.map((name) => [name, '--'])))
  const load = async () => void (figures.value = await askRecord(method))
  return { figures, load }
}
