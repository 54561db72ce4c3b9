import { useReviewMode } from '@/composables/useReviewMode'
import { onPageShow, usePage } from '@/shell/hooks'
import { pageStack } from '@/shell/pages'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'

/** Leads back after `ms`. Whoever has gone on to another page by then is led back once they return. */
export function useWayBack() {
  const page = usePage()
  let isDue = false
  const leave = () => isDue && pageStack.top?.id === page.id && pageNav.back()
  onPageShow(leave)

  return (ms: number) =>
    void setTimeout(() => {
      isDue = true
      leave()
    }, ms)
}

/**
 * Whether the page stays closed because an app store reviews the app. The reviewer reads that it is being worked on,
 * and is led back.
 */
export function useReviewGate(): boolean {
  const { isAppReview } = useReviewMode()
  const leaveIn = useWayBack()
  if (!isAppReview.value) return false
  uiKit.toast('功能维护中')
  leaveIn(1500)
  return true
}
