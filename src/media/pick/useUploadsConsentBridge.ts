/*
 * Answers the consent requests that upload fields send as page events, by asking the page's dialog
 * and emitting its result.
 */
import { useTemplateRef } from 'vue'
import type { BiometricConsentRequest } from '@/account/consent/consent'
import { events } from '@/shell/events'
import { usePageEvent } from '@/utils/usePageEvent'

interface ConsentDialog {
  ensure(request: BiometricConsentRequest): Promise<boolean>
}

/** Lets the page's consent dialog, marked with `ref="consentRef"`, answer its upload fields. */
export function useUploadsConsentBridge() {
  const consentRef = useTemplateRef<ConsentDialog>('consentRef')
  usePageEvent('uploadsBiometricConsent', async (request) => {
    // Without a mounted dialog the answer is a no at once, so the asking side needn't wait for its
    // timeout.
    const ok = (await consentRef.value?.ensure(request)) ?? false
    events.emit('uploadsBiometricConsentResult', { ok })
  })
  return { consentRef }
}
