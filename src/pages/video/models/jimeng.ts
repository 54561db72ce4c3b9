/*
 * Describes the form of a `jimeng` video and turns it into an order. The chosen version is the key
 * to most of the rest: it gives the model that is sent, the lengths on offer, the names under
 * which prices are found, and whether several pictures may go along. `settle` brings the form back
 * in line with the version, and `job` then builds the price, checks and request from it.
 */
import type { Clip } from '@/media/upload/clips'
import { firstPrice, type PriceList } from '@/points/points'
import { hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { submitted } from './texts'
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
} from './videoForm'

/**
 * Ascending, also where 2.5 adds its own: `settle` takes the last entry for the longest.
 */
const lengths = [4, 8, 12, 15]
export const versions = {
  'seedance-2.0': { label: '即梦 2.0', note: '日常商用', model: 'jimeng-2.0', lengths },
  'seedance-2.0-fast': { label: '即梦 2.0 极速', note: '低价快出片', model: 'jimeng-2.0-fast', lengths },
  'seedance-2.5': {
    label: '即梦 2.5',
    note: '超清顶配',
    model: 'jimeng-2.5',
    lengths: [...lengths, 20, 25, 30],
  },
}
export type Version = keyof typeof versions
/** Only this version takes several pictures, a clip and a sound. */
export const multimodal: Version = 'seedance-2.5'

/** The tenant's points for one second. */
export const secondPrice = (version: Version, size: string, prices: PriceList) =>
  prices.price(['jimeng', 'quality', `${version}_${size}`], undefined, true)

/** Where seconds have no price, a whole clip may have one. */
function clipPrice(version: Version, seconds: number, prices: PriceList) {
  // Reads the number at the end of a name, with or without an "s": "a_15s" and "c_15" both match
  // 15, while "a_24s" does not match 4. A name without a number gives NaN and never matches.
  const combos = Object.entries(prices.table(['jimeng', 'combo'], {})).filter(
    ([name]) => Number(/(\d+)s?$/i.exec(name)?.[1]) === seconds,
  )
  // The underscore keeps the clips of `seedance-2.0-fast` from passing for those of
  // `seedance-2.0`. Own clips stand before the others, whose price serves only when these give
  // none.
  const own = combos.filter(([name]) => name.startsWith(`${version}_`))
  return firstPrice(...[...own, ...combos].map(([, points]) => points))
}

function priceOf({ seedanceModel, size, seconds }: typeof jimengForm, prices: PriceList) {
  // The version's own price comes first, then that of 2.0 for the same size. For 2.0 itself both
  // are the same.
  const offers = [seedanceModel, 'seedance-2.0' as const].map((version) => secondPrice(version, size, prices))
  const second = firstPrice(...offers)
  // At 2 points a second, 30 seconds cost 60. A second price of 0 first lets a clip price speak
  // and makes the copy free only if there is none; with neither, the price stays undefined.
  return second ? second * seconds : firstPrice(clipPrice(seedanceModel, seconds, prices), second)
}

const jimengForm = {
  ...videoForm,
  seedanceModel: 'seedance-2.0' as Version,
  negativePrompt: '',
  referenceAudio: [] as Clip[],
  aspect_ratio: '9:16' as Ratio,
  size: '720p',
  seconds: 8,
  /** Only shown. */
  fps: 30,
}

export const jimeng = defineStudio({
  form: jimengForm,
  projects: ['jimeng'],
  takes: {
    given(form, given) {
      takeGiven(form, given)
      // Set here because this field belongs to this form and is not part of `videoForm`.
      form.referenceAudio = given.sounds
      // Others take less than what this one was made of.
      const version = (Object.keys(versions) as Version[]).find((key) => versions[key].model === given.model)
      // A model that is not listed leaves the version as it was.
      if (version) form.seedanceModel = version
    },
  },
  remembers: {
    key: optionsKey,
    fields: {
      seedanceModel: Object.keys(versions) as Version[],
      mode: ['text', 'image'],
      // An older record may hold the largest size, which the page no longer offers.
      size: ['480p', '720p', '1080p'],
      // A function, because the permitted lengths depend on the version: 20 seconds hold for 2.5
      // but not for 2.0.
      seconds: ({ seedanceModel }) => versions[seedanceModel].lengths,
      aspect_ratio: ratioValues,
      prompt: true,
    },
  },
  settle(form) {
    settleFrames(form)
    const offered = versions[form.seedanceModel].lengths
    // Falls to the longest, so 20 seconds become 15 on a change to 2.0.
    if (!offered.includes(form.seconds)) form.seconds = offered.at(-1)!
  },

  job(form, prices) {
    const { seedanceModel, mode, keyframes, images, firstFrame, lastFrame } = form
    const [video] = form.referenceVideo
    const [sound] = form.referenceAudio
    const price = priceOf(form, prices)
    // Frames are also pictures, but they are sent by a way of their own.
    const isAfterImages = mode === 'image' && !keyframes
    const takesAll = isAfterImages && seedanceModel === multimodal
    // First before last, as their place in the list is all that tells them apart. Without
    // `keyframes` this is empty, which also serves as the empty `images` of the other modes.
    const frames = keyframes ? [...firstFrame, ...lastFrame] : []
    return {
      price,
      checks: [
        !form.prompt.trim() && '请输入提示词',
        missingPicture(form),
        keyframes && video && '首尾帧模式与参考视频不能同时使用，请去掉其中一个',
        hasPoints,
        sound && !/^https?:/i.test(sound.url) && '参考音频尚未上传完成，请重新选择',
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: versions[seedanceModel].model,
          model_code: seedanceModel,
          prompt: form.prompt,
          negative_prompt: form.negativePrompt,
          aspect_ratio: keyframes ? 'adaptive' : form.aspect_ratio,
          size: form.size,
          seconds: form.seconds,
          enhance_prompt: true,
          points_cost: price ?? 0,
          project: 'jimeng',
          images: JSON.stringify(isAfterImages && !takesAll ? images.slice(0, 1) : frames),
          reference_images: takesAll ? images : undefined,
          // These two go along in every mode and version: the page shows them for as long as they do.
          video_url: video?.url,
          audio_url: sound?.url,
        },
        grouped: true,
      },
      loading: '任务创建中...',
      success: { text: submitted, clears: ['prompt', 'negativePrompt', ...clearedPictures(form)] },
      works: { nav: 'works' },
      report: videoReport,
      offersRetry: true,
    }
  },
})
