import { computed } from 'vue'
import { useWebConfigStore } from './webconfig'

/** While an app store reviews the app, pages hide what the reviewer should not meet. */
export function useReviewMode() {
  const store = useWebConfigStore()
  const isAppReview = computed(() => Number(store.WEBCONFIG?.is_review) === 1)
  return { isIosReview: isAppReview, isAppReview }
}
