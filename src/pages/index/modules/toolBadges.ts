import { timeOf } from '@/utils/time'
import { asNumber } from '@/utils/values'

/** An entry of the grid below the hero cards. */
export interface GridMenuItem {
  id: number
  name: string
  icon_url?: string
  /** "line": the entry has an icon drawn in lines, in `icon_url_line`. */
  icon_style?: string
  icon_url_line?: string
  /** The route that it opens. */
  target?: string
  badge?: string
  is_new?: number | string | null
  create_time?: unknown
  createTime?: unknown
  name_tone?: string | null
}

type Look = 'new' | 'hot' | 'limited' | 'vip' | 'recommend' | 'free'
export interface ToolBadge {
  text: string
  look: Look
}

const badgesByKey: Record<string, [text: string, look: Look]> = {
  new: ['新', 'new'],
  hot: ['热', 'hot'],
  limited: ['限时', 'limited'],
  vip: ['会员', 'vip'],
  recommend: ['推荐', 'recommend'],
  new_en: ['NEW', 'new'],
  hot_en: ['HOT', 'hot'],
  vip_en: ['VIP', 'vip'],
  pro: ['PRO', 'limited'],
  free: ['FREE', 'free'],
  beta: ['BETA', 'recommend'],
  new_cn: ['上新', 'new'],
  hot_cn: ['热门', 'hot'],
  free_cn: ['免费', 'free'],
  exclusive: ['独家', 'limited'],
  must: ['必备', 'recommend'],
}

const week = 604_800_000

/** The badge that the tenant has chosen. */
function chosenBadge({ badge }: GridMenuItem): ToolBadge | undefined {
  const row =
    badgesByKey[
      String(badge ?? '')
        .trim()
        .toLowerCase()
    ]
  return row && { text: row[0], look: row[1] }
}

/** Without a choice, the service says what is new, or its age does. */
function isNew(item: GridMenuItem): boolean {
  const hasFlag = item.is_new !== undefined && item.is_new !== null && item.is_new !== ''
  if ('badge' in item || hasFlag) return asNumber(item.is_new) === 1
  return Date.now() - timeOf(item.create_time || item.createTime) < week
}

/** The badges of one page of tools, in their order. More than two that nobody has chosen would say nothing. */
export function toolBadges(tools: GridMenuItem[]): (ToolBadge | undefined)[] {
  let automatic = 0
  return tools.map((item) => {
    const chosen = chosenBadge(item)
    if (chosen || !isNew(item) || ++automatic > 2) return chosen
    return { text: '新', look: 'new' }
  })
}
