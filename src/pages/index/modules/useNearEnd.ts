import { onMounted, onUnmounted, type Ref, ref, watchEffect } from 'vue'

/** Calls `loadMore` whenever the mark comes into view and nothing is being loaded. */
export function useNearEnd(
  mark: Readonly<Ref<Element | null>>,
  isBusy: () => boolean,
  loadMore: () => unknown,
) {
  const isNear = ref(false)
  const observer = new IntersectionObserver((entries) => (isNear.value = entries.at(-1)!.isIntersecting))
  onMounted(() => observer.observe(mark.value!))
  onUnmounted(() => observer.disconnect())
  watchEffect(() => isNear.value && !isBusy() && loadMore(), { flush: 'post' })
}
