/*
 * Hands an upload field's consent request to the page's dialog and sends the answer back as a
 * second event, which `hasPersonConsent` awaits.
 */
import { useTemplateRef } from 'vue'
import { events } from '@/shell/events'
import type { BiometricConsentRequest } from '@/utils/consent'
import { usePageEvent } from './usePageEvent'

interface ConsentDialog {
  ensure(request: BiometricConsentRequest): Promise<boolean>
}

/** Lets the page's consent dialog, marked with `ref="consentRef"`, answer its upload fields. */
export function useUploadsConsentBridge() {
  const consentRef = useTemplateRef<ConsentDialog>('consentRef')
  usePageEvent('uploadsBiometricConsent', async (request) => {
    // Without a mounted dialog the answer is no, sent without waiting out the 30 seconds.
    const ok = (await consentRef.value?.ensure(request)) ?? false
    events.emit('uploadsBiometricConsentResult', { ok })
  })
  return { consentRef }
}
