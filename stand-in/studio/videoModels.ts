import { priceOf, prices } from '../points/prices'
import { asNumber, asText } from '../service'

type Fields = Record<string, unknown>

interface VideoModel {
  /** The codes of its versions. The first model that fits counts. */
  codes: RegExp
  /** Under which the works list its jobs. */
  project: string
  makesPictures?: true
  /** The sample that its videos show, whatever their words. */
  clip?: string
  /** Points for one copy, where its project's tables don't simply name them. */
  price?: (job: Fields) => number | undefined
}

const tableOf = (project: string, table: string) => prices[project]?.[table] ?? {}

/** By the clip's length when a person in it is replaced, else by the mode and the length. */
function wanxiangPrice({ wanxiang_mode, quality, seconds }: Fields) {
  const mode = asText(wanxiang_mode)
  const base = tableOf('wanxiang', 'mode')[mode] ?? 0
  const extra = tableOf('wanxiang', 'quality')[asText(quality)] ?? 0
  const length = asNumber(seconds)
  if (mode === 'faceswap' || mode === 'img2motion') return (base + extra) * length
  return base + extra * length + (tableOf('wanxiang', 'duration')[length] ?? 0)
}

/** By the second, which sound makes dearer, or by the clip. */
function klingPrice({ project, model, size, audio, seconds }: Fields) {
  const [code, length] = [asText(model), asNumber(seconds)]
  const points = tableOf(asText(project), 'quality')
  const sized = `${code}_${asText(size)}`
  const price = (audio ? points[`${sized}_audio`] : 0) || points[sized] || points[code]
  return price ? price * length : tableOf('kling', 'combo')[`${code}_${length}s`]
}

function jimengPrice({ model_code, size, seconds }: Fields) {
  const points = tableOf('jimeng', 'quality')[`${asText(model_code)}_${asText(size)}`]
  return points && points * asNumber(seconds)
}

function happyhorsePrice({ size, seconds }: Fields) {
  const points = tableOf('happyhorse', 'duration')[asText(seconds)]
  return points && size === '1080p' ? points * 1.5 : points
}

/** By the length of the sound, which is only told for recordings. */
const talkingPhotoPrice = ({ model, audio_duration }: Fields) =>
  (asNumber(audio_duration) || 5) * (model === 'kling-avatar-high' ? 2 : 1)

const models: VideoModel[] = [
  { codes: /^banana/, project: 'banana' },
  { codes: /^grok-video/, project: 'grok' },
  { codes: /^veo/, project: 'aivideo' },
  {
    codes: /^sora-2-\w+-\d+s$/,
    project: 'sora2',
    price: ({ model }) => tableOf('sora2', 'combo')[`sora-2_${/\d+(?=s$)/.exec(asText(model))}`],
  },
  {
    codes: /^wan2\.7-image/,
    project: 'wanxiang_image',
    makesPictures: true,
    price: () => tableOf('wanxiang', 'mode').text2image,
  },
  { codes: /^wan2/, project: 'wanxiang', price: wanxiangPrice },
  {
    codes: /^kling-image/,
    project: 'kling_official_image',
    makesPictures: true,
    price: (job) => klingPrice({ ...job, seconds: 1 }),
  },
  {
    codes: /^kling-avatar/,
    project: 'avatar_digital_human',
    clip: 'presenter-daily',
    price: talkingPhotoPrice,
  },
  { codes: /^kling-v?\d/, project: 'kling', price: klingPrice },
  { codes: /^jimeng/, project: 'jimeng', price: jimengPrice },
  { codes: /^happyhorse/, project: 'happyhorse', price: happyhorsePrice },
]

export const videoModelOf = ({ model }: Fields) => models.find(({ codes }) => codes.test(asText(model)))

/** What one copy costs by the tenant's prices. */
export function copyPrice(job: Fields): number {
  const model = videoModelOf(job)
  return model?.price?.(job) ?? priceOf({ project: model?.project, ...job })
}
