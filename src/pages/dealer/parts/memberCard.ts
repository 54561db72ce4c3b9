import { formatDateTime } from '@/utils/time'
import { asNumber, type Fields } from '@/utils/values'

/** What the tile for member cards says about the user's membership. */
export function cardTile(status: Fields) {
  const expiresAt = formatDateTime(status.vip_expire_at)
  if (asNumber(status.is_vip) === 1)
    return {
      isVip: true,
      title: `★ ${status.vip_source === 'oem' ? 'OEM会员' : 'VIP会员'}`,
      text: `到期\n${expiresAt.slice(0, 10)}`,
    }
  return {
    isVip: false,
    title: '卡密核销',
    text: expiresAt ? '已到期，点击续费' : '开通会员·\u2060获分销资格',
  }
}
