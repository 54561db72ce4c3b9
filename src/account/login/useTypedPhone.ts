import { ref, watch } from 'vue'
import { onPageUnload } from '@/shell/pages/hooks'
import { localStore } from '@/utils/localStore'

const key = 'LOGIN_PHONE'
const hour = 3600

/**
 * The number that somebody signs in with. It is there again if their phone ends the app while they read the code. Whoever
 * leaves the page takes it along.
 */
export function useTypedPhone() {
  const phone = ref(localStore.get<string>(key) ?? '')
  watch(phone, (typed) => localStore.set(key, typed, hour))
  onPageUnload(() => localStore.remove(key))
  return phone
}
