import { dialogs } from '@/shell/dialogs'
import { type AppEvents, events } from '@/shell/events'
import { needsBiometricConsent } from '@/utils/consent'

/** The properties of a field whose media may show or let hear a person, who must have agreed. */
export interface PersonConsent {
  biometric?: 'face' | 'voice'
  /** What the media are for, in the words of the dialog. */
  biometricPurpose?: string
  /** Asks on every phone, not only where its maker demands it. */
  alwaysAsk?: boolean
}

const words = {
  face: { purpose: '人像生成（形象克隆、换人、人像驱动）', refusal: '需同意人脸信息使用授权' },
  voice: { purpose: '声音合成（音色复刻）', refusal: '需同意声音信息使用授权' },
}

/** Whether media of a person may be taken. The page's dialog asks first where that is needed. */
export async function hasPersonConsent({
  biometric,
  biometricPurpose,
  alwaysAsk,
}: PersonConsent): Promise<boolean> {
  if (!biometric || !needsBiometricConsent({ always: alwaysAsk })) return true
  const { purpose, refusal } = words[biometric]
  const isAllowed = await askPage({
    type: biometric,
    purpose: biometricPurpose || purpose,
    always: alwaysAsk,
  })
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
