import type { Clip } from '@/media/upload/clips'
import type { Polish } from '@/studio/cards/polish'
import type { Given } from '@/studio/studio'
import { choices } from '@/ui/form/choices'
import { asText } from '@/utils/values'
import { polish } from './texts'

/** What the studios have in common that remember their options together. */
export const optionsKey = 'jimeng_user_prefs'

const ratioNames = { '16:9': '横屏', '9:16': '竖屏', '1:1': '方形' }
export type Ratio = keyof typeof ratioNames
export const ratioValues = Object.keys(ratioNames) as Ratio[]
export const nameOfRatio = (ratio: Ratio) => ratioNames[ratio]
export const ratios = choices(ratioValues, nameOfRatio)
export const inSeconds = (seconds: number) => `${seconds}秒`

export const videoExample = '输入画面描述，例如：海底世界，阳光透过水面洒落，鱼群在珊瑚间穿梭...'

export const videoPolish: Polish = { ...polish, label: '提示词智能优化' }

export const videoReport = { module_code: 'video_jimeng', module_title: '即梦视频', module_icon: '💭' }

export const videoForm = {
  prompt: '',
  mode: 'text',
  images: [] as string[],
  /** The video begins and ends with the two frames, and does without `images`. */
  keyframes: false,
  firstFrame: [] as string[],
  lastFrame: [] as string[],
  referenceVideo: [] as Clip[],
}
export type VideoForm = typeof videoForm
/** Of studios that take pictures, but no clip. */
export type PictureForm = Omit<VideoForm, 'referenceVideo'>

/** What some of them ask for besides. */
interface MoreFields {
  negativePrompt?: string
  referenceVideo?: Clip[]
}

/** Only a video after pictures has frames. */
export function settleFrames(form: PictureForm) {
  if (form.mode !== 'image') form.keyframes = false
}

/** What a video after pictures still lacks. */
export const missingPicture = ({ mode, keyframes, images, firstFrame }: PictureForm) =>
  mode === 'image' &&
  (keyframes ? !firstFrame.length && '请上传首帧图片' : !images.length && '请上传参考图片')

/** "继续生成" leaves what the other modes hold. */
export const clearedPictures = ({ mode }: PictureForm): (keyof PictureForm)[] =>
  mode === 'image' ? ['images', 'firstFrame', 'lastFrame'] : []

/** Works bring the mode that made them; the pictures of templates need one that shows them. */
export function chooseModeFor(form: { mode: string }, { mode }: Given, hasPictures: boolean) {
  form.mode = asText(mode) || (hasPictures ? 'image' : form.mode)
}

/** For pages on which the picture of a template only shows what can be made of its words. */
export function takeWork(form: { mode: string; images: string[]; prompt: string }, given: Given) {
  const { prompt, images } = given
  if (prompt) form.prompt = prompt
  if (images.length) form.images = images
  chooseModeFor(form, given, false)
}

/** A template may bring its frames, another one or a work its picture. */
export function takeGiven(form: PictureForm & MoreFields, given: Given) {
  const { prompt, images, clips } = given
  const [first, last, input] = [given.first_frame_url, given.last_frame_url, given.input_image_url].map(
    asText,
  )
  const pictures = images.length || !input ? images : [input]
  if (prompt) form.prompt = prompt
  if ('negativePrompt' in form) form.negativePrompt = asText(given.negative_prompt)
  if ('referenceVideo' in form) form.referenceVideo = clips
  chooseModeFor(form, given, Boolean(first || last || pictures.length))
  if (first) form.firstFrame = [first]
  if (last) form.lastFrame = [last]
  if (first || last) form.keyframes = true
  else if (pictures.length) Object.assign(form, { keyframes: false, images: pictures })
}
