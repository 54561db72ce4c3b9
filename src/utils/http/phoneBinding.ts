/*
 * Holds back calls that need a phone number until the user has bound one. `requirePhone` asks
 * first whether the method is on a list, then whether this user still lacks a number, and throws
 * after it has started to open the binding page. The second answer rests on the session and on a
 * stored flag for e-mail login, which `refreshEmailLoginStatus` fetches from the service. That
 * flag lasts ten minutes; once it has run out, a user without phone and e-mail is stopped again.
 */
import { storage } from '@/shell/storage'
import { useSession } from '@/stores/session'
import type { StorageEntry } from '@/utils/localStore'
import { siteConfig } from '@/utils/site'
import { asRecord } from '@/utils/values'
import { ApiError } from './errors'
import { stripAppPrefix } from './legacyNames'
import { noticePage } from './noticePage'
import { buildUrl, sendRequest } from './request'

/** Methods that only a user with a phone number may call, in exactly this spelling. */
const phoneBindingMethods = new Set([
  'Video.Create',
  'Video/createTask',
  'Generate/createTask',
  'Generate/genScript',
  'Generate/generateVideoPrompt',
  'Generate/generateSora',
  'VideoSales.Generate',
  'VideoSales.generateVideo',
  'VideoCompose.Generate',
  'Tryon.Generate',
  'Handhold.Generate',
  'Imitate.Generate',
  'Imitate.analyze',
  'ImageGenerate/create',
  'TextReplace.Generate',
  'Copywriting.Generate',
  'ProductNote.generate',
  'ProductNote.generateImage',
  'Tenant.productNoteGenerate',
  'Generate.SubmitHotcopy',
  'Generate.CreateHotcopyShotFilm',
  'Generate.RetryHotcopyShot',
  'Generate.removeWatermark',
  'Generate.removeSubtitle',
  'Generate.removeImageSubtitle',
  'Music.create',
  'Music.generateLyrics',
  'DigitalHuman.SubmitAnimateAnyone',
  'DigitalHuman.submitLivePortrait',
  'DigitalHuman.submitVideoRetalk',
  'DigitalHuman.saveAvatar',
  'DigitalHuman.cloneCosyVoice',
  'DigitalHuman.synthesizeCosyVoice',
  'DigitalHuman.audioToVideo',
  'DigitalHuman.createAnimateAnyoneTemplate',
  'DigitalHuman.generateSingleVoicePreview',
  'AiComic.Create',
  'AiComic/create',
  'AiDrama.create',
  'AiDrama.generateScript',
  'AiDrama.parseScript',
  'AiDrama.generateCharacterPhotos',
  'AiDrama.generateVideo',
  'AiDrama.composeVideo',
  'AiDrama.createVideoTask',
  'AiDrama.regenerateCharacterPhoto',
  'AiDrama.regenerateEpisode',
  'AiDrama.assignCharacterVoice',
  'AiDrama.addCharacterCostume',
  'AiDrama.setDefaultCostume',
  'AiDrama.approvePreview',
  'Agent.CreateWorkflow',
  'Agent.createWorkflow',
  'Agent.RetryWorkflow',
  'Agent.retryWorkflow',
  'Workflow.createInstance',
  'Workflow.retryNode',
  'MarketingMaster.SubmitTask',
  'MarketingMaster.RetryTask',
  'AiPhoto.Generate',
  'AiPhoto.generate',
  'AiPhoto.trainModel',
  'Template.generate',
  'CertificatePhoto.changeBackground',
  'CertificatePhoto.cropToSize',
  'GEO.SubmitTask',
  'GEO.PolishKeywords',
  'AiTts.createTask',
  'AiTts.polishText',
  'SpeechToText.transcribe',
  'Generate.GenerateImagePrompt',
  'VideoEdit.CreateTask',
  'VideoEdit/createTask',
  'Tenant.DeepseekChat',
  'Tenant.DeepseekChatStream',
  'Generate.RefinePrompt',
  'Generate.GenerateVideoPrompt',
  'Generate.parseShortVideo',
  'Generate.extractVideoText',
])

/** The same, in any letter case. */
const phoneBindingMethodsAnyCase = new Set(
  [
    'AIAssistant.chat',
    'AIAssistant.chatStream',
    'AIAssistant.chatStreamAgent',
    'AIAssistant.speak',
    'AIAssistant.speakStream',
    'AIAssistant.regenerateLyrics',
    'AIAssistant.understandVideo',
    'AIAssistant.executeTool',
    'Asset.upload',
    'Upload.upload',
    'Asset.getOssUploadSignature',
    'Asset.auditRemoteMedia',
    'ToolboxBilling.charge',
  ].map((method) => method.toLowerCase()),
)

export const bindPhonePage = noticePage('pages/user/bind-phone')

/**
 * The first set compares letter for letter, the second after lower-casing: `aiassistant.CHAT`
 * needs a phone, `video.create` does not. An entry with capitals that skipped the second set's
 * `toLowerCase` would never match.
 */
export function needsPhoneBinding(method: string): boolean {
  const name = stripAppPrefix(method)
  return phoneBindingMethods.has(name) || phoneBindingMethodsAnyCase.has(name.toLowerCase())
}

/** Whether the user has yet to bind a phone number. Where the tenant offers e-mail login, nobody has to. */
export function needBindPhone(): boolean {
  const session = useSession()
  // Without a login there is no user to judge, so nobody is sent to bind a phone.
  if (!session.hasLogin()) return false
  // Read under the bare key: `localStore.get` would add `KEY_BOT_` and look elsewhere.
  const emailLogin = storage.get('EMAIL_LOGIN_ENABLED') as StorageEntry | undefined
  // A missing or null `expiresAt` counts as long past here, whereas `localStore` takes null as
  // never expiring.
  if (emailLogin?.data === true && Date.now() < (emailLogin.expiresAt ?? 0)) return false
  const user = session.USERINFO
  // As long as the session has no user details, nothing is demanded; after that, an e-mail address
  // or a phone number is enough.
  return user !== null && !user.email && !user.phone
}

/** Stops a call that the service would refuse, and opens the page that helps. */
export function requirePhone(method: string) {
  if (!needsPhoneBinding(method) || !needBindPhone()) return
  // Not awaited: the error reaches the caller at once, without waiting for the page to open.
  void bindPhonePage.open()
  throw new ApiError('NEED_BIND_PHONE')
}

export async function refreshEmailLoginStatus() {
  if (!useSession().hasLogin()) return
  const url = buildUrl('Tenant.GetEmailLoginStatus', { tenant_code: siteConfig.tenantCode() })
  try {
    const { data } = await sendRequest({ url, method: 'GET', silent: true })
    // Made a real boolean because `needBindPhone` accepts nothing but `true`. A false answer is
    // stored as well and replaces an earlier true one at once.
    const entry: StorageEntry = { data: Boolean(asRecord(data).enabled), expiresAt: Date.now() + 600_000 }
    storage.set('EMAIL_LOGIN_ENABLED', entry)
  } catch {
    // The last answer stays until it expires.
  }
}
