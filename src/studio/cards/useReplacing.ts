import { computed, onUnmounted, type Ref, ref, watch } from 'vue'

/**
 * A text that was replaced as a whole, by a tap here or by the page, can be had back for a moment, until the user types
 * again. `field` shows what is typed before the text has it.
 */
export function useReplacing(text: Ref<string>, field: Readonly<Ref<{ value: string } | null>>) {
  const last = ref<{ old: string; new: string }>()
  let forgetting: ReturnType<typeof setTimeout> | undefined
  const canRestore = computed(() => last.value?.new === text.value)

  watch(text, (now, old) => {
    if (!field.value || field.value.value === now || last.value?.old === now) return
    last.value = old.trim() ? { old, new: now } : undefined
    clearTimeout(forgetting)
    // A new text wants to be read first.
    forgetting = setTimeout(() => (last.value = undefined), now ? 15_000 : 3000)
  })
  onUnmounted(() => clearTimeout(forgetting))
  return { canRestore, restore: () => (text.value = last.value?.old ?? text.value) }
}
