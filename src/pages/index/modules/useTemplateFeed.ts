/*
 * Keeps one paged list for each category and shows the one chosen last. `show` reuses a fresh list
 * or creates and loads a new one, and the returned state, templates and actions read `current` at
 * the moment of use, so they follow each switch. The hot list also goes through `useCachedList`.
 * Ids the user has hidden are kept in local storage and filtered out of what is shown, not out of
 * the lists.
 */
import { computed, ref, shallowRef } from 'vue'
import { loadTemplatePage, type PromptTemplateItem, uniqueTemplates } from '@/templates/promptTemplates'
import { hotCategory } from '@/templates/wall/useTemplateList'
import { usePagedList } from '@/ui/list/usePagedList'
import { localStore } from '@/utils/localStore'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'
import { useCachedList } from './useCachedList'

type CategoryList = ReturnType<typeof usePagedList<PromptTemplateItem>>

export const hotCache = 'home_prompt_list_cache'
const hiddenIds = 'prompt_hidden_ids'

/** A category that was seen a moment ago is shown as it was left. */
const freshFor = 180_000
/**
 * Lists kept at once, the shown one included; a ninth category pushes out the one created first.
 */
const keptCategories = 8
/** Of one category; its feed ends there. */
const mostPages = 5

/** Videos catch the eye: six of them lead the hot templates. */
export function composeHotPage(templates: PromptTemplateItem[]): PromptTemplateItem[] {
  const videos = templates.filter(({ video_url }) => video_url)
  const others = templates.filter(({ video_url }) => !video_url)
  return [...videos.slice(0, 6), ...others, ...videos.slice(6)]
}

/**
 * Only page 1 of the hot templates is rearranged, so later pages never move what is already on
 * screen. The total is capped at five pages: with 15 a page, 400 templates count as 75 and the
 * list is complete there.
 */
export async function loadCategory(category: number, page = 1, perPage = 15) {
  const isHot = category === hotCategory
  const params = { page, limit: perPage, ...(!isHot && { category_id: category }) }
  const { list, total = 0 } = await loadTemplatePage(params)
  return {
    list: isHot && page === 1 ? composeHotPage(list) : list,
    total: Math.min(total, mostPages * perPage),
  }
}

/** The templates by category. Each category has a list of its own, so a late answer cannot land in another one. */
export function useTemplateFeed(perPage = 15) {
  // `since` is when the list was created, and showing it again does not renew it. The order of the
  // keys is the order of creation, which `show` uses to find the oldest.
  const lists = new Map<number, { list: CategoryList; since: number }>()

  function createList(category: number): CategoryList {
    const load = (page: number) => loadCategory(category, page, perPage)
    return category === hotCategory ? useCachedList(hotCache, load, perPage) : usePagedList(load, perPage)
  }

  const category = ref(hotCategory)
  const current = shallowRef(createList(hotCategory))
  // Registered but not loaded: the first `reload` is left to the caller.
  lists.set(hotCategory, { list: current.value, since: Date.now() })

  function show(id: number) {
    category.value = id
    const known = lists.get(id)
    // A failed list is never fresh, so coming back to its category loads it again.
    const isFresh = known && Date.now() - known.since < freshFor && known.list.state.value !== 'failed'
    current.value = isFresh ? known.list : createList(id)
    if (isFresh) return
    // Has to go before the size is checked: a stale list must not count against the limit, and its
    // successor must be added as the newest key.
    lists.delete(id)
    const [oldest] = lists.keys()
    if (lists.size === keptCategories) lists.delete(oldest!)
    lists.set(id, { list: current.value, since: Date.now() })
    void current.value.reload()
  }

  /** For another user: other templates are bought, and other ones may be shown. */
  function startAfresh() {
    lists.clear()
    localStore.remove(hotCache)
    // The inner `show`, because the returned one ignores the current category. The map and the
    // cache are emptied before it, or the old templates would be found again.
    show(category.value)
  }

  const hidden = ref((localStore.get<unknown[]>(hiddenIds) ?? []).map((id) => asNumber(id)))
  function hide({ id }: PromptTemplateItem) {
    // Hiding an id again moves it to the end; beyond 200 the ones hidden longest ago are
    // forgotten.
    hidden.value = [...hidden.value.filter((other) => other !== asNumber(id)), asNumber(id)].slice(-200)
    localStore.set(hiddenIds, hidden.value)
    uiKit.toast('已减少此类内容')
  }

  const templates = computed(() =>
    uniqueTemplates(current.value.items.value).filter(({ id }) => !hidden.value.includes(asNumber(id))),
  )

  return {
    category,
    show: (id: number) => void (id !== category.value && show(id)),
    templates,
    hide,
    startAfresh,
    state: computed(() => current.value.state.value),
    isLoading: computed(() => current.value.isLoading.value),
    hasFailed: computed(() => current.value.hasFailed.value),
    isComplete: computed(() => current.value.isComplete.value),
    reload: () => current.value.reload(),
    loadMore: () => current.value.loadMore(),
    retry: () => current.value.retry(),
    clear: () => current.value.clear(),
  }
}

export type TemplateFeed = ReturnType<typeof useTemplateFeed>
