import { useSession } from '@/service/session/session'
import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { localStore } from '@/utils/localStore'
import { asNumber, asRecord } from '@/utils/values'

/** Phones of these makers only accept apps that ask before they take pictures or recordings of a person. */
export const consentGatedBrands = ['oppo', 'realme', 'oneplus']

export const biometricConsentVersion = 'v1'

/** One consent covers face and voice. */
export interface BiometricConsentRecord {
  agreed: boolean
  /** Milliseconds. */
  time: number
  version: string
  /** Where it was given: "face", "voice", "page", or what the service reported. */
  source: string
}

export interface BiometricConsentRequest {
  type?: 'face' | 'voice'
  /** What the media are for, in the words of the dialog. */
  purpose?: string
  /** Asks on every phone, not only where its maker demands it. */
  always?: boolean
}

export const defaultFacePurpose = '素材上传与 AI 内容生成（图片/视频处理）'

const prompts = {
  face: {
    title: '面部信息使用授权',
    purpose: defaultFacePurpose,
    text: (purpose: string) =>
      `本次操作需要获取您的[面部特征]用于[${purpose}]。请确保照片/视频已获得本人授权同意；如包含他人面部，须事先取得权利人的明确授权。所上传内容仅用于生成本次 AI 内容，不作其它用途，您可随时在「我的-人脸与声音信息授权」中撤回。`,
  },
  voice: {
    title: '声音信息使用授权',
    purpose: 'AI 内容生成（语音合成）',
    text: (purpose: string) =>
      `本次操作需要获取您的[声音信息]用于[${purpose}]。请确保音频已获得本人授权同意；如包含他人声音，须事先取得权利人的明确授权。所采集内容仅用于生成本次 AI 内容，不作其它用途，您可随时在「我的-人脸与声音信息授权」中撤回。`,
  },
}

export function isConsentGatedDevice(): boolean {
  const maker = device.info().manufacturer.toLowerCase()
  return consentGatedBrands.some((brand) => maker.includes(brand))
}

export function hasBiometricConsent(): boolean {
  localStore.clearMemoryCache() // The consent page changes the storage itself.
  const consent = localStore.get('BIOMETRIC_CONSENT_AGREED')
  return useSession().isOwner && (consent === true || asRecord(consent).agreed === true)
}

export const needsBiometricConsent = ({ always }: BiometricConsentRequest) =>
  (always || isConsentGatedDevice()) && !hasBiometricConsent()

/** When it was given; 0 when that is unknown. */
export const biometricConsentTime = () =>
  asNumber(asRecord(localStore.get('BIOMETRIC_CONSENT_AGREED')).time) ||
  asNumber(localStore.get('BIOMETRIC_CONSENT_TIME'))

export function saveBiometricConsent(source = '') {
  const time = Date.now()
  const record: BiometricConsentRecord = { agreed: true, time, version: biometricConsentVersion, source }
  localStore.set('BIOMETRIC_CONSENT_AGREED', record)
  localStore.set('BIOMETRIC_CONSENT_TIME', time)
  localStore.remove(withdrawalKey())
}

/** Notes that the service has yet to hear of an account's withdrawal. Whatever names its owner outlives a cleared cache. */
const withdrawalKey = () => `BIOMETRIC_CONSENT_WITHDRAWN_${useSession().account}`
export const hasUntoldWithdrawal = () => localStore.get(withdrawalKey()) !== null
export const forgetWithdrawal = () => localStore.remove(withdrawalKey())

export function withdrawBiometricConsent() {
  localStore.remove('BIOMETRIC_CONSENT_AGREED')
  localStore.remove('BIOMETRIC_CONSENT_TIME')
  const { account } = useSession()
  if (account) localStore.set(withdrawalKey(), { owner: account })
}

let openPrompt: Promise<boolean> | undefined

/** True when the caller may go on. Callers that ask while the dialog is open share its answer. */
export async function requestBiometricConsent(request: BiometricConsentRequest = {}): Promise<boolean> {
  if (!needsBiometricConsent(request)) return true
  openPrompt ??= ask(request).finally(() => (openPrompt = undefined))
  return openPrompt
}

async function ask({ type = 'face', purpose }: BiometricConsentRequest): Promise<boolean> {
  const { title, text, purpose: usualPurpose } = prompts[type]
  const { confirm } = await dialogs.modal({
    title,
    content: text(purpose || usualPurpose),
    confirmText: '同意',
    cancelText: '拒绝',
  })
  if (confirm) saveBiometricConsent(type)
  return confirm
}
