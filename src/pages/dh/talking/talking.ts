/*
 * Builds the studio of a talking page from its kind: the starting form, what an earlier order or a
 * link fills in, and the job that is finally paid for. The open tab decides nearly everything,
 * since the photo tab takes another method, rate, body and set of checks than the two video tabs.
 * Page code reads the same form through hintOf, priceOf and secondPriceText, so what is shown and
 * what is ordered rest on the same values. A video avatar that is not ready for the user is
 * prepared between the tap and the order.
 */
import type { PriceList } from '@/points/points'
import { priceByLength, secondPrice } from '@/points/priceByLength'
import { ApiError } from '@/service/http'
import { hasPoints, passesModeration } from '@/studio/checks'
import { emptySpeechForm, measureSpeech, outdatedHint, type SpeechForm } from '@/studio/speech/speech'
import { defineStudio, type PaidRequest } from '@/studio/studio'
import { voiceName } from '@/studio/voices/voices'
import { asText } from '@/utils/values'
import { avatarOfOrder, type AvatarTab, type DigitalHumanAvatar, prepareAvatar } from './avatars'
import type { TalkingKind } from './kinds'
import { subtitleColors } from '@/studio/subtitles/subtitles'
import { subtitleMemory, type Subtitles } from './subtitles'

export interface TalkingForm extends SpeechForm, Subtitles {
  tab: AvatarTab
  /**
   * Null after each change of tab, until one of the new tab's faces is chosen.
   */
  avatar: DigitalHumanAvatar | null
}

/**
 * Subtitles begin switched off but with a colour, so switching them on needs no further choice.
 */
const talkingForm: TalkingForm = {
  ...emptySpeechForm,
  tab: 'public',
  avatar: null,
  enabled: false,
  color: subtitleColors[0]!.value,
}

const tabs: AvatarTab[] = ['public', 'my', 'liveportrait']
/**
 * Narrows a text from outside to a known tab; undefined and unknown names fail.
 */
const isTab = (tab?: string): tab is AvatarTab => tabs.includes(tab as AvatarTab)
/**
 * Goes by the tab and not by the avatar's own flag, so it also answers while no avatar is chosen,
 * and for a tab that is not open yet.
 */
export const isPhoto = ({ tab }: Pick<TalkingForm, 'tab'>) => tab === 'liveportrait'

/**
 * Each tab has its own faces. Between the two video tabs a finished speech stays, and with it the voice that speaks;
 * photos have speeches of their own.
 */
export function switchTab(form: TalkingForm, tab: AvatarTab) {
  if (tab === form.tab) return
  // Must run before the tab is overwritten below, as it compares the old one with the new. The
  // voice comes next because it depends on whether the speech has just been dropped.
  if (isPhoto(form) !== isPhoto({ tab })) form.speech = null
  if (!form.speech) form.voice = null
  Object.assign(form, { tab, avatar: null })
}

const rateOf = (kind: TalkingKind, form: TalkingForm) => (isPhoto(form) ? kind.photo : kind.talking).rate
/** What the speech costs as a video; undefined while unknown. */
export const priceOf = (kind: TalkingKind, form: TalkingForm, prices: PriceList) =>
  priceByLength(rateOf(kind, form), form.speech?.seconds, prices)
/** Before there is a speech; empty while unknown. */
export function secondPriceText(kind: TalkingKind, form: TalkingForm, prices: PriceList): string {
  // A price of 0 is treated like an unknown one and shows nothing.
  const points = secondPrice(rateOf(kind, form), prices)
  return points ? `${points} 积分/秒` : ''
}

/** What is still missing, and how the user gets it; an empty text when nothing is to be said. */
export function hintOf(form: TalkingForm): string {
  const { avatar, voice, speech } = form
  const hasScript = form.script.trim() !== ''
  const chosen = `已选「${voice ? voiceName(voice).main : ''}」`
  // Photos say nothing here of a missing face; fault does so at the submit.
  if (isPhoto(form)) {
    if (speech) return outdatedHint(form)
    if (!voice) return '还没有选择声音：请先选择一个音色，再点「试听」生成驱动音频'
    return hasScript
      ? `${chosen}，驱动音频还没生成：点下方「试听」生成，或「上传驱动音频」`
      : `${chosen}，但还没有驱动音频：输入文案后点「试听」即可生成`
  }
  if (!avatar) return '还没有选择形象：请先选择一个数字人形象'
  if (!voice) return '还没有选择声音：请先选择一个音色，再点「试听」生成音频'
  if (speech) return outdatedHint(form)
  return hasScript ? `${chosen}，音频还没生成：点下方「试听」生成` : ''
}

/** What a tap on the main button asks for first. */
function fault({ avatar, voice, speech, script, tab }: TalkingForm): string | false {
  const hasScript = script.trim() !== ''
  if (isPhoto({ tab })) {
    if (!avatar) return '请先选择照片形象'
    // A finished speech is enough for a photo. It may be an uploaded sound, which has neither a
    // voice nor a script, so those are asked for only while there is none.
    if (speech) return false
    if (!voice) return '请先选择声音'
    return hasScript ? '请点「试听」生成驱动音频' : '请先输入文案，再点「试听」'
  }
  if (!avatar) return '请先选择数字人形象'
  if (!voice) return '请先选择声音'
  // Videos need the words even when the speech is there, unlike photos.
  if (!hasScript) return '请先输入口播文案内容'
  return !speech && '请先试听音频效果'
}

function requestOf(kind: TalkingKind, form: TalkingForm): PaidRequest {
  const { avatar, speech, script: text } = form
  // The job is built for unfinished forms as well, since its price and checks are read from it; so
  // the address may be undefined and the length 0. The checks stop such an order.
  const sound = { audio_url: speech?.url, audio_duration: speech?.seconds ?? 0 }
  // The kind's own fields are spread last and would replace a common field of the same name.
  const { method, body } = isPhoto(form) ? kind.photo : kind.talking
  return {
    method,
    body: {
      ...(isPhoto(form)
        ? { image_url: avatar?.image_url || avatar?.video_url, ...sound, text }
        : { video_url: avatar?.video_url, ...sound, video_extension: true, script_text: text }),
      ...body?.(form, { avatar: avatar?.id, text }),
    },
  }
}

/** The service may still have to get a platform avatar ready for this user. */
async function prepared(method: string, id: DigitalHumanAvatar['id'], request: PaidRequest) {
  // False means that the service is still at work. A refusal is thrown by prepareAvatar itself,
  // with the service's reason or this fallback.
  if (!(await prepareAvatar(method, id, '形象同步失败，请稍后重试')))
    throw new ApiError('形象正在同步中，请稍候再试')
  return request
}

/**
 * Handed over with photo jobs only. The words match without regard to case, so "Image size is
 * beyond limit" is recognised.
 */
const tooLarge = {
  words: /size.*beyond|图片.*(过大|超)|image.*size|beyond limit/i,
  title: '图片尺寸过大',
  text: '照片文件过大，请上传小于 5MB 的清晰正面人像照片。',
}

export const talkingStudio = (kind: TalkingKind) =>
  defineStudio({
    form: talkingForm,
    projects: kind.projects,
    measure: ({ speech }) => measureSpeech(speech),
    remembers: kind.hasSubtitles ? subtitleMemory : undefined,
    takes: {
      // An unknown tab leaves the form as it was.
      choice(form, { tab }) {
        if (isTab(tab)) form.tab = tab
      },
      // A video wins over a photo, and without either the tab and the avatar stay. A video is put
      // under 'public' for the time being: useAvatars looks it up in the lists and moves to 'my'
      // if it is found there.
      given(form, { prompt, face_image, clips: [clip] }) {
        const [image_url, video_url] = [asText(face_image), clip?.url]
        if (prompt) form.script = prompt
        if (video_url) Object.assign(form, { tab: 'public', avatar: avatarOfOrder({ video_url }) })
        else if (image_url) Object.assign(form, { tab: 'liveportrait', avatar: avatarOfOrder({ image_url }) })
      },
    },

    job(form, prices) {
      const { avatar, speech, script: text } = form
      // Built before the checks because its method also names the moderation of the text, and with
      // '.Audio' added that of a photo's sound. It is sent as it is unless a video avatar has to
      // be prepared first.
      const request = requestOf(kind, form)
      const { method } = request
      const { prepare } = kind.avatars
      return {
        price: priceOf(kind, form, prices)?.total,
        checks: [
          fault(form),
          hasPoints,
          passesModeration({ text }, method),
          isPhoto(form) &&
            passesModeration({ audio_url: speech?.url, _skip_media_precheck: false }, `${method}.Audio`),
        ],
        request:
          prepare && avatar?.isUnprepared && !isPhoto(form)
            ? () => prepared(prepare, avatar.id, request)
            : request,
        loading: '任务创建中…',
        explains: isPhoto(form) ? [tooLarge] : undefined,
        success: {
          text: `您的${isPhoto(form) ? kind.photoName : '口播视频'}任务已提交，预计需要几分钟完成。是否前往作品页查看进度？`,
          clears: ['script', 'speech'],
        },
        works: { nav: 'digital_human' },
        report: { ...kind.report, module_icon: '👤', task_id: isPhoto(form) ? '' : 'N/A' },
      }
    },
  })
