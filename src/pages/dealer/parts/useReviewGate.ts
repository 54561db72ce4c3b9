import { useReviewMode } from '@/service/tenant/useReviewMode'
import { uiKit } from '@/utils/uiKit'
import { useWayBack } from './useWayBack'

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
