import { onUnmounted, type Ref, watch } from 'vue'

/** Keeps the end of a page, and a field that is being filled in, above its bottom bar, however high that is. */
export function useBarRoom(bar: Readonly<Ref<HTMLElement | null>>) {
  const observer = new ResizeObserver(([entry]) => {
    const { target } = entry!
    const height = (target as HTMLElement).offsetHeight
    target.closest<HTMLElement>('.shell-page')?.style.setProperty('--ui-bar', `${height}px`)
  })
  watch(bar, (element) => {
    observer.disconnect()
    if (element) observer.observe(element)
  })
  onUnmounted(() => observer.disconnect())
}
