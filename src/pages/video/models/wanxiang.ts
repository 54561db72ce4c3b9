/*
 * Orders videos and pictures in five modes, each with its own model. Two of the modes follow a
 * reference clip: they need a person's consent, and their seconds come from the clip instead of
 * the form. The mode thus decides which fields count, how the price is put together and what the
 * request carries. The same count of seconds feeds the price and the request, so a clip should be
 * measured before its job is priced.
 */
import { hasPersonConsent } from '@/media/pick/personConsent'
import { megabyte } from '@/media/upload'
import { type Clip, measureClips } from '@/media/upload/clips'
import type { PriceList } from '@/points/points'
import { askUncovered } from '@/shell/dialogs/loading'
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText } from '@/utils/values'
import { submitted } from './texts'

const models = {
  faceswap: 'wan2.2-animate-mix',
  img2motion: 'wan2.2-animate-move',
  img2video: 'wan2.7-i2v',
  text2video: 'wan2.7-t2v',
  text2image: 'wan2.7-image-pro',
}
export type Mode = keyof typeof models
/**
 * Tests own keys only, since the text may come from a link and "constructor" would otherwise pass
 * as a mode.
 */
const isMode = (mode = ''): mode is Mode => Object.hasOwn(models, mode)

/** These put a person into another video, or move them like it, and need that person's consent. */
const consents = {
  faceswap: {
    type: 'face',
    purpose: '视频换人（AI 换脸）',
    refusal: '需同意人脸信息使用授权后才能使用视频换人',
  },
  img2motion: {
    type: 'face',
    purpose: '图生动作（人物动作驱动）',
    refusal: '需同意人脸信息使用授权后才能上传参考视频',
  },
} as const
/**
 * Listing a mode in the consents is also what makes it need a clip, be paid by the clip's seconds
 * and send the clip's address.
 */
export const isAfterClip = (mode: Mode): mode is keyof typeof consents => mode in consents
export const consentOf = (mode: Mode) => (isAfterClip(mode) ? consents[mode] : undefined)
export const isFromText = (mode: Mode) => mode === 'text2video' || mode === 'text2image'

const videoSizes = { '16:9': '1280*720', '9:16': '720*1280', '1:1': '960*960' }
const imageSizes = {
  '9:16': '768*1360',
  '3:4': '960*1280',
  '1:1': '1024*1024',
  '4:3': '1280*960',
  '16:9': '1360*768',
}

const wanxiangForm = {
  mode: 'faceswap' as Mode,
  images: [] as string[],
  video: [] as Clip[],
  prompt: '',
  quality: '720p',
  ratio: '16:9' as keyof typeof videoSizes,
  imageRatio: '9:16' as keyof typeof imageSizes,
  /** Of a video that is not made after another one. */
  seconds: 5,
}
export type WanxiangForm = typeof wanxiangForm

/** A tap on a mode without a reference video lets that one go, and begins with the short length again. */
export function chooseMode(form: WanxiangForm, mode: Mode) {
  form.mode = mode
  // The length is reset on a change between two modes without a clip as well.
  if (!isAfterClip(mode)) Object.assign(form, { video: [], seconds: 5 })
}

/** Each second begun is paid. A clip whose length nobody can read is judged by its size. */
export function secondsOf({ mode, video: [clip], seconds }: WanxiangForm): number {
  if (!isAfterClip(mode)) return seconds
  // 8.2 seconds become 9. A length of 0 or none at all falls through to the size.
  if (clip?.seconds) return Math.ceil(clip.seconds)
  // Counts two megabytes as a second, rounded up, so 10 megabytes make 5 and a tiny file still
  // makes 1. With neither length nor size, or with no clip yet, 5 are assumed.
  return clip?.size ? Math.ceil(clip.size / megabyte / 2) : 5
}

/**
 * Points for each part of a price, used wherever the tenant has none that can be read. The
 * durations apply to videos without a clip.
 */
const ownPrices: Record<string, Record<string, number>> = {
  mode: { faceswap: 35, img2motion: 35, img2video: 2, text2video: 2, text2image: 1 },
  quality: { '720p': 0, '1080p': 1 },
  duration: { 5: 10, 10: 20, 15: 30 },
}

function priceOf(form: WanxiangForm, prices: PriceList) {
  // A name that is missing from the table above adds nothing by default, such as a length other
  // than 5, 10 or 15.
  const points = (table: string, name: string | number) =>
    prices.price(['wanxiang', table, `${name}`], ownPrices[table]![name] ?? 0, true)
  const seconds = secondsOf(form)
  const base = points('mode', form.mode)
  const quality = points('quality', form.quality)
  // A picture has a flat price; quality and seconds don't change it.
  if (form.mode === 'text2image') return base
  // Here the mode's points are a rate for each second: faceswap in 1080p with a clip of 9 seconds
  // costs (35 + 1) * 9 = 324.
  if (isAfterClip(form.mode)) return (base + quality) * seconds
  // Here the mode is paid once and only the quality by the second: img2video in 1080p for 10
  // seconds costs 2 + 1 * 10 + 20 = 32.
  return base + quality * seconds + points('duration', seconds)
}

/** The service wants some words, also where the user has none. */
const noWords = '视频生成'

export const wanxiang = defineStudio({
  form: wanxiangForm,
  projects: ['wanxiang'],
  measure: ({ video }) => measureClips(video),
  takes: {
    choice(form, { mode }) {
      // An unknown mode leaves the form as it was.
      if (isMode(mode)) form.mode = mode
    },
    given(form, { prompt, images, face_image, clips }) {
      if (prompt && prompt !== noWords) form.prompt = prompt
      // People in another video, or who move like one, are the user's own.
      if (!isAfterClip(form.mode)) form.images = images
      else Object.assign(form, { images: [asText(face_image)].filter(Boolean), video: clips })
    },
  },

  job(form, prices) {
    const { mode, images, video, prompt, quality, ratio, imageRatio } = form
    const price = priceOf(form, prices)
    // The consent check stands first in the list and is a function, so building the job asks
    // nobody anything; the question comes when the check is run.
    const consent = consentOf(mode)
    const isPicture = mode === 'text2image'
    return {
      price,
      checks: [
        consent && (() => askUncovered(() => hasPersonConsent(consent))),
        !isFromText(mode) && !images[0] && '请上传图片',
        isAfterClip(mode) && !video[0] && '请上传参考视频',
        isFromText(mode) && !prompt.trim() && '请输入描述',
        hasPoints,
        passesModeration({ prompt }),
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: models[mode],
          prompt: prompt || noWords,
          seconds: secondsOf(form),
          size: isPicture ? imageSizes[imageRatio] : videoSizes[ratio],
          type: 'video',
          wanxiang_mode: mode,
          quality,
          points_cost: price,
          is_notice: 0,
          images: isFromText(mode) ? undefined : JSON.stringify(images.slice(0, 1)),
          video_url: isAfterClip(mode) ? video[0]?.url : undefined,
        },
      },
      success: {
        text: isPicture ? '您的图片生成任务已提交，预计需要几秒完成。是否前往作品页查看进度？' : submitted,
      },
      works: isPicture ? { nav: 'image', tab: 'wanxiang_image' } : { nav: 'works' },
      report: {
        module_code: 'video_wanxiang',
        module_title: isPicture ? '万象图片' : '万象视频',
        module_icon: '🌀',
        cost: price,
      },
    }
  },
})
