/*
 * Orders videos from words, from a picture or two frames, or from references. The mode and the
 * keyframes switch decide which media fields count; one function picks those media for the
 * request, and the check for missing media relies on it too. Changing the mode resets what the new
 * one can't use, while the job still refuses an unsuitable ratio that was chosen later.
 */
import { hasPoints, passesModeration } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { isVideoUrl } from '@/utils/mediaUrl'
import { asText } from '@/utils/values'
import { submitted } from './texts'
import { chooseModeFor, type Ratio } from './videoForm'
import { videoPrompts } from './videoPrompts'

/**
 * Points for a copy, used where the tenant has no price for the size.
 */
const ownPrices = { '720p': 8, '1080p': 16 }
export const maxReferences = 3

const veoForm = {
  mode: 'text' as 'text' | 'image' | 'ref',
  /** A video after a picture begins and ends with the two frames, and does without `images`. */
  keyframes: false,
  /** Pictures or a video to refer to. The first picture among them is the one to begin with. */
  images: [] as string[],
  firstFrame: [] as string[],
  lastFrame: [] as string[],
  prompt: videoPrompts[0]!.prompt,
  aspect_ratio: '16:9' as Ratio,
  duration: 8,
  size: '720p' as keyof typeof ownPrices,
  count: 1,
}
export type VeoForm = typeof veoForm

/** A tap on a mode moves what does not suit it, once: later taps are free. */
export function chooseMode(form: VeoForm, mode: VeoForm['mode']) {
  form.mode = mode
  if (mode !== 'image') form.keyframes = false
  if (mode === 'ref' && form.aspect_ratio === '9:16') form.aspect_ratio = '16:9'
}

/**
 * Videos are filtered out before the cut, so a clip at the front doesn't take the picture's place.
 */
export const startPicture = ({ images }: VeoForm) => images.filter((url) => !isVideoUrl(url)).slice(0, 1)

const generationTypes = { text: 'TEXT', image: 'FIRST&LAST', ref: 'REFERENCE' }

/**
 * The form may hold media of several modes at once; only those of the current mode are returned.
 * Frames go out first, then last, and their order is all that tells them apart in the request.
 */
function mediaOf(form: VeoForm) {
  if (form.mode === 'ref') return form.images.slice(0, maxReferences)
  if (form.mode === 'text') return []
  return form.keyframes ? [...form.firstFrame, ...form.lastFrame] : startPicture(form)
}

function missingMedia(form: VeoForm) {
  // This has to come before the general test: a last frame alone would make mediaOf non-empty and
  // hide that the first is missing. The last frame itself is optional.
  if (form.mode === 'image' && form.keyframes) return !form.firstFrame.length && '请上传首帧图片'
  if (form.mode === 'text' || mediaOf(form).length) return false
  return form.mode === 'ref' ? '请上传参考素材（图片或视频）' : '请上传参考图片'
}

export const veo = defineStudio({
  form: veoForm,
  projects: ['veo'],
  takes: {
    given(form, given) {
      const { prompt, images } = given
      const [first, last] = [given.first_frame_url, given.last_frame_url].map(asText)
      if (prompt) form.prompt = prompt
      // The mode that was given wins; otherwise frames or pictures switch to the picture mode, and
      // without them the form keeps its mode.
      chooseModeFor(form, given, Boolean(first || last || images.length))
      if (first) form.firstFrame = [first]
      if (last) form.lastFrame = [last]
      // One frame is enough to turn the frames on, and given pictures are then ignored.
      if (first || last) form.keyframes = true
      else if (images.length) form.images = images
    },
  },

  job(form, prices) {
    const { mode, prompt, aspect_ratio, duration, size, count } = form
    // Looked up by size alone: 1080p without a tenant's price costs 16, whatever the length.
    const price = prices.price(['veo', 'quality', size], ownPrices[size])
    return {
      price,
      copies: count,
      checks: [
        !prompt.trim() && '请输入提示词',
        passesModeration({ prompt }),
        hasPoints,
        missingMedia(form),
        mode === 'ref' && aspect_ratio === '9:16' && '参考生视频暂不支持 9:16，请改用 16:9',
      ],
      request: {
        method: 'Video.Create',
        body: {
          model: 'veo3.1-fast',
          prompt,
          images: JSON.stringify(mediaOf(form)),
          generation_type: generationTypes[mode],
          aspect_ratio,
          enhance_prompt: true,
          seconds: duration,
          size,
          project: 'veo',
          points_cost: price,
          is_notice: 0,
        },
        grouped: true,
      },
      success: { text: submitted, partly: '部分失败', clears: ['prompt', 'images'] },
      works: { nav: 'works' },
      report: { module_code: 'video_veo', module_title: '瞬影成片', module_icon: '🎞️', cost: price },
    }
  },
})
