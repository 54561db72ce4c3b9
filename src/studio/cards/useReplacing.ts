import { computed, onUnmounted, type Ref, ref, watch } from 'vue'

/**
 * A text that was replaced as a whole, by a tap here or by the page, can be had back until the user types again, and one
 * that was emptied for a moment. `field` shows what is typed before the text has it.
 */
export function useReplacing(text: Ref<string>, field: Readonly<Ref<{ value: string } | null>>) {
  const last = ref<{ old: string; new: string }>()
  let forgetting: ReturnType<typeof setTimeout> | undefined
  const canRestore = computed(() => last.value?.new === text.value)

  watch(text, (now, old) => {
    if (!field.value || field.value.value === now || last.value?.old === now) return
    // Whoever looks at one template after the other wants their own words back.
    const own = now && old && last.value?.new === old ? last.value.old : old
    last.value = own.trim() ? { old: own, new: now } : undefined
    clearTimeout(forgetting)
    if (!now) forgetting = setTimeout(() => (last.value = undefined), 3000)
  })
  onUnmounted(() => clearTimeout(forgetting))
  return { canRestore, restore: () => (text.value = last.value?.old ?? text.value) }
}
