import { type Ref, ref, watchEffect } from 'vue'

/** Turns true `ms` after `isBegun` did, or after now. */
export function useDelay(ms: number, isBegun: Ref<boolean> = ref(true)): Ref<boolean> {
  const isOver = ref(false)
  watchEffect((onCleanup) => {
    if (!isBegun.value) return
    const timer = setTimeout(() => (isOver.value = true), ms)
    onCleanup(() => clearTimeout(timer))
  })
  return isOver
}
