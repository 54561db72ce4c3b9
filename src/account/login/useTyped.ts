import { type Ref, ref, watch } from 'vue'
import { onPageUnload } from '@/shell/pages/hooks'
import { localStore } from '@/utils/localStore'

const hour = 3600

/**
 * What somebody types or chooses to sign in with, such as their number. It is there again if their phone ends the app while
 * they read the code. Whoever leaves the page takes it along.
 */
export function useTyped<Text extends string = string>(
  name: 'PHONE' | 'EMAIL' | 'EMAIL_MODE' | 'REGISTER_MODE',
  first = '' as Text,
) {
  const key = `LOGIN_${name}`
  const typed = ref(localStore.get<Text>(key) ?? first) as Ref<Text>
  watch(typed, (text) => localStore.set(key, text, hour))
  onPageUnload(() => localStore.remove(key))
  return typed
}
