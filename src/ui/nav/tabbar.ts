import { defineStore } from 'pinia'
import { reactive, shallowRef } from 'vue'
import { apiClient } from '@/service/http'
import { isPrivacyAgreed } from '@/service/session/privacy'
import { events } from '@/shell/events'
import { storage } from '@/shell/storage'
import { asNumber, asRecord, asText, rowsOf } from '@/utils/values'

/** One entry of the bar at the bottom of the tab pages. */
export interface TabNavItem {
  name: string
  /** The route that it opens, with leading "/". */
  target: string
  icon_url?: string
  active_icon_url?: string
}

/** Until the tenant's own list is known. */
export const builtinTabItems: TabNavItem[] = [
  { name: '首页', target: '/pages/index/index' },
  { name: '工具箱', target: '/pages/toolbox/index' },
  { name: 'AI助手', target: '/pages/assistant/index' },
  { name: '作品', target: '/pages/works/index' },
  { name: '我的', target: '/pages/user/index' },
]

const listKey = 'CACHED_TAB_LIST_V3'
const versionKey = 'CACHED_TAB_LIST_V3_VERSION'

/** The entries that can be shown and opened, in the tenant's order. */
const readItems = (list: unknown): TabNavItem[] =>
  rowsOf(list)
    .filter(({ status, name, target }) => Number(status) === 1 && name && target)
    .sort((one, other) => asNumber(one.sort) - asNumber(other.sort))
    .map((entry) => ({
      ...entry,
      name: asText(entry.name),
      target: `/${asText(entry.target).replace(/^\//, '')}`,
      icon_url: asText(entry.icon_url),
      active_icon_url: asText(entry.active_icon_url),
    }))

/** What the tab bars of all pages show. */
export const useTabBarStore = defineStore('tabbar', () => {
  const cached = readItems(storage.get(listKey))
  const items = shallowRef(cached.length ? cached : builtinTabItems)
  /** Addresses of icons that could not be loaded. */
  const brokenIcons = reactive(new Set<string>())
  const loadedIcons = reactive(new Set<string>())
  let version = cached.length ? asNumber(storage.get(versionKey)) : 0
  let lastRun = 0
  let isLoading = false

  async function load() {
    // A new user is asked for consent before anything is fetched; the agreement then reloads the bar.
    if (!isPrivacyAgreed()) return
    const run = ++lastRun
    isLoading = true
    try {
      const { data } = await apiClient.get('Tenant.GetBottomNavs', {}, { silent: true, timeout: 15_000 })
      if (run === lastRun) apply(data?.data, asNumber(data?.version))
    } catch {
      // The bar stays as it is.
    } finally {
      if (run === lastRun) isLoading = false
    }
  }

  function apply(list: unknown, newVersion: number) {
    const latest = readItems(Array.isArray(list) ? list : asRecord(list).data)
    if (!latest.length || (version && version === newVersion)) return
    items.value = latest
    version = newVersion
    brokenIcons.clear()
    storage.set(listKey, latest)
    storage.set(versionKey, version)
  }

  async function refresh() {
    if (!isLoading) await load()
  }
  /** Takes the service's list whatever its version. */
  function reload() {
    version = 0
    return load()
  }
  events.on('reloadPageData', reload)

  /** Lets the service work out the list anew, too. */
  async function clearCache() {
    storage.remove(listKey)
    storage.remove(versionKey)
    items.value = builtinTabItems
    await apiClient.get('Tenant.ClearBottomNavCache', {}, { silent: true }).catch(() => undefined)
    await reload()
  }

  return { items, brokenIcons, loadedIcons, refresh, clearCache }
})
