/*
 * Builds the texts of the two dealer programmes in one common shape, so that one component can
 * draw both. `pointRules` describes commissions on points, `cardRules` those on member cards. They
 * treat missing values differently: `income` shows "--", `percent` shows 0%.
 */
import { asNumber, type Fields } from '@/utils/values'

/** What one level of the team brings. */
interface Share {
  badge: string
  value: string
  name: string
  text: string
}

/** How the dealer programme pays, as `dealer-rules.vue` draws it. */
export interface DealerRules {
  title: string
  subtitle: string
  tag: string
  label: string
  /** The middle part stands out. */
  lead: [string, string, string]
  lines: string[]
  /**
   * The pair is ordered: direct referral first, indirect second.
   */
  shares: { title: string; note: string; levels: [Share, Share] }[]
  start: { title: string; note: string; steps: { title: string; text: string }[] }
}

const first = '一级推荐'
const second = '二级推荐'

/**
 * Type 0 is a fixed sum in yuan; anything else, a missing type included, is a percentage. So 10
 * with type "0" reads "10元", and 12.5 with type 1 reads "12.5%".
 */
function income(value: unknown, type: unknown): string {
  // Tested one by one because 0 is a real commission and must read "0元" or "0%", not "--".
  if (value === undefined || value === null || value === false || value === '') return '--'
  return `${value}${asNumber(type, NaN) === 0 ? '元' : '%'}`
}

/** Commissions on points that friends buy. `level` is empty until the service has told it. */
export function pointRules(level: Fields, givePoint: unknown): DealerRules {
  const name = '推荐佣金'
  // A reward of 20 goes into the middle part of `lead`, which stands out. With 0 or less the whole
  // sentence sits in the first part and the others stay empty, so joining the parts still gives a
  // full line.
  return {
    title: '分销权益说明',
    subtitle: '邀请有效用户后，系统自动结算对应奖励',
    tag: '实时结算',
    label: '邀请激励',
    lead:
      asNumber(givePoint) > 0
        ? ['每邀请 1 位好友，奖励 ', String(givePoint), ' 点算力']
        : ['每邀请 1 位好友，系统按规则发放推荐收益', '', ''],
    lines: ['好友购买积分套餐后，佣金自动计入账户', '支持一级、二级推荐收益，消费越高收益越高'],
    shares: [
      {
        title: '佣金规则',
        note: '根据推荐层级按比例返佣',
        levels: [
          { badge: first, value: income(level.first_income, level.type), name, text: '好友直接购买' },
          { badge: second, value: income(level.second_income, level.type), name, text: '间接推荐购买' },
        ],
      },
    ],
    start: {
      title: '邀请流程',
      note: '按流程完成即可开始结算',
      steps: [
        { title: '分享小程序', text: '给好友' },
        { title: '好友完成', text: '账号注册' },
        { title: '好友消费', text: '你赚佣金' },
      ],
    },
  }
}

/**
 * Only null and undefined become 0.
 */
const percent = (ratio: unknown) => `${ratio ?? 0}%`

/** Commissions on member cards, by the tenant's configuration. The custom edition may have ratios of its own. */
export function cardRules(rule: Fields): DealerRules {
  // The declared type keeps `levels` a pair; inferred from the literal, it would be an array of
  // any length.
  const shares: DealerRules['shares'] = [
    {
      title: '会员卡分成比例',
      note: '好友核销卡密后按比例返佣',
      levels: [
        { badge: first, value: percent(rule.first_ratio), name: '推荐佣金', text: '好友直接核销' },
        { badge: second, value: percent(rule.second_ratio), name: '推荐佣金', text: '间接推荐核销' },
      ],
    },
  ]
  // The OEM share is added after the general one, and only when enabled, so its missing ratios do
  // not show up as 0% for other tenants.
  if (asNumber(rule.oem_enabled) === 1)
    shares.push({
      title: 'OEM 定制版分成比例',
      note: 'OEM 定制版费用独立比例',
      levels: [
        { badge: first, value: percent(rule.oem_first_ratio), name: 'OEM佣金', text: '好友核销OEM卡' },
        { badge: second, value: percent(rule.oem_second_ratio), name: 'OEM佣金', text: '间接核销OEM卡' },
      ],
    })
  return {
    title: '会员卡密分成说明',
    subtitle: '购买会员卡密并核销，开通会员并同步获得分销资格',
    tag: '核销即会员',
    label: '准入门槛',
    lead: ['核销', '会员卡密', '后，自动开通会员，并同步成为分销员'],
    lines: [
      '购买卡密并核销 → 开通会员 + 获分销资格',
      '好友购买卡密并核销后，佣金自动计入账户，可提现',
      '支持一级、二级推荐收益，按分销池比例分配',
    ],
    shares,
    start: {
      title: '如何开始',
      note: '三步开启分销之旅',
      steps: [
        { title: '核销卡密', text: '开通会员并获分销资格' },
        { title: '分享小程序', text: '邀请好友注册' },
        { title: '好友核销卡密', text: '你赚佣金' },
      ],
    },
  }
}
