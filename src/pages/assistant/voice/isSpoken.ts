import { ref } from 'vue'
import { localStore } from '@/utils/localStore'

const preference = 'assistant_tts_enabled'
if (localStore.get(preference) === null) localStore.set(preference, 1)

/** Whether answers are read aloud as they come. */
export const isSpoken = ref(Number(localStore.get(preference)) === 1)

export function setSpoken(is: boolean) {
  isSpoken.value = is
  localStore.set(preference, Number(is))
}
