import { computed, ref } from 'vue'
import { useUserStore } from '@/stores/user'
import { apiClient } from '@/utils/http'
import { asNumber } from '@/utils/values'

/** The user's points. `balance` is undefined until the service has told it for this login. */
export function useBalance() {
  const user = useUserStore()
  const known = ref<{ token: string | null; points: number }>()
  const balance = computed(() => (known.value?.token === user.TOKEN ? known.value?.points : undefined))
  let lastRead = 0

  /** A failed read keeps what is known. */
  async function readBalance() {
    if (!user.hasLogin()) return
    const token = user.getToken()
    const thisRead = ++lastRead
    const answer = await apiClient
      .get('Video.GetBalance', {}, { silent: true, timeout: 15_000 })
      .catch(() => undefined)
    if (answer?.code === 200 && thisRead === lastRead)
      known.value = { token, points: asNumber(answer.data?.balance) }
  }
  return { balance, readBalance }
}
