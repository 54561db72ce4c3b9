import { computed, type Ref, ref, watch } from 'vue'
import { type ListState, usePagedList } from '@/ui/list/usePagedList'
import { loadTemplatePage, type PromptTemplateItem, uniqueTemplates } from '../promptTemplates'

/** "热门": templates of every category. */
export const hotCategory = 0

/** Templates by category, as a wall shows them. */
export interface TemplateList {
  category: Readonly<Ref<number>>
  show(category: number): void
  templates: Readonly<Ref<PromptTemplateItem[]>>
  state: Readonly<Ref<ListState>>
  isLoading: Readonly<Ref<boolean>>
  hasFailed: Readonly<Ref<boolean>>
  isComplete: Readonly<Ref<boolean>>
  /** The templates on screen are still those of the category before. */
  isOutdated?: Readonly<Ref<boolean>>
  loadMore(): unknown
  retry(): unknown
}

/**
 * The public templates in the order of the service. `paramsOf` says how it is asked for a category, and `hasTotal`
 * whether it then tells how many there are.
 */
export function useTemplateList(paramsOf: (category: number) => object, perPage = 20, hasTotal = false) {
  const category = ref(hotCategory)
  const { items, ...list } = usePagedList(async (page) => {
    const params = { ...paramsOf(category.value), limit: perPage, page }
    const { total, ...templates } = await loadTemplatePage(params)
    return hasTotal ? { ...templates, total } : templates
  }, perPage)

  function show(id: number) {
    category.value = id
    void list.reload()
  }

  /** Only an answer for the category chosen last gets into the list. */
  const shown = ref(hotCategory)
  watch(items, () => (shown.value = category.value), { flush: 'sync' })

  return {
    ...list,
    category,
    show,
    templates: computed(() => uniqueTemplates(items.value)),
    isOutdated: computed(() => shown.value !== category.value),
  } satisfies TemplateList
}
