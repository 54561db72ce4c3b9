import { type BiometricConsentRequest, needsBiometricConsent } from '@/account/consent/consent'
import { dialogs } from '@/shell/dialogs'
import { type AppEvents, events } from '@/shell/events'

/** Whose face or voice the media carry must have agreed. */
export type PersonConsent =
  | 'face'
  | 'voice'
  | (BiometricConsentRequest & {
      type: 'face' | 'voice'
      /** What the user reads after a no. */
      refusal?: string
    })

const words = {
  face: { purpose: '人像生成（形象克隆、换人、人像驱动）', refusal: '需同意人脸信息使用授权' },
  voice: { purpose: '声音合成（音色复刻）', refusal: '需同意声音信息使用授权' },
}

/** Whether media of a person may be taken. The page's dialog asks first where that is needed. */
export async function hasPersonConsent(consent?: PersonConsent): Promise<boolean> {
  const asked = typeof consent === 'string' ? { type: consent } : consent
  if (!asked || !needsBiometricConsent(asked)) return true
  const { type, purpose, refusal, always } = { ...words[asked.type], ...asked }
  const isAllowed = await askPage({ type, purpose, always })
  if (!isAllowed) dialogs.toast({ title: refusal })
  return isAllowed
}

/** No answer within 30 seconds is a no. */
function askPage(request: AppEvents['uploadsBiometricConsent']) {
  return new Promise<boolean>((resolve) => {
    const finish = (isAllowed: boolean) => {
      stopListening()
      clearTimeout(timer)
      resolve(isAllowed)
    }
    const timer = setTimeout(finish, 30_000, false)
    const stopListening = events.on('uploadsBiometricConsentResult', ({ ok }) => finish(ok))
    events.emit('uploadsBiometricConsent', request)
  })
}
