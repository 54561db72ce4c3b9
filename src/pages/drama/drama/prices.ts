import { type PriceList, priceList, roundPoints } from '@/points/points'
import { priceAhead } from '@/points/priceAhead'
import { type Drama, shotsInScope } from './drama'
import {
  drawingsOf,
  hasFailed,
  isDrawn,
  isUnstored,
  type Person,
  pictureOf,
  type Place,
  type Shot,
} from './parts'
import { hasAllPictures } from './steps'

/** In force until the tenant's own are there. */
export const builtInPrices = priceList({
  ai_drama: {
    video: {
      vidu_q3_pro_540p: 3,
      vidu_q3_pro_720p: 6,
      vidu_q3_pro_1080p: 8,
      vidu_q3_turbo_540p: 2,
      vidu_q3_turbo_720p: 3,
      vidu_q3_turbo_1080p: 4,
    },
    photo: { per_photo: 10 },
  },
})

export const photoPrice = (prices: PriceList) => prices.price(['ai_drama', 'photo', 'per_photo'], 10)

/** Points for a second. */
export function clipRate(prices: PriceList, model: string, resolution: string): number {
  const rateOf = (key: string, otherwise: number) => prices.price(['ai_drama', 'video', key], otherwise)
  const key = `${model}_${resolution}`.toLowerCase().replaceAll('-', '_')
  return rateOf(key, rateOf('vidu_q3_pro_720p', 6))
}

/** What is shown, tested and charged: whole points, and never none. */
export const charged = (unit: number, amount: number) => Math.max(1, Math.round(roundPoints(unit * amount)))

export const secondsOf = (shots: readonly Shot[]) =>
  shots.reduce((seconds, { duration }) => seconds + duration, 0)
export const clipPrice = (prices: PriceList, { videoModel, resolution }: Drama, shots: readonly Shot[]) =>
  shots.length ? charged(clipRate(prices, videoModel, resolution), secondsOf(shots)) : 0

/** Pictures that must still be paid for. What has failed is made again for free. */
export const unpaidPictures = <Item extends Person | Place>(items: readonly Item[]) =>
  items.filter((item) => !pictureOf(item) && !isDrawn(item) && !hasFailed(item))
export const picturesPrice = (prices: PriceList, drama: Drama) =>
  photoPrice(prices) * unpaidPictures(drawingsOf(drama)).length

/** Shots that a batch would make, and that must be paid for. */
export const missingClips = (drama: Drama) =>
  shotsInScope(drama).filter((shot) => !shot.videoUrl && !shot.generating && !isUnstored(shot))

/** What the videos will cost, above the buttons of the steps before them; nothing where no button asks for points. */
export function videosAhead(prices: PriceList, drama: Drama): string {
  const { step, script, episodes, durationPerEp, videoModel, resolution } = drama
  if (step === 0 && !script) {
    const seconds = episodes * durationPerEp
    const rate = clipRate(prices, videoModel, resolution)
    const sum = `${episodes}集 × ${durationPerEp}秒 = ${seconds}秒，${rate}点/秒`
    return `拍成视频预估消耗：${sum}，共约 ${roundPoints(rate * seconds)} 积分，图片另计`
  }
  const points = step === 1 && !hasAllPictures(drama) && clipPrice(prices, drama, missingClips(drama))
  return points ? priceAhead('拍成视频', points) : ''
}
