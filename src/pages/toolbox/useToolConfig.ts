import { computed } from 'vue'
import { askService } from '@/service/askService'
import { useReviewMode } from '@/service/tenant/useReviewMode'
import { onPageShow, onPullDown } from '@/shell/pages/hooks'
import { type ListPage, usePagedList } from '@/ui/list/usePagedList'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText, type Fields, rowsOf } from '@/utils/values'

/** A tool that the tenant has configured. It keeps whatever else the service sends with it. */
export interface Tool extends Fields {
  name: string
  /** The route that it opens. */
  url: string
  /** "ri-…", "icon-…" or an emoji. */
  icon: string
  image_url: string
}

export interface ToolSection extends Fields {
  id: string
  name: string
  icon: string
  items: Tool[]
}

export const toTool = (fields: Fields): Tool => ({
  ...fields,
  name: asText(fields.name),
  url: asText(fields.url),
  icon: asText(fields.icon),
  image_url: asText(fields.image_url),
})

const toSection = (fields: Fields): ToolSection => ({
  ...fields,
  id: asText(fields.id),
  name: asText(fields.name),
  icon: asText(fields.icon),
  items: rowsOf(fields.items).map(toTool),
})

/** App stores do not allow a dealer programme. */
const isDealerCentre = ({ name }: ToolSection) => name === '分销中心'

interface ToolOptions {
  params?: Fields
  rest?: number
  /** The page is complete without them: nobody hears of a failure. */
  isExtra?: boolean
}

/**
 * The tenant's tools, loaded whenever the page comes into view, but not again within `rest` milliseconds, and when it
 * is pulled down. What is on screen stays there while that fails.
 */
export function useToolConfig(method: string, { params = {}, rest = 0, isExtra }: ToolOptions = {}) {
  const list = usePagedList(async (): Promise<ListPage<ToolSection>> => {
    try {
      const data = await askService(method, params)
      const found = [data, asRecord(data).data].find(Array.isArray)
      return { list: found ? rowsOf(found).map(toSection) : list.items.value }
    } catch (error) {
      // Where nothing is on screen, the list itself says so.
      if (!isExtra && list.items.value.length) uiKit.toast('工具箱加载失败，请下拉重试')
      throw error
    }
  }, Infinity)

  let lastLoad: number | undefined
  onPageShow(() => {
    if (lastLoad !== undefined && Date.now() - lastLoad <= rest) return
    lastLoad = Date.now()
    void list.reload()
  })
  if (!isExtra) onPullDown(list.reload)

  const { isAppReview } = useReviewMode()
  const sections = computed(() =>
    isAppReview.value ? list.items.value.filter((section) => !isDealerCentre(section)) : list.items.value,
  )
  const state = computed(() =>
    list.state.value === 'ready' && !sections.value.length ? 'empty' : list.state.value,
  )
  return {
    /** What may be shown now. */
    sections,
    state,
    reload: list.reload,
  }
}
