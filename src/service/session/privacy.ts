import { events } from '@/shell/events'
import { phone } from '@/shell/phone'
import { localStore } from '@/utils/localStore'

/** Until then the app collects nothing. */
export const isPrivacyAgreed = () =>
  phone.hasPrivacyConsent() || localStore.get('PRIVACY_POLICY_AGREED') === true

/** Other questions wait for the one about the privacy policy. */
export const untilPrivacyAgreed = () =>
  new Promise<void>((resolve) => {
    if (isPrivacyAgreed()) return resolve()
    const end = events.on('privacyAgreed', () => {
      end()
      resolve()
    })
  })
