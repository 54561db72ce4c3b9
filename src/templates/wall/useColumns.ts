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
    timer = undefined
    if (!wall.value) return
    const columns = [...wall.value.children].map(({ firstElementChild: cards }, index) => ({
      height: cards!.clientHeight,
      cards: [...cards!.children],
      templates: placed.value[index]!.map(({ template }) => template),
    }))
    const now = new Map(moved.value)
    let isLevel = true
    for (;;) {
      const [shortest, ...others] = [...columns].sort((one, other) => one.height - other.height)
      const longest = others.at(-1) ?? shortest!
      behind.value = longest.height - shortest!.height
      const last = longest.cards.pop()?.getBoundingClientRect()
      const template = longest.templates.pop()
      if (!last || !template || last.top < window.innerHeight || last.height >= behind.value) break
      now.set(template.id, columns.indexOf(shortest!))
      longest.height -= last.height
      shortest!.height += last.height
      isLevel = false
    }
    if (!isLevel) moved.value = now
  }

  /** Covers come in many at a time. */
  let timer: ReturnType<typeof setTimeout> | undefined
  const observer = new ResizeObserver(() => (timer ??= setTimeout(level, 150)))
  watch(
    [wall, count],
    () => {
      observer.disconnect()
      for (const column of wall.value?.children ?? []) observer.observe(column.firstElementChild!)
    },
    { flush: 'post' },
  )
  onUnmounted(() => {
    observer.disconnect()
    clearTimeout(timer)
  })

  return { placed, behind }
}
