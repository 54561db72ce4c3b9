import {
  defaultFacePurpose,
  hasBiometricConsent,
  isConsentGatedDevice,
  requestBiometricConsent,
} from '@/account/consent/consent'
import { ShellFailure } from '@/shell/failure'
import { media } from '@/shell/media'

/** On the phones that demand it, no picture or clip is chosen before the user has agreed to its use. */
export function installConsentGate() {
  if (!isConsentGatedDevice()) return console.info('[App] 此设备无需人脸授权')
  for (const name of ['pickImages', 'pickVideo'] as const) {
    const pick = media[name] as (options?: object) => Promise<never>
    media[name] = async (options?: object) => {
      const isAllowed =
        hasBiometricConsent() ||
        (await requestBiometricConsent({ type: 'face', purpose: defaultFacePurpose }))
      if (!isAllowed) throw new ShellFailure(name, 'cancel')
      return pick(options)
    }
  }
}
