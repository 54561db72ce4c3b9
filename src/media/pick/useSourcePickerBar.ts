import { type MaybeRef, ref } from 'vue'
import { usePageEvent } from '@/utils/usePageEvent'

/** Hides the page's bottom bar while the user chooses where media come from. */
export function useSourcePickerBar(initiallyShown: MaybeRef<boolean> = true) {
  const showBottomBar = ref(initiallyShown)
  const hideBar = () => void (showBottomBar.value = false)
  const showBar = () => void (showBottomBar.value = true)

  usePageEvent('sourcePickerVisible', (isVisible) => (isVisible ? hideBar() : showBar()))
  return { showBottomBar, hideBar, showBar }
}
