import { megabyte } from '@/media/upload'
import type { Clip } from '@/media/upload/clips'
import { roundPoints } from '@/points/points'
import { priceByLength } from '@/points/priceByLength'
import type { Refuse } from '@/shell/media'
import type { QuoteRequest } from '@/studio/studio'
import { endingOf } from '@/utils/mediaUrl'
import { asNumber, type Fields } from '@/utils/values'

/** What one second of work on a clip costs, and how many of them are paid. */
export interface ClipRate {
  /** Points, until the service has named its price. */
  perSecond: number
  /** A longer clip, and one whose length nobody can read, is paid as one of so many seconds. */
  most: number
  /** Seconds of the price that the button names while it knows no length. */
  least: number
}

export const wholeSeconds = (clip?: Clip) => Math.round(clip?.seconds ?? 0)

/** The price of a job on this clip, and the seconds that it is paid for. */
export function clipPrice({ least, ...rate }: ClipRate, clip: Clip | undefined, quote?: Fields) {
  const perSecond = Math.max(0, asNumber(quote?.unit_points)) || rate.perSecond
  const paid = { ...rate, perSecond, seconds: Math.round, least: 1, unmeasured: rate.most }
  const { total, seconds } = priceByLength(paid, clip?.seconds)!
  return { price: total, seconds, least: clip?.seconds ? undefined : roundPoints(perSecond * least) }
}

export const secondPriceQuote = (
  scene: string,
  { seconds, resolution, has_ref_video = 0 }: { seconds: number; resolution: string; has_ref_video?: 0 | 1 },
): QuoteRequest => ({
  method: 'Pixverse.GetPointsCost',
  body: { scene, seconds, resolution, audio: 0, has_ref_video },
})

export const isClipFile = (url: string) => ['mp4', 'mov', 'webm', 'm4v'].includes(endingOf(url))

/** Before it is sent: nobody waits for an upload that is of no use. */
export const refuseClip =
  (otherFormat: string): Refuse =>
  ({ name, size }) => {
    if (endingOf(name) && !isClipFile(name)) return otherFormat
    return size > 100 * megabyte && '视频不能超过100MB'
  }
