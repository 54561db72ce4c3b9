/*
 * Describes a membership that can be bought, and turns its record into the name and the list of
 * gains to show.
 */
import type { Goods } from '@/points/pay/shop'

export interface MembershipPackage extends Goods {
  name?: string
  /** 1 month, 2 quarter, 3 year; any other is for life. */
  level?: number | string
  price?: number | string
  original_price?: number | string
  desc?: string
  /**
   * A count that is left out reads as 0次; a `null` would not, since defaults only replace
   * `undefined`.
   */
  give_productions?: number | string
  give_point?: number | string
  hd_number?: number | string
}

const names: Record<string, string> = { 1: '月卡', 2: '季卡', 3: '年卡' }
/**
 * `String` lets 1 and "1" find the same name; a missing level falls through to 终身会员.
 */
export const nameOf = ({ level }: MembershipPackage) => names[String(level)] ?? '终身会员'

/** What comes with a membership. */
export const gainsOf = ({ give_productions = 0, give_point = 0, hd_number = 0 }: MembershipPackage) => [
  {
    icon: 'ri-movie-2-ai-line',
    title: '视频创作',
    sum: `${give_productions}次`,
    note: `赠送${give_productions}次免费创作次数`,
  },
  {
    icon: 'ri-copper-diamond-line',
    title: '算力',
    sum: `${give_point}点`,
    note: `赠送${give_point}点免费算力`,
  },
  { icon: 'ri-hd-line', title: '视频高清', sum: `${hd_number}次`, note: `赠送${hd_number}次高清视频次数` },
  { icon: 'ri-flashlight-line', title: 'VIP加速通道', note: '生成视频速度更快' },
  { icon: 'ri-hand-coin-line', title: '分佣权益', note: '邀请好友，好友消费你有收益' },
]
