import { apiClient } from '@/service/http'
import { resizedUrl } from '@/utils/mediaUrl'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'
import { rowsOf } from '@/utils/values'

/** A large picture at the top of the home page. */
export interface AdCard {
  id?: number | string
  image_url?: string
  title?: string
  subtitle?: string
  /** The route that it opens. */
  link_url?: string
  badge_text?: string
  badge_color?: string
}

export async function loadAdCards(): Promise<AdCard[]> {
  const options = { silent: true, timeout: 15_000 }
  const { data } = await apiClient.get<unknown>('Tenant.GetAdCards', { enabled: 1 }, options)
  return rowsOf<AdCard>(data).filter((card) => card.image_url)
}

/** The cards that have a place, each with its picture in the size in which it is drawn. */
export function shownCards(cards: AdCard[]) {
  const shown = cards.slice(0, 4)
  const width = shown.length === 1 ? 750 : 400
  return shown.map((card) => ({ ...card, picture: card.image_url && resizedUrl(card.image_url, width) }))
}

export const openCardLink = (link?: string) => (link ? pageNav.open(link) : uiKit.toast('暂无跳转链接'))
