import { computed } from 'vue'
import { phone } from '@/shell/phone'
import { useGlobalStore } from '@/stores/global'
import { useWebConfigStore } from '@/stores/webconfig'
import { asNumber } from '@/utils/values'
import { useReviewMode } from './useReviewMode'

/** Which other apps the user can sign in with: the tenant has to offer it, and the phone has to have it. */
export function useOtherLogins() {
  const config = useWebConfigStore()
  const global = useGlobalStore()
  const { isAppReview } = useReviewMode()
  const isOn = (field: 'wechat_login_enabled' | 'apple_login_enabled') =>
    asNumber(config.WEBCONFIG?.[field]) === 1

  return {
    offersWechat: computed(
      () => isOn('wechat_login_enabled') && !(global.GLOBAL.isIOS && isAppReview.value) && phone.hasWechat(),
    ),
    offersApple: computed(
      () => isOn('apple_login_enabled') && global.GLOBAL.isIOS && phone.signInServices !== undefined,
    ),
  }
}
