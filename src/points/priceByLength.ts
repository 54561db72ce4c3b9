import { asNumber } from '@/utils/values'
import { type PriceList, roundPoints } from './points'

interface TenantRate {
  path: string[]
  missing: number
  unreadable: number
  /** What the tenant may write there without setting a price. */
  blanks: unknown[]
}

/** How the length of a clip or a sound becomes points. */
export interface LengthRate {
  /** Points for one second, or where the tenant sets them, and what holds without a price or with one of no use. */
  perSecond: number | TenantRate
  /** Each second begun is paid, unless the job says otherwise. */
  seconds?: (length: number) => number
  least?: number
  most?: number
  /** What a length that nobody knows is paid as; without this the price is unknown, too. */
  unmeasured?: number
  total?: (points: number) => number
}

export interface LengthPrice {
  perSecond: number
  /** Those that are paid. */
  seconds: number
  total: number
}

const tenantRate = (path: string, missing: number, unreadable: number, ...blanks: unknown[]): TenantRate => ({
  path: path.split('.'),
  missing,
  unreadable,
  blanks: [undefined, null, ...blanks],
})

/** The jobs whose price follows from their length. */
export const lengthRates = {
  cloneTalking: { perSecond: tenantRate('digital_human.videoretalk.per_second', 0, 0), total: Math.ceil },
  clonePhoto: { perSecond: tenantRate('liveportrait.duration.per_second', 6, 5), least: 2, most: 15 },
  proTalking: { perSecond: tenantRate('digital_human_pro.vpro.per_second', 0, 0), total: Math.ceil },
  proPhoto: { perSecond: tenantRate('digital_human_pro.xpro.per_second', 6, 8), total: Math.ceil },
  portrait: { perSecond: 1, unmeasured: 5 },
  finePortrait: { perSecond: 2, unmeasured: 5 },
  dance: {
    perSecond: tenantRate('animateanyone.duration.per_second', 2, 2.2, 0, ''),
    seconds: Number,
    total: Math.round,
  },
} satisfies Record<string, LengthRate>

/** 25 seconds at 2.2 points are 55 points; without this they would be a little more, and count as 56. */
const withoutBinaryRest = (value: number) => Number(value.toPrecision(12))

/** Points for a second; 0 while unknown. */
export function secondPrice({ perSecond }: LengthRate, prices?: PriceList): number {
  if (typeof perSecond === 'number') return perSecond
  const { path, missing, unreadable, blanks } = perSecond
  const set = prices?.value(path)
  return blanks.includes(set) ? missing : Math.max(0, asNumber(set)) || unreadable
}

/** What a job of this length costs; undefined while unknown. */
export function priceByLength(
  rate: LengthRate,
  length: number | undefined,
  prices?: PriceList,
): LengthPrice | undefined {
  const known = length || rate.unmeasured
  const perSecond = secondPrice(rate, prices)
  if (!known || !perSecond) return undefined
  const { seconds: paid = Math.ceil, least = 0, most = Infinity, total = roundPoints } = rate
  const seconds = Math.min(most, Math.max(least, paid(withoutBinaryRest(known))))
  return { perSecond, seconds, total: total(withoutBinaryRest(seconds * perSecond)) }
}
