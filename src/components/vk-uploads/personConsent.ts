import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { hasBiometricConsent, isConsentGatedDevice } from '@/utils/consent'

const words = {
  face: { purpose: '人像生成（形象克隆、换人、人像驱动）', refusal: '需同意人脸信息使用授权' },
  voice: { purpose: '声音合成（音色复刻）', refusal: '需同意声音信息使用授权' },
}

/** Whether media of a person may be taken. Where the phone demands it, the page's dialog asks first. */
export async function hasPersonConsent(type?: 'face' | 'voice', purpose?: string): Promise<boolean> {
  if (!type || !isConsentGatedDevice() || hasBiometricConsent()) return true
  const isAllowed = await askPage({ type, purpose: purpose || words[type].purpose })
  if (!isAllowed) dialogs.toast({ title: words[type].refusal })
  return isAllowed
}

/** No answer within 30 seconds is a no. */
function askPage(request: { type: 'face' | 'voice'; purpose: string }) {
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
