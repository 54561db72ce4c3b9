import { computed, onUnmounted, ref } from 'vue'
import { apiClient } from '@/service/http'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { asNumber, asText } from '@/utils/values'

/** The user's points as the service has them now; undefined when it does not tell. */
export async function loadPoints(): Promise<number | undefined> {
  const { code, data } = await apiClient.get('Video.GetBalance', {}, { silent: true, timeout: 15_000 })
  const balance = asText(data?.balance)
  return code === 200 && balance ? asNumber(balance) : undefined
}

/**
 * The user's points. `balance` is undefined until the service has told it for this login, and follows whatever the
 * app spends elsewhere.
 */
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
    const points = await loadPoints().catch(() => undefined)
    if (points !== undefined && thisRead === lastRead) known.value = { token, points }
  }
  onUnmounted(events.on('points:changed', readBalance))
  return { balance, readBalance }
}
