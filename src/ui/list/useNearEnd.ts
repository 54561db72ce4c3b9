import { onUnmounted, type Ref, watch } from 'vue'

/** Calls `loadMore` whenever the mark is in view and nothing is being loaded. It may stand in a sheet that opens later. */
export function useNearEnd(
  mark: Readonly<Ref<Element | null>>,
  isBusy: () => boolean,
  loadMore: () => unknown,
) {
  const observer = new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting && loadMore())

  /** A new look tells where the mark is now that the list has grown. */
  function look() {
    observer.disconnect()
    if (mark.value && !isBusy()) observer.observe(mark.value)
  }
  watch([mark, isBusy], look, { flush: 'post' })
  onUnmounted(() => observer.disconnect())
}
