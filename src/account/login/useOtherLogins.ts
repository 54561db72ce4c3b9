import { computed } from 'vue'
import { useReviewMode } from '@/service/tenant/useReviewMode'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { phone } from '@/shell/phone'
import { useGlobalStore } from '@/utils/global'
import { asNumber } from '@/utils/values'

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
