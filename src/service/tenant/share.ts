import { type LivePage, pageStack, parseQuery, runHooks, type ShareCard } from '@/shell/pages'
import { useUserStore } from '../user'
import { useWebConfigStore } from './webconfig'

/** Left out of a shared link: the sharer's login, tickets and orders. */
const privateNames = ['token', 'bind_token', 'code', 'state', 'ticket', 'scan_login_ticket', 'order_id']

/** The page's own parameters and who shares it: that user becomes the inviter of whoever opens the link. */
function shareQuery(page: LivePage | undefined): string {
  if (!page) return ''
  const own = Object.entries(parseQuery(page.fullPath.split(/\?(.*)/s)[1] ?? ''))
  const query = Object.fromEntries(own.filter(([name]) => !privateNames.includes(name)))
  const userId = useUserStore().USERINFO?.id
  if (userId) query.user_id = String(userId)
  return Object.entries(query)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&')
}

/** The card that the page on top offers for sharing: the tenant's own, unless the page makes another. */
export function shareCard(): ShareCard {
  const page = pageStack.top
  const config = useWebConfigStore().WEBCONFIG
  const query = shareQuery(page)
  const card = {
    title: config?.miniapp_title || config?.share_title || config?.tenant_name || 'AI',
    path: `/${page?.route ?? 'pages/index/index'}${query && `?${query}`}`,
    query,
    imageUrl: config?.miniapp_cover || config?.share_image || config?.logo_url || '',
  }
  const [own] = page ? runHooks(page, 'share', card) : []
  return (own as ShareCard | undefined) ?? card
}
