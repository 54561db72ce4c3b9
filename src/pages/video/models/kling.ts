/*
 * Sets up the studio page for Kling, whose models make videos or, some of them, pictures. All
 * steps share one form object: remembered choices and given values fill it, the price list ties
 * the model to the tenant's channel, and settling removes combinations that do not go together.
 * The job then turns the form into a price, a row of checks and a request body. Model, price and
 * body all hang on the model's code, so a change of model has to go through chooseModel, which
 * also corrects mode, size and length.
 */
import { dialogs } from '@/shell/dialogs'
import { type Check, hasPoints } from '@/studio/checks'
import { defineStudio } from '@/studio/studio'
import { asText, type Fields, isYes } from '@/utils/values'
import { chooseModel, copyPrice, enterChannel, isModel, makesPictures, modelOf } from './klingModels'
import { submitted } from './texts'
import { clearedPictures, missingPicture, ratioValues, settleFrames, takeGiven } from './videoForm'

const klingForm = {
  klingModel: 'kling-v2-6',
  mode: 'text',
  images: [] as string[],
  keyframes: false,
  firstFrame: [] as string[],
  lastFrame: [] as string[],
  prompt: '',
  negativePrompt: '',
  aspect_ratio: '9:16' as (typeof ratioValues)[number],
  size: '720p',
  seconds: 5,
  klingMode: 'std',
  audio: false,
  multiShot: false,
}
type KlingForm = typeof klingForm

/** Official videos take the frames in every mode, also when the page has hidden their fields. */
export const sendsFrames = ({ klingModel, firstFrame, lastFrame }: KlingForm) =>
  modelOf(klingModel).project === 'kling_official' && firstFrame.length + lastFrame.length > 0

const agreesToPicture: Check = async () => {
  const { confirm } = await dialogs.modal({
    title: '当前模型生成图片',
    content: '当前模型只能生成图片，不能生成视频。要生成视频，请先更换模型。',
    confirmText: '生成图片',
    cancelText: '更换模型',
  })
  return confirm
}

function picturesOf({ mode, keyframes, images, firstFrame, lastFrame }: KlingForm) {
  // Pictures held in the form while another mode is chosen stay out of the request.
  if (mode !== 'image') return []
  return keyframes ? [...firstFrame, ...lastFrame] : images.slice(0, 1)
}

/** Each maker wants fields of its own. */
function bodyOf(form: KlingForm, price = 0): Fields {
  // An undefined price, where the tenant's list names none, goes out as 0 points.
  const { klingModel, size, seconds, mode } = form
  const { project } = modelOf(klingModel)
  const common = {
    model: klingModel,
    model_code: `${klingModel}_${size}`,
    prompt: form.prompt,
    negative_prompt: form.negativePrompt,
    images: JSON.stringify(picturesOf(form)),
    aspect_ratio: form.keyframes ? 'adaptive' : form.aspect_ratio,
    size,
    seconds,
    kling_mode: form.klingMode,
    points_cost: price,
    project,
  }
  // Sound, shots and separate frames are fields for the official videos alone, so the other two
  // projects return before these are added.
  if (project === 'kling') return common
  if (project === 'kling_official_image') return { ...common, mode: 'text2image', seconds: 0, kling_mode: '' }

  const [first_frame = ''] = form.firstFrame
  const [last_frame = ''] = form.lastFrame
  return {
    ...common,
    mode: mode === 'image' ? 'image' : 'text',
    // The video takes its shape from the first frame.
    aspect_ratio: mode === 'image' && first_frame ? '' : common.aspect_ratio,
    audio: form.audio,
    multi_shot: form.multiShot,
    first_frame,
    last_frame,
  }
}

export const kling = defineStudio({
  form: klingForm,
  projects: 'all',
  takes: {
    given(form, given) {
      // This goes first, because chooseModel then fits size and length to the model: from
      // kling-image-2.1 at 1k back to kling-v2-6, the size becomes 720p.
      takeGiven(form, given)
      // The remembered model may make pictures alone, which nobody has asked for here.
      if (makesPictures(form.klingModel)) chooseModel(form, klingForm.klingModel)
      // An unknown code ends the method here, before the given sound and shots are applied.
      const model = asText(given.model || given.made_by)
      if (!isModel(model)) return
      chooseModel(form, model)
      Object.assign(form, { audio: isYes(given.audio), multiShot: isYes(given.multi_shot) })
    },
  },
  remembers: {
    key: 'kling_user_prefs',
    // As they were: the tenant's channel, which decides about them, is not known yet.
    fields: {
      klingModel: true,
      mode: true,
      size: true,
      seconds: true,
      aspect_ratio: ratioValues,
      prompt: true,
      klingMode: true,
      audio: true,
      multiShot: true,
    },
  },
  adapt: enterChannel,
  // copyPrice leaves out the surcharge for sound at 720p, so an order still asking for sound there
  // would not match its price.
  settle(form) {
    settleFrames(form)
    // Sound begins at 1080P.
    if (form.size === '720p' && form.audio) form.audio = false
  },

  job(form, prices) {
    // For a video priced at 2 points a second, 5 seconds give 10.
    const price = copyPrice(form, prices)
    const isPicture = makesPictures(form.klingModel)
    return {
      price,
      checks: [
        !form.prompt.trim() && '请输入提示词',
        missingPicture(form),
        form.mode === 'text2image' && !isPicture && '当前模型不支持文生图片，请更换模型',
        isPicture && form.mode !== 'text2image' && agreesToPicture,
        hasPoints,
      ],
      request: { method: 'Video.Create', body: bodyOf(form, price), grouped: true },
      loading: '任务创建中...',
      success: {
        text: isPicture ? submitted.replace('视频', '图片') : submitted,
        clears: ['prompt', 'negativePrompt', ...clearedPictures(form)],
      },
      works: { nav: isPicture ? 'image' : 'works' },
      report: { module_code: 'video_kling', module_title: '可灵视频', module_icon: '💭' },
    }
  },
})
