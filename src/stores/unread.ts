import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { storage } from '@/shell/storage'
import { apiClient } from '@/utils/http'
import { asNumber, asRecord } from '@/utils/values'
import { useUserStore } from './user'

const cacheKey = 'UNREAD_BADGE_CACHE'

/** How many messages the user has not read: answers to feedback, answers to an appeal, and all. */
export interface UnreadTotals {
  feedback: number
  ban: number
  total: number
}

export const unreadLabel = (count: number) => (count > 99 ? '99+' : String(count))

/** The badge of every page. Its last count is kept for the next start. */
export const useUnreadStore = defineStore('unread', () => {
  const user = useUserStore()
  const cache = shallowRef(asRecord(storage.get(cacheKey)))
  const total = computed(() => asNumber(cache.value.total))
  let lastRun = 0
  let isLoading = false

  /** Asks the service, if somebody is signed in. */
  async function load(): Promise<UnreadTotals> {
    if (!user.hasLogin()) return { feedback: 0, ban: 0, total: 0 }
    const run = ++lastRun
    isLoading = true
    try {
      const { data } = await apiClient.get('Tenant.messageUnreadTotal', {}, { silent: true, timeout: 10_000 })
      const { feedback, ban, total } = asRecord(data?.data ?? data)
      const totals = { feedback: asNumber(feedback), ban: asNumber(ban), total: asNumber(total) }
      if (run === lastRun) keep(totals.total)
      return totals
    } finally {
      if (run === lastRun) isLoading = false
    }
  }

  function keep(count: number) {
    cache.value = { total: count, at: Date.now(), ttl: count > 0 ? 20_000 : 8000 }
    storage.set(cacheKey, cache.value)
  }

  /** Asks the service unless its last answer is only seconds old. */
  async function refresh() {
    const isFresh = Date.now() < asNumber(cache.value.at) + asNumber(cache.value.ttl)
    if (!isLoading && !isFresh) await load().catch(() => undefined)
  }

  // Another user has other messages.
  watch(
    () => user.TOKEN,
    () => {
      lastRun++
      isLoading = false
      cache.value = {}
      storage.remove(cacheKey)
      void refresh()
    },
  )

  return { total, load, refresh }
})
