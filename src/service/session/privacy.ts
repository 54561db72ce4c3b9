import { phone } from '@/shell/phone'
import { localStore } from '@/utils/localStore'

/** Until then the app collects nothing. */
export const isPrivacyAgreed = () =>
  phone.hasPrivacyConsent() || localStore.get('PRIVACY_POLICY_AGREED') === true
