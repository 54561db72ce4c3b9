/*
 * Builds the tenant's home page design from the client's order, along with its banners and
 * notices. designOf turns the order into numbered sections, and both the version method and the
 * design method go through it, so the two agree on version and enabled. Nothing is stored: each
 * call builds the sections anew.
 */
import { sample } from '../samples'
import { dateText, type PublicMethods } from '../service'
import type { Client } from '../state'

/** What an order says of the tenant's own home page. Without one, the tenant has designed none. */
export interface DesignOrder {
  /**
   * Left out, it counts as false: a design can be present with all its sections and still not be
   * enabled.
   */
  enabled?: boolean
  /** Another one brings another headline. */
  version?: number
}

/**
 * An empty link_url is passed on as it is, as for the ice cream card, and a missing subtitle
 * becomes an empty text.
 */
const card = (title: string, picture: string, link_url: string, subtitle = '') => ({
  title,
  subtitle,
  image_url: sample(`${picture}.webp`),
  link_url,
})

/** Every type of section, and each way in which one gets its content. */
const sectionsOf = (version: number): [type: string, config?: object][] => [
  ['notice'],
  ['banner'],
  ['grid_menu', { cols: 4, rows: 1, icon_size: 44 }],
  ['section_title', { title: `本周精选 第 ${version} 期`, show_more: true, more_url: '/pages/prompt/index' }],
  [
    'hero_cards',
    {
      cards: [
        card('水墨山水', 'ink', '/pages/image/banana', '一句话成画'),
        card('雪山之湖', 'lake', '/pages/video/grok'),
        card('奶油风客厅', 'room', '/pages/image/design'),
      ],
    },
  ],
  ['blank', { height: 16 }],
  [
    'quick_entries',
    {
      items: [
        { label: '灵感', link_url: '/pages/prompt/index' },
        { label: '写真', icon_image: sample('girl.webp'), link_url: '/pages/ai-photo/index' },
        { label: '火箭', icon: 'ri-rocket-2-line', link_url: '/pages/video/grok' },
        { label: '工具箱', icon: 'icon-gongju', link_url: '/pages/toolbox/index' },
        { label: '智能带货', icon_image: sample('gift.webp'), link_url: '/pages/agent/product-video' },
        { label: '营销大师', icon_image: sample('lipstick.webp'), link_url: '/pages/agent/marketing-master' },
        { label: 'GEO优化', icon_image: sample('planet.webp'), link_url: '/pages/geo/index' },
      ],
    },
  ],
  ['coupon_bar'],
  ['image_ad', { image_url: sample('moon-wide.webp'), link_url: 'https://example.com/' }],
  [
    'media_cards',
    {
      cards: [
        card('新年礼盒', 'gift', '/pages/image/gpt-image'),
        card('甜甜圈', 'donut', '/pages/image/gpt-image'),
        card('冰淇淋', 'icecream', ''),
      ],
    },
  ],
  [
    'media_card',
    { cards: [card('小猫', 'cat-1', '/pages/image/banana'), card('熊猫', 'panda', '/pages/image/banana')] },
  ],
  ['countdown', { title: '新年特惠', end_time: dateText(Date.now() + 90_000_000) }],
  ['product_card', { image_url: sample('serum.webp'), price: '19.9', original_price: 39 }],
  ['feed_ad', { link_url: '/pages/plans/index' }],
  ['category_tabs'],
  ['waterfall', { page_size: 8 }],
]

/**
 * As the sections are rebuilt on each call, the countdown moves along: its end is always 25 hours
 * (90,000,000 ms) after the request, even while the version stays the same.
 */
const designOf = ({ design }: Client) => {
  const { enabled = false, version = 1 } = design ?? {}
  // The id and the order both come from the position, counted from 0: 'notice' is section_0 and
  // 'grid_menu' is section_2. Sections without settings get an empty config, so the field is
  // present in each.
  const sections = (design ? sectionsOf(version) : []).map(([type, config = {}], order) => ({
    id: `section_${order}`,
    type,
    order,
    config,
  }))
  // Without an order the version is 0 and the list is empty. An empty order object already counts
  // as a design, with version 1 and all sections.
  return { enabled, version: design ? version : 0, global: { bg_color: '#F5F6FA' }, sections }
}

/**
 * The status comes both as a number and as a text, and entries with 0 are sent too: nothing is
 * filtered here. The notices below follow the same pattern.
 */
const banners = [
  { image_url: sample('moon-wide.webp'), link_url: '/pages/prompt/index', status: 1 },
  { image_url: sample('sea.webp'), link_url: '/pages/video/grok', status: '1' },
  { image_url: sample('gift.webp'), link_url: '', status: 0 },
]
const notices = [
  { title: '春节', content: '春节期间客服在每天 9:00 至 21:00 回复，作品照常生成。', status: 1 },
  { title: '新模板已上线', content: '', status: '1' },
  { title: '草稿', content: '还没有写完', status: 0 },
]

/**
 * Banners are wrapped in an object with a list, while notices go out as a bare array.
 */
export const pageDesignMethods: PublicMethods = {
  'PageDesign.GetVersion': ({ client }) => {
    const { version, enabled } = designOf(client)
    return { version, enabled }
  },
  'PageDesign.GetDesign': ({ client }) => designOf(client),
  'Tenant.GetBannerList': () => ({ list: banners }),
  'Tenant.GetNotices': () => notices,
}
