import { watch } from 'vue'
import { useUserStore } from '@/service/user'

/** Runs now when the user is signed in, or as soon as they are: the login may have been opened from this page. */
export function whenSignedIn(load: () => unknown) {
  const user = useUserStore()
  watch(
    () => user.TOKEN,
    (token) => token && load(),
    { immediate: true },
  )
}
