import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { askRecord } from '@/service/askService'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { storage } from '@/shell/storage'
import { asNumber, asRecord } from '@/utils/values'

const cacheKey = 'UNREAD_BADGE_CACHE'

export const unreadLabel = (count: number) => (count > 99 ? '99+' : String(count))

/** How many messages the user has not read, for the badges of every page. The last counts are kept for the next start. */
export const useUnreadStore = defineStore('unread', () => {
  const user = useUserStore()
  const cache = shallowRef(asRecord(storage.get(cacheKey)))
  let lastRun = 0
  let isLoading = false

  /** Asks the service, if somebody is signed in. Without an answer the counts stay as they are. */
  async function load() {
    if (!user.hasLogin()) return
    const run = ++lastRun
    isLoading = true
    const totals = await askRecord('Tenant.messageUnreadTotal', {}, { timeout: 10_000 }).catch(
      () => undefined,
    )
    if (run !== lastRun) return
    isLoading = false
    if (totals) keep(totals)
  }

  function keep({ feedback, ban, total }: Record<string, unknown>) {
    const ttl = asNumber(total) > 0 ? 20_000 : 8000
    const counts = { total: asNumber(total), feedback: asNumber(feedback), ban: asNumber(ban) }
    cache.value = { ...counts, at: Date.now(), ttl }
    storage.set(cacheKey, cache.value)
  }

  /** Asks the service unless its last answer is only seconds old. */
  async function refresh() {
    const isFresh = Date.now() < asNumber(cache.value.at) + asNumber(cache.value.ttl)
    if (!isLoading && !isFresh) await load()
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
  events.on('complaint:read', load)

  const countOf = (name: 'total' | 'feedback' | 'ban') => computed(() => asNumber(cache.value[name]))
  return { total: countOf('total'), feedback: countOf('feedback'), ban: countOf('ban'), load, refresh }
})
