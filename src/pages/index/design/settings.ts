/*
 * Turns what a tenant has stored for a section into complete settings to draw it with. The
 * defaults name every known type and its settings; a second table replaces some of them where a
 * setting is present but empty. getSectionConfig merges both with the stored config, and
 * readSetting then picks a rule for each value by the kind of its fallback. The helpers at the end
 * turn fixed colours into theme variables and screen-relative lengths into CSS.
 */
import type { AdCard } from '../modules/adCards'
import type { GridMenuItem } from '../modules/toolBadges'
import { asNumber, type Fields, rowsOf } from '@/utils/values'
import type { DesignSection } from './pageDesign'

export interface BannerSlide {
  status?: unknown
  image_url?: string
  link_url?: string
}

export interface QuickEntry {
  label?: string
  icon_image?: string
  /** Name of an icon, where there is no picture. */
  icon?: string
  link_url?: string
}

/**
 * The four places of media_cards and the two of media_card all hold this one object, so writing to
 * one would change the others. Treat it as read-only.
 */
const emptyCard = { image_url: '', title: '', subtitle: '', link_url: '' }
const edge = '0 16px'

/** The settings of each kind of section, and what holds where the tenant has set nothing. */
const defaults = {
  banner: {
    slides: [] as BannerSlide[],
    height: 140,
    radius: 12,
    autoplay: true,
    interval: 3000,
    indicator_active_color: '#ffffff',
    indicator_color: 'rgba(255,255,255,0.4)',
    padding: edge,
  },
  grid_menu: {
    items: [] as GridMenuItem[],
    cols: 5,
    rows: 2,
    swiper: true,
    icon_size: 48,
    text_size: 24,
    indicator_active_color: '#2563eb',
    indicator_color: 'rgba(148,163,184,0.5)',
    padding: '12px 16px',
  },
  hero_cards: { cards: [] as AdCard[], gap: 12, radius: 16, padding: edge },
  category_tabs: { active_style: 'pill', padding: '12px 0' },
  waterfall: { cols: 2, gap: 16, page_size: 20, show_tabs: true, padding: edge },
  notice: {
    notice_text: '',
    scrollable: true,
    bg_color: 'rgba(255,255,255,0.92)',
    text_color: '#4A6CF7',
    icon_bg_color: '',
    radius: 16,
    height: 56 as number | string,
    padding: '8px 16px',
  },
  image_ad: {
    image_url: '',
    link_url: '',
    height: 120,
    radius: 12,
    padding: '8px 16px',
  },
  feed_ad: {
    width: 'half',
    cover_height: 'md',
    badge: '推广',
    image_url: '',
    poster_text: '全能创作',
    poster_sub: 'AI 生图 · 生视频 · 文案',
    title: '一个首页搞定全部 AI 创作',
    subtitle: '新用户注册即送体验积分',
    cta: '去看看',
    show_cta: true,
    link_url: '',
    padding: edge,
  },
  media_cards: { cards: Array<AdCard>(4).fill(emptyCard), gap: 10, radius: 12, padding: edge },
  media_card: { cards: Array<AdCard>(2).fill(emptyCard), gap: 10, radius: 12, padding: edge },
  section_title: {
    title: '热门推荐',
    subtitle: '',
    title_size: 34,
    show_more: false,
    more_text: '查看更多',
    more_url: '',
    padding: '12px 16px',
  },
  quick_entries: {
    items: [] as QuickEntry[],
    cols: 4,
    icon_size: 56,
    icon_bg: '#F0F4FF',
    text_size: 24,
    padding: '8px 16px',
  },
  coupon_bar: {
    title: '新人专享优惠',
    btn_text: '立即领取',
    btn_color: '#FF6B35',
    bg_start: '#FFF1E8',
    bg_end: '#FFE0D0',
    radius: 12,
    padding: edge,
  },
  product_card: {
    image_url: '',
    title: 'AI智能创作工具',
    price: '',
    original_price: '',
    btn_text: '立即购买',
    btn_color: '#2F64F5',
    radius: 12,
    padding: edge,
  },
  countdown: {
    end_time: '',
    title: '限时特惠',
    bg_color: '#FFF1F0',
    text_color: '#CF1322',
    radius: 8,
    padding: edge,
  },
  blank: { height: 20, bg_color: 'transparent', padding: '' },
}

/**
 * Derived from the table, so a new entry in defaults is all it takes for a type to be known here
 * and to isSectionType.
 */
export type SectionType = keyof typeof defaults
export type Settings<Type extends SectionType> = (typeof defaults)[Type]

/** What holds in place of a setting that the tenant has emptied, where it is something else. */
const whenEmptied: { [Type in SectionType]?: Partial<Settings<Type>> } = {
  hero_cards: { radius: 28, padding: '0 24rpx' },
  notice: { scrollable: false, radius: 0, height: 'auto' },
  feed_ad: { poster_text: '', poster_sub: '', title: '', subtitle: '' },
  media_cards: { cards: [], radius: 24, padding: '0 24rpx' },
  media_card: { cards: [], radius: 24, padding: '0 24rpx' },
  quick_entries: { text_size: 22, padding: '16px' },
  product_card: { btn_color: 'var(--ui-primary)' },
}

/**
 * Looks at own keys only. With the "in" operator a type such as "toString" would pass as known,
 * and the lookup in defaults would yield a function.
 */
export const isSectionType = (type: string): type is SectionType => Object.hasOwn(defaults, type)

/** What a section is drawn with. */
export function getSectionConfig({ type, config }: DesignSection): Fields {
  // An unknown type has no defaults to read against, so its config passes through unchecked, as a
  // shallow copy.
  if (!isSectionType(type)) return { ...config }
  // Used only when a value turns out empty. Its keys also decide the result: a config key that
  // defaults doesn't list is dropped.
  const fallbacks: Fields = { ...defaults[type], ...whenEmptied[type] }
  // A key missing from the config keeps its default here, while a key that is present wins even
  // with 0 or null. For a notice, no radius gives 16, but radius 0 reaches readSetting as 0 and
  // ends as the fallback 0.
  const settings: Fields = { ...defaults[type], ...config }
  // The kind of the fallback, not that of the default, selects the rule. The height of a notice
  // falls back to 'auto', so it is read as text and '40px' survives; as a number it would be lost.
  return Object.fromEntries(
    Object.entries(fallbacks).map(([key, fallback]) => [key, readSetting(settings[key], fallback)]),
  )
}

/** 0, null and an empty text set nothing. Numbers and switches also come as text. */
function readSetting(value: unknown, fallback: unknown): unknown {
  // A switch that is on by default goes off only by an explicit false, so null, 0 and an empty
  // text leave it on.
  if (fallback === true) return value !== false && value !== 'false'
  // An empty list counts as not set. The fallback list is handed out itself, not a copy, so
  // callers must not change it.
  if (Array.isArray(fallback)) return Array.isArray(value) && value.length ? rowsOf(value) : fallback
  // Only numbers above zero count: '4' becomes 4, while -1 for the rows of a grid gives 2.
  if (typeof fallback === 'number') return asNumber(value) > 0 ? asNumber(value) : fallback
  // Texts and switches that are off by default end here. The number 0 gives way to the fallback,
  // but the text '0' is kept, so a price of '0' can be shown.
  return value || fallback
}

/** The tenant's own colours for those that designs have from the start. */
const themeColors: Fields = {
  '#2563eb': 'var(--ui-primary)',
  '#2F64F5': 'var(--ui-primary)',
  '#F0F4FF': 'var(--ui-primary-light)',
  'rgba(255,255,255,0.92)': 'var(--ui-card)',
}
/**
 * Colours match by their exact spelling, capitals and spaces included; any other value passes
 * through unchanged.
 */
export const inThemeColors = (config: Fields): Fields =>
  Object.fromEntries(Object.entries(config).map(([key, value]) => [key, themeColors[String(value)] ?? value]))

/** Screen-relative lengths, of which 750 span the screen. */
export const rpx = (length: number) => `calc(${length} * var(--rpx))`

/** The same within a text such as "0 24rpx". */
export const cssLengths = (text: string) => text.replace(/([\d.]+)rpx/g, (_, length) => rpx(length))
