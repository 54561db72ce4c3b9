import { siteConfig } from '@/utils/site'
import { builtinTabItems, type TabNavItem } from './tabbar'

/** Our own icons, at rest and for the page in view. */
const drawnIcons: Record<string, [string, string]> = {
  首页: ['ri-home-5-line', 'ri-home-5-fill'],
  工具箱: ['ri-apps-2-line', 'ri-apps-2-fill'],
  AI助手: ['ri-sparkling-2-fill', 'ri-sparkling-2-fill'],
  AI对话: ['ri-sparkling-2-fill', 'ri-sparkling-2-fill'],
  作品: ['ri-multi-image-line', 'ri-multi-image-fill'],
  我的: ['ri-user-3-line', 'ri-user-3-fill'],
  个人中心: ['ri-user-3-line', 'ri-user-3-fill'],
}
const otherIcons: [string, string] = ['ri-compass-3-line', 'ri-compass-3-fill']

const plainName = ({ name }: TabNavItem) => name.replace(/\s/g, '').toUpperCase()

/** Stands where the tenant gave no picture, or none that loads. */
export function drawnIcon(item: TabNavItem, isCurrent: boolean): string {
  const builtin = builtinTabItems.find(({ target }) => target === item.target)
  const icons = drawnIcons[plainName(builtin ?? item)] ?? otherIcons
  return icons[isCurrent ? 1 : 0]
}

/** Where the tenant's picture may lie, best first: the tenant's own files have moved between hosts. */
export function iconAddresses({ icon_url, active_icon_url }: TabNavItem, isCurrent: boolean): string[] {
  const address = siteConfig.fullUrl(((isCurrent && active_icon_url) || icon_url || '').trim())
  if (!address) return []
  const onSite = address.replace(/^https?:\/\/[^/]+/i, siteConfig.domain)
  const isSiteFile = /^https?:\/\/[^/]+\/(tenant\/images|tenant\/static|static)\//i.test(address)
  return isSiteFile ? [onSite] : [...new Set([address, onSite])]
}

export const isAssistant = (item: TabNavItem) =>
  item.target === '/pages/assistant/index' || /^AI$|AI[-_]*助手/.test(plainName(item))

/** The entry that leads to the user's own page, and to the messages there. */
export const isOwnPage = ({ name, target }: TabNavItem) =>
  ['/pages/user/index', '/pages/my/index'].includes(target) || ['我的', '个人中心'].includes(name)
