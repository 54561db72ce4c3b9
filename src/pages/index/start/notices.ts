import { apiClient } from '@/service/http'
import { useUserStore } from '@/service/user'
import { storage } from '@/shell/storage'
import { siteConfig } from '@/utils/site'
import { asNumber, asText, rowsOf } from '@/utils/values'

export interface PopupNotice {
  id: number
  /** 1 of the system, 2 important, 3 a campaign. */
  type: number
  title: string
  /** With markup. */
  content: string
  isShownOnce: boolean
}

const readListKey = () => `notice_read_${siteConfig.tenantCode()}_${useUserStore().USERINFO?.id ?? 'guest'}`

function readIds(): number[] {
  const ids = storage.get(readListKey())
  return Array.isArray(ids) ? ids.map(Number) : []
}

/** The announcements that this user should see now. */
export async function loadNotices(): Promise<PopupNotice[]> {
  const { data } = await apiClient.get('Tenant.GetPopupNotice', {}, { silent: true })
  const seen = readIds()
  return rowsOf(data)
    .map((notice) => ({
      id: asNumber(notice.id),
      type: asNumber(notice.type),
      title: asText(notice.title),
      content: asText(notice.content),
      isShownOnce: Number(notice.popup_once) === 1,
    }))
    .filter(({ id, isShownOnce }) => !isShownOnce || !seen.includes(id))
}

/** Announcements that are shown once do not come back, also those behind the other dots. */
export function markRead(notices: PopupNotice[]) {
  const once = notices.filter(({ isShownOnce }) => isShownOnce).map(({ id }) => id)
  if (!once.length) return
  const ids = [...new Set([...readIds(), ...once])]
  storage.set(readListKey(), ids.length > 100 ? ids.slice(-50) : ids)
}
