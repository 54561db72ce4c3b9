import { computed, onUnmounted, type Ref, ref } from 'vue'

/** Replaces a text as a whole. The old one can be had back for a moment, until the user types again. */
export function useReplacing(text: Ref<string>) {
  const last = ref({ old: '', new: '' })
  let forgetting: ReturnType<typeof setTimeout> | undefined
  const canRestore = computed(() => last.value.old !== '' && last.value.new === text.value)

  function replace(replacement: string) {
    if (text.value.trim()) last.value = { old: text.value, new: replacement }
    text.value = replacement
    clearTimeout(forgetting)
    // A new text wants to be read first.
    forgetting = setTimeout(forget, replacement ? 15_000 : 3000)
  }
  function restore() {
    text.value = last.value.old
    forget()
  }
  function forget() {
    last.value = { old: '', new: '' }
  }
  onUnmounted(() => clearTimeout(forgetting))
  return { replace, restore, canRestore }
}
