import { computed, onUnmounted, type Ref, ref, shallowRef, watch } from 'vue'
import type { PromptTemplateItem } from '../promptTemplates'

/**
 * Deals templates out to columns, in turn. Where one column grows longer than another, by covers or by what else stands
 * in it, its last card moves over, as long as nobody sees it.
 */
export function useColumns(
  wall: Readonly<Ref<HTMLElement | null>>,
  templates: Readonly<Ref<PromptTemplateItem[]>>,
  count: () => number,
) {
  /** Columns of the cards that have moved, by the template's id. */
  const moved = shallowRef(new Map<PromptTemplateItem['id'], number>())
  /** Pixels by which the shortest column ends above the longest. */
  const behind = ref(0)

  const placed = computed(() => {
    const columns = Array.from(
      { length: count() },
      () => [] as { template: PromptTemplateItem; place: number }[],
    )
    templates.value.forEach((template, place) =>
      columns[(moved.value.get(template.id) ?? place) % columns.length]!.push({ template, place }),
    )
    return columns
  })

  function level() {
    const ends = [...(wall.value?.children ?? [])].map((column) => column.firstElementChild!)
    const heights = ends.map((cards) => cards.clientHeight)
    const most = Math.max(...heights)
    const least = Math.min(...heights)
    behind.value = most - least
    const longest = heights.indexOf(most)
    const last = ends[longest]?.lastElementChild
    const template = placed.value[longest]?.at(-1)?.template
    if (!last || !template) return
    const { top, height } = last.getBoundingClientRect()
    if (top > window.innerHeight && height < behind.value)
      moved.value = new Map(moved.value).set(template.id, heights.indexOf(least))
  }

  const observer = new ResizeObserver(level)
  watch(
    [wall, count],
    () => {
      observer.disconnect()
      for (const column of wall.value?.children ?? []) observer.observe(column.firstElementChild!)
    },
    { flush: 'post' },
  )
  onUnmounted(() => observer.disconnect())

  return { placed, behind }
}
