/*
 * Builds a studio page for videos made from words, pictures, frames or reference clips, for
 * whichever kind it is handed. The form is first reduced to a scene, which holds just what the
 * chosen mode uses. Both the price question and the order start from that scene, and the kind
 * words each of them for its own service. The job works with the unit price of the quote once
 * there is one.
 */
import { type Clip, measureClips } from '@/media/upload/clips'
import { roundPoints } from '@/points/points'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asNumber, isYes } from '@/utils/values'
import { submitted } from '../texts'
import {
  clearedPictures,
  missingPicture,
  optionsKey,
  type Ratio,
  ratioValues,
  settleFrames,
  takeGiven,
  videoForm,
  videoReport,
} from '../videoForm'
import type { Kind, Scene } from './kinds'

export const maxImages = 9

/** Points for one second, as long as the service has told no other price. */
const usualPrice = 5

/**
 * The empty resolution is a placeholder that referenceStudio replaces with the kind's usual one.
 */
const usualForm = {
  ...videoForm,
  aspect_ratio: '16:9' as Ratio,
  resolution: '',
  hasSound: false,
  seconds: 5,
}

/** Clips of the asset library, which carry no file name, cost nothing. */
const paidClips = ({ mode, referenceVideo }: typeof usualForm) =>
  mode === 'ref' ? referenceVideo.filter(({ name }) => name) : []
/**
 * Each clip is rounded by itself, so two of 2.4 seconds count as 4, not 5. A clip without a length
 * counts as 0.
 */
const wholeSeconds = (total: number, { seconds = 0 }: Clip) => total + Math.round(seconds)

function sceneOf(form: typeof usualForm): Scene {
  const { resolution, hasSound, seconds, aspect_ratio: ratio } = form
  const common = { resolution, hasSound, seconds, clipSeconds: paidClips(form).reduce(wholeSeconds, 0) }
  if (form.mode === 'text') return { ...common, scene: 't2v', ratio }
  if (form.mode === 'ref') {
    // Library clips are sent along as well, though they add nothing to clipSeconds.
    const clips = form.referenceVideo.map(({ url }) => url)
    return { ...common, scene: 'r2v', ratio, images: form.images, clips }
  }
  if (!form.keyframes) return { ...common, scene: 'i2v', start: form.images[0] }
  return { ...common, scene: 'kf2v', start: form.firstFrame[0], end: form.lastFrame[0] }
}

/** A first frame alone is priced like a pair, but made like any picture. */
const toSend = (scene: Scene): Scene =>
  scene.scene === 'kf2v' && !scene.end ? { ...scene, scene: 'i2v' } : scene

/** Videos after the user's own pictures and clips, whose seconds are paid for, too. */
export const referenceStudio = (kind: Kind) =>
  defineStudio({
    form: { ...usualForm, resolution: kind.usualResolution },
    takes: {
      given(form, given) {
        takeGiven(form, given)
        form.hasSound = isYes(given.audio)
      },
    },
    remembers: {
      key: optionsKey,
      fields: {
        mode: ['text', 'image', 'ref'],
        seconds: kind.lengths,
        aspect_ratio: ratioValues,
        prompt: true,
      },
    },
    settle: settleFrames,
    // Lengths matter for the price alone, so clips that cost nothing are not measured.
    measure: (form) => measureClips(paidClips(form)),
    quote: (form) => ({ method: kind.priceMethod, body: kind.priceQuestion(sceneOf(form)) }),

    job(form, _prices, quote) {
      const scene = sceneOf(form)
      // A picture may speak for itself, so image mode goes without a prompt.
      const needsPrompt = form.mode !== 'image'
      const hasReference = form.images.length + form.referenceVideo.length > 0
      const prompt = form.prompt.trim()
      // The fallback must be || and not ??, since a price of 0, a negative one or an unreadable
      // one also has to end at the usual 5.
      const secondPrice = Math.max(0, asNumber(quote?.unit_points)) || usualPrice
      // At 1.115 points, 5 seconds of video and 7 of clips cost 13.38.
      const price = roundPoints(secondPrice * (scene.seconds + scene.clipSeconds))
      return {
        price,
        checks: [
          needsPrompt && !prompt && '请输入提示词',
          missingPicture(form),
          form.mode === 'ref' && !hasReference && '请至少上传一张参考图或一段参考视频',
          hasPoints,
        ],
        request: { method: kind.method, body: kind.request(prompt, toSend(scene)) },
        loading: '任务创建中...',
        success: { text: submitted, clears: ['prompt', ...clearedPictures(form)] },
        works: { nav: 'works' },
        report: videoReport,
      }
    },
  })
