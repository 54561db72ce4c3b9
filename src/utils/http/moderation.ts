/*
 * Has the service judge the texts or media addresses in a call's data. `isPreModerated` tells
 * whether a method needs this, and `runPreModeration` turns the data into subjects, checks them
 * side by side and throws for a refusal. Each check first looks into a cache shared by all calls,
 * then posts to the method for its kind and stores the verdict. Request errors end inside the
 * check, so they do not reach the caller.
 */
import { net } from '@/shell/net'
import { shareLinkHosts, siteConfig } from '@/utils/site'
import { asNumber, asRecord, asText, type Fields, isRecord } from '@/utils/values'
import { ModerationError } from './errors'
import { legacyApiNames, stripAppPrefix } from './legacyNames'
import { buildHeaders, buildUrl, jsonHeader } from './request'

/** Methods whose `post` is checked before it is sent, in exactly this spelling. */
const preModeratedMethods = new Set([
  'Video.Create',
  'Video/createTask',
  'Generate/createTask',
  'Imitate.Generate',
  'ImageGenerate/create',
  'Tryon.Generate',
  'Handhold.Generate',
  'VideoSales.Generate',
  'Tenant.productNoteGenerate',
  'Generate/generateSora',
  'DigitalHuman.SubmitAnimateAnyone',
  'DigitalHuman.submitLivePortrait',
  'DigitalHuman.submitVideoRetalk',
  'DigitalHuman.saveAvatar',
  'DigitalHuman.cloneCosyVoice',
  'Music.create',
  'Agent.CreateWorkflow',
  'MarketingMaster.SubmitTask',
  'AiComic.Create',
  'Generate/generateVideoPrompt',
  'CertificatePhoto.changeBackground',
  'CertificatePhoto.cropToSize',
  'AIAssistant.chat',
  'Tenant.UpdateProfile',
  'Template.generate',
  'AiPhoto.Generate',
  'Generate.GenerateImagePrompt',
  'DigitalHuman.synthesizeCosyVoice',
  'AiTts.createTask',
  'AiTts.polishText',
  'AIAssistant.speak',
  'AIAssistant.speakStream',
  'Video.testTTS',
  'Copywriting.Generate',
  'AiDrama.create',
  'AiDrama.UpdateInfo',
  'AiDrama.uploadCharacterPhoto',
  'AiDrama.parseScript',
  'Article.SubmitArticle',
  'Article.PolishArticle',
  'Article.GenerateStream',
  'Article.ParseImageReference',
  'ProductNote.generate',
  'ProductNote.generateImage',
  'Music.generateLyrics',
  'Generate.parseShortVideo',
  'Generate.SubmitHotcopy',
  'VideoSales.GenerateVideo',
  'Imitate.analyze',
  'DigitalHuman.create',
  'DigitalHuman.submitProVproMerge',
  'DigitalHuman.submitProXproImageHuman',
  'DigitalHuman.DetectAnimateAnyoneImage',
  'Pixverse.Create',
])

const moderationTextFields = [
  'prompt',
  'speech_text',
  'text',
  'description',
  'script',
  'message',
  'story_text',
  'title',
  'product_name',
  'nickname',
  'action_prompt',
  'subtitle',
  'lyrics',
  'topic',
  'content',
  'input',
  'query',
  'design_desc',
  'clone_text',
  'idea',
  'script_text',
]

/** Each holds an address, a list of them, or such a list as JSON text. */
const moderationMediaFields = [
  'images',
  'image_urls',
  'image_url',
  'mask_url',
  'product_img_url',
  'product_image',
  'model_img_url',
  'model_image',
  'avatar',
  'ref_images',
  'custom_model_url',
  'custom_scene_url',
  'clothes_image',
  'scene_image',
  'composite_url',
  'file_url',
  'file_urls',
  'imageUrl',
  'imageUrls',
  'first_frame',
  'last_frame',
  'audio_url',
  'audio_urls',
  'voice_url',
  'voice_urls',
  'clone_audio_url',
  'bgm_url',
  'sound_url',
  'audio',
  'video_url',
  'video_urls',
  'ref_video_url',
  'reference_video',
  'reference_video_url',
  'action_video_url',
  'ref_videos',
]

const checks = {
  text: { method: 'Content.CheckText', field: 'text', timeout: 30_000 },
  image: { method: 'Content.CheckImage', field: 'image_url', timeout: 30_000 },
  audio: { method: 'Content.CheckAudio', field: 'audio_url', timeout: 60_000 },
  video: { method: 'Content.CheckVideo', field: 'video_url', timeout: 200_000 },
}

/**
 * Taken from `checks`, so that a kind added there must also get a default message and a cache
 * before the types fit.
 */
type Kind = keyof typeof checks

/**
 * Used when the reply has no message. None of them matches `refusalWords`; a default that did
 * would turn a failure without a message into a refusal.
 */
const moderationMessages: Record<Kind, string> = {
  text: '该内容不符合平台规则，请修改提示词后重试',
  image: '该图片不符合平台规则，请更换后重试',
  audio: '该音频不符合平台规则，请更换后重试',
  video: '该视频不符合平台规则，请更换后重试',
}

interface Verdict {
  /** Milliseconds when it arrived. */
  time: number
  pass: boolean
  code: number
  message: string
}

/**
 * Milliseconds. The same text or address gets its earlier verdict within this time, whatever the
 * scene.
 */
const reuseFor = 30_000

/** Verdicts by text or address, the oldest first. */
const moderationCache: Record<Kind, Map<string, Verdict>> = {
  text: new Map(),
  image: new Map(),
  audio: new Map(),
  video: new Map(),
}

export function isPreModerated(method: string): boolean {
  const name = stripAppPrefix(method)
  return preModeratedMethods.has(name) || preModeratedMethods.has(legacyApiNames[name] ?? name)
}

/**
 * Asks the service about the texts in `data`, or about its media when it has no text. Only a clear refusal rejects,
 * with a `ModerationError`; a check that fails for another reason does not stop the user.
 */
export async function runPreModeration(data: unknown, scene = ''): Promise<void> {
  if (!isRecord(data)) return
  const usedScene = scene || asText(data._scene)
  // `check` answers undefined instead of rejecting, so one failed request cannot end `Promise.all`
  // before the other verdicts are in.
  const verdicts = await Promise.all(subjectsOf(data).map((subject) => check(subject, usedScene)))
  // Verdicts stand in the order of the subjects, not of their arrival: of several refusals, the
  // one for the earliest listed field is reported.
  const refusal = verdicts.find((verdict) => verdict && isRefusal(verdict))
  if (refusal) throw new ModerationError(refusal.message, refusal.code)
}

interface Subject {
  kind: Kind
  value: string
}

function subjectsOf(data: Fields): Subject[] {
  const texts = moderationTextFields
    .map((field) => data[field])
    .filter((value) => typeof value === 'string')
    .map((text) => text.trim())
    .filter(Boolean)
  if (texts.length) return [...new Set(texts)].map((value) => ({ kind: 'text', value }))
  if (data._skip_media_precheck === true) return []

  // One file can come with different queries: `a.png?sign=1` and `a.png?sign=2` share the path
  // `a.png`, and only the first address is checked, with its query intact.
  const byPath = new Map<string, string>()
  for (const address of moderationMediaFields.flatMap((field) => addressesIn(data[field]))) {
    const [path = ''] = address.split('?', 1)
    if (!byPath.has(path)) byPath.set(path, address)
  }
  const addresses = [...byPath.values()].filter((address) => !isSocialShareLink(address))
  return addresses.map((value) => ({ kind: mediaKind(value), value }))
}

function addressesIn(value: unknown): string[] {
  // Three forms end up as one list: an array stays, JSON text such as `["a.png","b.png"]` is
  // parsed, and anything else is a list of one. An absent field gives `[undefined]`, which the
  // filter drops.
  let list = Array.isArray(value) ? value : [value]
  try {
    const parsed: unknown = JSON.parse(asText(value))
    if (Array.isArray(parsed)) list = parsed
  } catch {
    // A plain address.
  }
  return list.filter((entry) => typeof entry === 'string' && entry !== '').map(siteConfig.fullUrl)
}

async function check({ kind, value }: Subject, scene: string): Promise<Verdict | undefined> {
  const known = moderationCache[kind].get(value)
  if (known && Date.now() - known.time < reuseFor) return known

  const { method, field, timeout } = checks[kind]
  try {
    const { data: body } = await net.request({
      url: buildUrl(method, { scene: scene.trim() }),
      method: 'POST',
      header: buildHeaders({ header: jsonHeader }),
      data: { [field]: kind === 'text' ? value.slice(0, 2000) : value, scene },
      timeout,
    })
    // Thrown to land in the `catch` below: an empty reply counts as no verdict and is not stored.
    if (!body) throw new Error('empty reply')
    const verdict = toVerdict(body, moderationMessages[kind])
    // Failures that are no refusal are stored too, so they are not asked about again for 30
    // seconds.
    remember(kind, value, verdict)
    if (!verdict.pass && !isRefusal(verdict))
      console.warn('[审核] 跳过', method, verdict.code, verdict.message)
    return verdict
  } catch (error) {
    console.warn('[审核] 跳过', method, error)
    return undefined
  }
}

function toVerdict(body: unknown, defaultMessage: string): Verdict {
  const { code, msg, data } = asRecord(body)
  const payload = asRecord(data)
  // The reply may carry a second code and message inside `data`. For `code` and `message` those
  // come first, and the outer ones fill in.
  return {
    time: Date.now(),
    pass: asNumber(code) === 200 || asNumber(payload.code) === 200,
    code: asNumber(payload.code ?? code),
    message: asText(payload.msg) || asText(msg) || defaultMessage,
  }
}

const refusalWords = /违规|不通过|block|不当信息|未通过安全审核|审核服务暂不可用|稍后重试/

/**
 * A refusal shows in its code or in its wording: 2002 refuses with any message, while 500 does so
 * only with words such as 违规.
 */
const isRefusal = ({ pass, code, message }: Verdict) =>
  !pass && ([2001, 2002, 2003].includes(code) || refusalWords.test(message))

function remember(kind: Kind, value: string, verdict: Verdict) {
  const verdicts = moderationCache[kind]
  // Setting an existing key would keep its old place in the map. Deleting it first moves it to the
  // end, which keeps the map sorted by age, as the loop below needs.
  verdicts.delete(value)
  verdicts.set(value, verdict)
  for (const [oldest, { time }] of verdicts) {
    // Drops from the oldest on until at most 500 remain and the next one is still fresh. With 501
    // fresh verdicts the first goes and the second ends the loop.
    if (verdicts.size <= 500 && verdict.time - time < reuseFor) return
    verdicts.delete(oldest)
  }
}

/** Whether the address leads to a page of a video or social site, and not to a media file. */
export function isSocialShareLink(address: string): boolean {
  if (!/^https?:\/\//i.test(address)) return false
  if (/\.(mp4|m4v|mov|webm|flv|mkv|avi|m3u8)([?#&]|$)|mime_type=video|x-oss-process=video\//i.test(address))
    return false
  try {
    const host = `.${new URL(address).hostname}`
    return shareLinkHosts.some((shareHost) => host.endsWith(`.${shareHost}`))
  } catch {
    return false
  }
}

export const isAudioUrl = (address: string) =>
  /^[^?#]*\.(mp3|wav|aac|wma|ogg|m4a|amr|audio|flac|opus|ape|aiff)([?#]|$)/i.test(address)

function mediaKind(address: string): Kind {
  // Sound goes first and is judged by the path alone, since the video pattern also looks into the
  // query. What neither pattern knows is checked as an image.
  if (isAudioUrl(address)) return 'audio'
  const isVideo = /x-oss-process=video\/|\.(mp4|webm|mov|avi|mkv|m3u8|flv)([?#&/]|$)/i.test(address)
  return isVideo ? 'video' : 'image'
}
