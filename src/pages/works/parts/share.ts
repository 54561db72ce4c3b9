/*
 * Builds the cards under which a work is shared and sends them to WeChat. The same query leads to
 * the shared page from the menu card, the mini-program and the web link. Sending goes from the
 * mini-program card to the plain card and, where WeChat is absent, to copying the link.
 */
import type { WebConfig } from '@/service/tenant/webconfig'
import { wasCancelled } from '@/shell/failure'
import type { ShareCard } from '@/shell/pages'
import { phone } from '@/shell/phone'
import { copyText } from '@/utils/copyText'
import { isVideoUrl, stillUrl } from '@/utils/mediaUrl'
import { siteConfig } from '@/utils/site'
import { shareQueryOf } from '@/works/kinds'
import { downloadUrl, isSoundUrl, type WorkItem } from '@/works/records'
import { workTitle } from '@/works/titles'

export const sharePath = (query: string) => `pages/works/share-detail?${query}`

export function shareImage(work: WorkItem): string {
  const picture = work.image_url || work.first_frame_url || work.cover_url
  if (picture) return siteConfig.fullUrl(picture)
  const result = downloadUrl(work)
  // A sound has no picture to offer. The empty text lets the menu card fall back to the configured
  // covers and makes `shareWork` skip the mini-program.
  if (isSoundUrl(result)) return ''
  return isVideoUrl(result) ? stillUrl(result) : siteConfig.fullUrl(result)
}

/** The card for WeChat's own share menu. */
export function workShareCard(work: WorkItem, config: WebConfig | null): ShareCard {
  // A title of 18 characters stays whole; one of 20 is cut to its first 18 and three dots.
  const title = workTitle(work)
  const query = shareQueryOf(work)
  return {
    title: `好友分享：${title.length > 18 ? `${title.slice(0, 18)}...` : title}`,
    path: `/${sharePath(query)}`,
    query,
    imageUrl: shareImage(work) || config?.miniapp_cover || config?.share_image || '',
  }
}

/**
 * Sends the work to a chat. Where there is no WeChat to send it with, the user gets its link. `query` tells the page
 * for shared works which one to show.
 */
export async function shareWork(work: WorkItem, config: WebConfig | null, query = shareQueryOf(work)) {
  const title = workTitle(work).slice(0, 28)
  const url = `${siteConfig.host()}/h5/#/${sharePath(query)}`
  const card = { title, summary: title, imageUrl: shareImage(work), url }
  const id = config?.miniapp_original_id
  try {
    if (id && card.imageUrl) {
      const miniProgram = { id, path: sharePath(query) }
      await phone.shareToWechat({ ...card, miniProgram }).catch((error) => {
        // A user who cancels must not be asked again with the plain card, so the error goes on to
        // the outer `catch`. Any other refusal gets the second try.
        if (wasCancelled(error)) throw error
        return phone.shareToWechat(card)
      })
    } else await phone.shareToWechat(card)
  } catch (error) {
    console.log('[分享]', String(error))
    // Covers the cancelled share as well as a failed one: the link is copied only where there is
    // no WeChat.
    if (phone.hasWechat()) return
    await copyText(url, '链接已复制，可粘贴发送给好友')
  }
}
