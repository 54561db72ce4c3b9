import { loadTenantSetting } from '@/service/tenant/tenantSetting'
import { asNumber, asRecord, asText, type Fields, isRecord } from '@/utils/values'

/** An advertisement among the templates. */
export interface FeedAd {
  /** Place in the left column, from 1, counted with the ads before it. */
  position: number
  cover_height: string
  badge: string
  image_url: string
  /** Stand on a cover without a picture. */
  poster_text: string
  poster_sub: string
  title: string
  subtitle: string
  cta: string
  show_cta: unknown
  link_url: string
}

const feedAdDefaults: FeedAd = {
  position: 1,
  cover_height: 'md',
  badge: '推广',
  image_url: '',
  poster_text: '全能创作',
  poster_sub: 'AI 生图 · 生视频 · 文案',
  title: '',
  subtitle: '',
  cta: '去看看',
  show_cta: true,
  link_url: '',
}

const isOn = (value: unknown) => ['true', '1'].includes(String(value))
const isOff = (value: unknown) => ['false', '0'].includes(String(value))

function readAd(fields: Fields): FeedAd {
  const ad = { ...feedAdDefaults, ...fields }
  const place = Math.trunc(asNumber(ad.position, 1))
  return { ...ad, position: Math.min(20, Math.max(1, place)) }
}

/** The ads of a configuration, which holds a list of them or a single one. */
export function readFeedAds(config: unknown): FeedAd[] {
  const { enabled, ads, ...single } = asRecord(config)
  if (!isOn(enabled)) return []
  return (Array.isArray(ads) ? ads : [single])
    .filter((ad) => isRecord(ad) && asText(ad.title) && !isOff(ad.enabled))
    .slice(0, 6)
    .map(readAd)
}

export const loadFeedAds = async (): Promise<FeedAd[]> => readFeedAds(await loadTenantSetting('home_feed_ad'))

/** Which ad stands before which template of the left column. */
export function placeFeedAds(ads: FeedAd[], columnLength: number): Map<number, FeedAd> {
  const placed = new Map<number, FeedAd>()
  if (columnLength < 3) return placed
  for (const ad of [...ads].sort((one, other) => one.position - other.position)) {
    let index = Math.max(0, ad.position - 1 - placed.size)
    while (placed.has(index)) index++
    if (index < columnLength) placed.set(index, ad)
  }
  return placed
}
