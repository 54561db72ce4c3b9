import { asNumber, asText, isYes } from '@/utils/values'

/** What a tenant offers for money. */
export interface PointsPackage {
  id: number | string
  name?: string
  /** May be a text such as "1.5w", which is 15000. */
  points?: number | string
  /** Yuan. */
  price?: number | string
  original_price?: number | string
  subtitle?: string
  description?: string
  is_recommend?: boolean | number | string
  iap_product_id?: string
}

/** The points that a package shows. */
export function formatPoints(points: PointsPackage['points']): number {
  const text = asText(points)
  return /w/i.test(text) ? Math.round(asNumber(text.replace(/w/gi, '')) * 10_000) : asNumber(text)
}

/** The package with the most points for a yuan, if there is a choice at all. */
export function bestOf(packages: PointsPackage[]): PointsPackage | undefined {
  if (packages.length < 2) return undefined
  const valueOf = ({ points, price }: PointsPackage) => formatPoints(points) / asNumber(price, 1)
  const [first] = [...packages].sort((one, other) => valueOf(other) - valueOf(one))
  return first && valueOf(first) > 0 ? first : undefined
}

/** The cheapest package with as many points as are missing. Where none has enough, the largest one comes closest. */
export function enoughOf(packages: PointsPackage[], missing: number): PointsPackage | undefined {
  if (missing <= 0) return undefined
  const enough = packages.filter(({ points }) => formatPoints(points) >= missing)
  if (enough.length)
    return enough.reduce((best, item) => (asNumber(item.price) < asNumber(best.price) ? item : best))
  return packages.reduce<PointsPackage | undefined>(
    (best, item) => (formatPoints(item.points) > formatPoints(best?.points) ? item : best),
    undefined,
  )
}

export const isRecommended = (item: PointsPackage, best: PointsPackage | undefined) =>
  item === best || isYes(item.is_recommend)
