/*
 * Gathers the lists that fill the home page and decides when they are loaded, tried again or
 * renewed. Each list shows what its cache holds until the service answers. loadAll reloads them
 * all, and tryAgainLater then schedules loadFailed while any is missing, up to three times.
 * checkVersions compares stored versions with the service's and reloads only the tools or the hero
 * cards. Call useHomeContent during a component's setup, since it ties its listeners and timers to
 * unmounting.
 */
import { computed, onUnmounted, type Ref, ref, watch } from 'vue'
import { apiClient } from '@/service/http'
import { useUserStore } from '@/service/user'
import { device } from '@/shell/device'
import { events } from '@/shell/events'
import { feedCoverUrl, type TemplateCategory } from '@/templates/promptTemplates'
import { hotCategory } from '@/templates/wall/useTemplateList'
import type { ListState } from '@/ui/list/usePagedList'
import { localStore } from '@/utils/localStore'
import { pause } from '@/utils/pause'
import { asRecord, asText, rowsOf } from '@/utils/values'
import { loadAdCards, shownCards } from './adCards'
import { loadFeedAds } from './feedAds'
import { loadGridMenu } from './gridMenu'
import { askAhead, useCachedList } from './useCachedList'
import { hotCache, loadCategory, useTemplateFeed } from './useTemplateFeed'

const ask = async (method: string, params: object = {}) =>
  (await apiClient.get<unknown>(method, params, { silent: true, timeout: 15_000 })).data

const gridVersion = 'home_grid_version'
/**
 * Written by renew alone, whereas the version of the grid is also stored by loadTools whenever the
 * tools arrive with one.
 */
const cardsVersion = 'home_adcards_version'

async function loadTools() {
  const { tools, version } = await loadGridMenu()
  if (version) localStore.set(gridVersion, version)
  return { list: tools }
}

const loadCards = async () => ({ list: await loadAdCards() })
/**
 * The request made ahead and the list in useHomeContent must share this key, or the early answer
 * is never picked up and the service is asked twice.
 */
const cardsCache = 'home_hero_cards_cache'
const toolsCache = 'home_grid_menus_cache'

/**
 * Setting src starts the download although the image never enters the page.
 */
const fetchPictures = (urls: (string | undefined)[]) => urls.forEach((url) => url && (new Image().src = url))

/**
 * A first visit has nothing to show, so its lists and first pictures set out before the page is drawn. Resolves when
 * the page can begin with them, or after a moment.
 */
export const askForFirstPictures = () =>
  Promise.race([
    Promise.all([
      askAhead(cardsCache, loadCards, (cards) =>
        fetchPictures(shownCards(cards).map(({ picture }) => picture)),
      ),
      askAhead(
        hotCache,
        () => loadCategory(hotCategory),
        (templates) => fetchPictures(templates.slice(0, 2).map((template) => feedCoverUrl(template))),
      ),
      askAhead(toolsCache, loadTools),
    ]),
    pause(150),
  ])

/** All that the service fills the home page with. Lists that the last visit has seen are there at once. */
export function useHomeContent() {
  const heroCards = useCachedList(cardsCache, loadCards)
  const tools = useCachedList(toolsCache, loadTools)
  const categories = useCachedList('home_category_list_cache', async () => {
    return { list: rowsOf<TemplateCategory>(await ask('PromptTemplate.getPublicCategories', { limit: 50 })) }
  })
  const ads = useCachedList('home_feed_ads_cache', async () => ({ list: await loadFeedAds() }))
  const feed = useTemplateFeed()
  // Whatever stands here is reloaded, retried and cleared together with the rest.
  const blocks = [heroCards, feed, tools, categories, ads]

  /** Nothing has come yet, and it is too early to call that a failure. */
  const isStarting = ref(true)
  // Categories and ads don't count: even if they have come, the page has nothing to show without
  // cards, tools or templates.
  const hasNothing = computed(() =>
    [heroCards, tools, feed].every(({ state }) => ['loading', 'failed'].includes(state.value)),
  )
  /** Whether its placeholders stand: it is being loaded, or will be again. */
  const isPending = ({ state }: { state: Ref<ListState> }) =>
    state.value === 'loading' || (state.value === 'failed' && isStarting.value && hasNothing.value)
  // During the first five seconds an empty page only means that answers are still under way, so no
  // failure is reported yet.
  const hasFailed = computed(
    () => !isStarting.value && hasNothing.value && (feed.isLoading.value || feed.hasFailed.value),
  )

  let patience: ReturnType<typeof setTimeout> | undefined
  let nextTry: ReturnType<typeof setTimeout> | undefined
  let tries = 0

  async function loadAll() {
    isStarting.value = true
    // A timer left from an earlier call would end the new waiting time too soon.
    clearTimeout(patience)
    patience = setTimeout(() => (isStarting.value = false), 5000)
    tries = 0
    // All five must have settled first, because tryAgainLater reads hasFailed of each.
    await Promise.all(blocks.map((block) => block.reload()))
    tryAgainLater()
  }

  async function loadFailed() {
    await Promise.all(blocks.map((block) => block.retry()))
    tryAgainLater()
  }

  function tryAgainLater() {
    // Several loads may end close together; dropping the waiting timer keeps a single retry
    // scheduled.
    clearTimeout(nextTry)
    const isAnyMissing = blocks.some((block) => block.hasFailed.value)
    // The pauses grow to 3, 6 and 9 seconds. Only loadAll sets tries back to 0, so after the third
    // a further attempt needs a new load, the network or the reload event.
    if (isAnyMissing && tries < 3) nextTry = setTimeout(loadFailed, 3000 * ++tries)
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
    // Set before the request goes out, so that calls made while it runs return at once. A failed
    // check uses up the ten seconds too.
    lastCheck = Date.now()
    // A failed check brings no version, and renew then leaves the lists alone.
    const latest = asRecord(await ask('Tenant.GetHomeCardsVersion').catch(() => undefined))
    await renew(tools, gridVersion, asText(latest.grid_version))
    await renew(heroCards, cardsVersion, asText(latest.adcards_version))
  }
  async function renew(list: typeof heroCards | typeof tools, key: string, version: string) {
    const known = localStore.get(key)
    if (!version || version === known) return
    // Without a known version there is nothing to call outdated, so the version is only noted and
    // the list isn't fetched again.
    if (known) await list.reload()
    // With '3' known and '4' announced, a failed reload keeps '3', so the next check tries again.
    // Storing '4' regardless would leave the old list in place.
    if (!list.hasFailed.value) localStore.set(key, version)
  }

  const user = useUserStore()
  // Only the feed depends on who is signed in here; the other lists stay as they are.
  watch(() => user.USERINFO?.id, feed.startAfresh)

  onUnmounted(events.on('reloadPageData', loadFailed))
  onUnmounted(device.onNetworkChange(({ isConnected }) => isConnected && loadFailed()))
  // Otherwise a retry that is already scheduled would still ask the service after the page has
  // gone.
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
