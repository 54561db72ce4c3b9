import { firstPrice, type PriceList, type PriceTable } from '@/points/points'
import { localStore } from '@/utils/localStore'

/** What one model makes, and what it offers. */
interface KlingModel {
  project: 'kling' | 'kling_official' | 'kling_official_image'
  lengths: number[]
  sizes: string[]
  /** 音画同出 */
  hasSound?: boolean
  /** 多镜头 */
  hasShots?: boolean
}
interface OfferedModel extends KlingModel {
  label: string
  note: string
  badge?: string
}

/** Every whole length from 3 seconds on. */
const upTo = (seconds: number) => Array.from({ length: seconds - 2 }, (_, index) => index + 3)

const plain: KlingModel = { project: 'kling', lengths: [5, 10], sizes: ['720p', '1080p'] }
const official = { ...plain, project: 'kling_official' as const, lengths: upTo(15) }
const best = { ...official, badge: '4K', sizes: ['720p', '1080p', '4k'], hasSound: true, hasShots: true }
const picture = { ...plain, project: 'kling_official_image' as const, sizes: ['1k', '2k'], note: '文生图' }

/** The models of each of the tenant's channels. */
const channels: Record<'duomi' | 'official', Record<string, OfferedModel>> = {
  duomi: {
    'kling-v2-6': { ...plain, label: '2.6', note: '画质均衡' },
    'kling-v2-5-turbo': { ...plain, label: '2.5 Turbo', note: '经济高效' },
    'kling-v2-1-master': { ...plain, label: '2.1 Master', note: '经典质感' },
    'kling-v3': { ...plain, label: 'V3', note: '最新旗舰' },
  },
  official: {
    'kling-3.0-turbo': { ...official, label: '3.0 Turbo', note: '快速出片' },
    'kling-3.0': { ...best, label: '3.0', note: '旗舰画质' },
    'kling-3.0-omni': { ...best, label: '3.0 Omni', note: '多镜头' },
    'kling-2.6': { ...official, label: '2.6', note: '音画同出', lengths: upTo(10), hasSound: true },
    'kling-2.5-turbo': { ...official, label: '2.5 Turbo', note: '经济高效', lengths: [5, 10] },
    'kling-image-2.1': { ...picture, label: '图像 2.1' },
    'kling-image-3.0': { ...picture, label: '图像 3.0' },
  },
}

const models: Record<string, OfferedModel | undefined> = { ...channels.duomi, ...channels.official }
export const isModel = (code: string) => Object.hasOwn(models, code)
/** What the page knows of a model, on whatever channel. */
export const modelOf = (code: string): KlingModel => models[code] ?? plain
export const makesPictures = (code: string) => modelOf(code).project === 'kling_official_image'

const modelsOf = (channel: string) => channels[channel === 'official' ? 'official' : 'duomi']
const channelIn = (prices: PriceList) => prices.text(['kling_channel'])

/** The models on offer. Until the service has named the channel, those among which the remembered one is. */
export const modelsOn = (prices: PriceList, remembered = '') =>
  modelsOf(prices.isKnown ? channelIn(prices) : remembered in channels.official ? 'official' : '')

/** Hold the place of the models until then: the channel is seldom another one than last time. */
export const expectedModels = () => modelsOf(localStore.get<string>('KLING_CHANNEL') ?? 'official')

/** The part of the form that the model decides about. */
interface Chosen {
  klingModel: string
  mode: string
  keyframes: boolean
  size: string
  seconds: number
  audio: boolean
  multiShot: boolean
}

/** What a tap on a model changes. The user may choose another mode afterwards. */
export function chooseModel(form: Chosen, code: string) {
  const { sizes, lengths, hasSound, hasShots } = modelOf(code)
  form.klingModel = code
  if (makesPictures(code)) Object.assign(form, { mode: 'text2image', keyframes: false })
  else if (form.mode === 'text2image') form.mode = 'text'
  if (!sizes.includes(form.size)) form.size = sizes[0]!
  if (!makesPictures(code) && !lengths.includes(form.seconds)) form.seconds = lengths.at(-1)!
  if (!hasSound) form.audio = false
  if (!hasShots) form.multiShot = false
}

/** The tenant may have changed the channel since the last visit. */
export function enterChannel(form: Chosen, prices: PriceList) {
  if (!channelIn(prices)) return
  localStore.set('KLING_CHANNEL', channelIn(prices))
  const models = modelsOn(prices)
  chooseModel(form, form.klingModel in models ? form.klingModel : Object.keys(models)[0]!)
}

/** The tenant's points by size or model, and for whole clips. The official prices win. */
function tablesIn(prices: PriceList) {
  const quality: PriceTable = {}
  const clips: PriceTable = {}
  for (const project of ['kling', 'kling_official', 'kling_official_image']) {
    Object.assign(quality, prices.table([project, 'quality'], {}))
    const tables = ['duration', 'combo'].map((name) => prices.table([project, name], {}))
    for (const [name, points] of tables.flatMap(Object.entries)) {
      // Such as "5", "5s" or "kling-v3_5s".
      const [clip, seconds] = /^.*?(\d+)(?=s?$)/i.exec(name) ?? []
      if (clip && seconds) clips[clip] = clips[seconds] = points
    }
  }
  return { quality, clips }
}

/** Points for a second, or for a picture, of this size. */
export const sizePrice = (code: string, size: string, prices: PriceList) =>
  tablesIn(prices).quality[`${code}_${size}`] ?? 0

/** Points for one copy; undefined where the tenant's list names none. */
export function copyPrice(
  { klingModel, size, seconds, audio }: Pick<Chosen, 'klingModel' | 'size' | 'seconds' | 'audio'>,
  prices: PriceList,
): number | undefined {
  const { quality, clips } = tablesIn(prices)
  const sized = `${klingModel}_${size}`
  const hasSound = modelOf(klingModel).hasSound && audio && size !== '720p'
  const unit = firstPrice(
    hasSound ? quality[`${sized}_audio`] : undefined,
    quality[sized],
    quality[klingModel],
  )
  if (makesPictures(klingModel)) return unit
  return unit ? unit * seconds : firstPrice(clips[`${klingModel}_${seconds}`], clips[seconds], unit)
}
