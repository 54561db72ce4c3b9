import { computed, onUnmounted, type Ref, ref, watch } from 'vue'
import type { ListState } from '@/composables/usePagedList'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { useUserStore } from '@/stores/user'
import { apiClient } from '@/utils/http'
import { localStore } from '@/utils/localStore'
import type { TemplateCategory } from '@/utils/promptTemplates'
import { siteConfig } from '@/utils/site'
import { asRecord, asText } from '@/utils/values'
import { loadFeedAds } from './feedAds'
import type { GridMenuItem } from './toolBadges'
import { useCachedList } from './useCachedList'
import { useTemplateFeed } from './useTemplateFeed'

/** A large picture at the top of the home page. */
export interface AdCard {
  id: number
  image_url: string
  title?: string
  subtitle?: string
  /** The route that it opens. */
  link_url?: string
  badge_text?: string
  badge_color?: string
}

const ask = async (method: string, params: object = {}) =>
  (await apiClient.get<unknown>(method, params, { silent: true, timeout: 15_000 })).data
const asList = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : [])

const gridVersion = 'home_grid_version'
const cardsVersion = 'home_adcards_version'

async function loadTools() {
  const data = await ask('Tenant.GetGridMenus', { platform: siteConfig.getCurrentPlatform() })
  const { version, data: inner } = asRecord(data)
  if (version) localStore.set(gridVersion, asText(version))
  // The list may lie one or two levels deep.
  const list = [data, inner, asRecord(inner).data].find(Array.isArray)
  return { list: asList<GridMenuItem>(list) }
}

/** All that the service fills the home page with. Lists that the last visit has seen are there at once. */
export function useHomeContent() {
  const heroCards = useCachedList('home_hero_cards_cache', async () => ({
    list: asList<AdCard>(await ask('Tenant.GetAdCards', { enabled: 1 })),
  }))
  const tools = useCachedList('home_grid_menus_cache', loadTools)
  const categories = useCachedList('home_category_list_cache', async () => {
    const { list } = asRecord(await ask('PromptTemplate.getPublicCategories', { limit: 50 }))
    return { list: asList<TemplateCategory>(list) }
  })
  const ads = useCachedList('home_feed_ads_cache', async () => ({ list: await loadFeedAds() }))
  const feed = useTemplateFeed()
  const blocks = [heroCards, feed, tools, categories, ads]

  /** Nothing has come yet, and it is too early to call that a failure. */
  const isStarting = ref(true)
  const hasNothing = computed(() =>
    [heroCards, tools, feed].every(({ state }) => ['loading', 'failed'].includes(state.value)),
  )
  /** Whether its placeholders stand: it is being loaded, or will be again. */
  const isPending = ({ state }: { state: Ref<ListState> }) =>
    state.value === 'loading' || (state.value === 'failed' && isStarting.value && hasNothing.value)
  const hasFailed = computed(
    () => !isStarting.value && hasNothing.value && (feed.isLoading.value || feed.hasFailed.value),
  )

  let patience: ReturnType<typeof setTimeout> | undefined
  let nextTry: ReturnType<typeof setTimeout> | undefined
  let tries = 0

  async function loadAll() {
    isStarting.value = true
    clearTimeout(patience)
    patience = setTimeout(() => (isStarting.value = false), 5000)
    tries = 0
    await Promise.all(blocks.map((block) => block.reload()))
    tryAgainLater()
  }

  async function loadFailed() {
    await Promise.all(blocks.map((block) => block.retry()))
    tryAgainLater()
  }

  /** Until the service has answered once, the network may only be slow to come. */
  function tryAgainLater() {
    clearTimeout(nextTry)
    const isUnreached = !apiClient.isNetworkAvailable() && blocks.some((block) => block.hasFailed.value)
    if (isUnreached && tries < 3) nextTry = setTimeout(loadFailed, 3000 * ++tries)
  }

  /** Empties the page and begins anew. */
  function reset() {
    for (const block of blocks) block.clear()
    void loadAll()
  }

  let lastCheck = 0
  /** Loads again what the tenant has changed since. */
  async function checkVersions() {
    if (Date.now() - lastCheck < 10_000) return
    lastCheck = Date.now()
    const latest = asRecord(await ask('Tenant.GetHomeCardsVersion').catch(() => undefined))
    await renew(tools, gridVersion, asText(latest.grid_version))
    await renew(heroCards, cardsVersion, asText(latest.adcards_version))
  }
  async function renew(list: typeof heroCards | typeof tools, key: string, version: string) {
    const known = localStore.get(key)
    if (!version || version === known) return
    if (known) await list.reload()
    if (!list.hasFailed.value) localStore.set(key, version)
  }

  const user = useUserStore()
  watch(() => user.USERINFO?.id, feed.startAfresh)

  onUnmounted(events.on('reloadPageData', loadFailed))
  onUnmounted(device.onNetworkChange(({ isConnected }) => isConnected && loadFailed()))
  onUnmounted(() => [patience, nextTry].forEach(clearTimeout))

  return {
    heroCards,
    tools,
    categories,
    ads,
    feed,
    isPending,
    hasFailed,
    loadAll,
    loadFailed,
    reset,
    checkVersions,
  }
}
