import { onUnmounted, shallowRef } from 'vue'

/**
 * Where a page that stands still has to lie while a keyboard covers a part of it. iPhones also push the page up; all
 * other phones make it smaller themselves.
 */
export function useVisibleArea() {
  const place = shallowRef<Record<string, string>>()
  const view = window.visualViewport
  function look() {
    const { height, offsetTop, scale } = view!
    // Who has zoomed in sees less of it, too.
    const isCovered = scale <= 1 && height < document.documentElement.clientHeight - 1
    place.value = isCovered
      ? { top: `${offsetTop}px`, bottom: 'auto', height: `${height}px`, '--ui-safe-bottom': '0px' }
      : undefined
  }
  for (const event of ['resize', 'scroll']) {
    view?.addEventListener(event, look)
    onUnmounted(() => view?.removeEventListener(event, look))
  }
  return place
}
