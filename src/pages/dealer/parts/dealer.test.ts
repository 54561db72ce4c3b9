/*
 * Checks the pure helpers behind the dealer pages: money, the membership tile, the rule texts and
 * the reading of a team member. Values come as numbers, texts, null or not at all, because the
 * helpers must cope with each of these.
 */
import { describe, expect, it } from 'vitest'
import { readMember } from './member'
import { cardTile } from './memberCard'
import { cardRules, pointRules } from './rules'
import { yuan } from './yuan'

// 0.125 is exact in binary and rounds up, while 1.005 is stored slightly below its decimal value
// and so rounds down. Zero is an amount; only a missing or unreadable one reads "--".
it.each([
  [12.5, '12.50'],
  ['0.00', '0.00'],
  [0.125, '0.13'],
  [1.005, '1.00'],
  ['--', '--'],
  [null, '--'],
])('%j yuan read %s', (amount, text) => expect(yuan(amount)).toBe(text))

describe('the member card tile', () => {
  // Used by an active and by a lapsed membership: the date alone makes nobody a member.
  const vip_expire_at = '2025-03-01 12:00:00'
  it.each([
    { status: { is_vip: '1', vip_expire_at }, title: '★ VIP会员', text: '到期\n2025-03-01' },
    { status: { is_vip: true, vip_expire_at: 1740800000 }, title: '★ VIP会员', text: '到期\n2025-03-01' },
    { status: { is_vip: 1, vip_source: 'oem' }, title: '★ OEM会员', text: '到期\n' },
    { status: { is_vip: 0, vip_expire_at }, title: '卡密核销', text: '已到期，点击续费' },
    { status: {}, title: '卡密核销', text: '开通会员·\u2060获分销资格' },
  ])('says "$title" for $status', ({ status, ...words }) => expect(cardTile(status)).toMatchObject(words))
})

describe('the rules name', () => {
  // Flattens to first level, second level, share by share, so an OEM share adds its two values at
  // the end.
  const valuesIn = ({ shares }: ReturnType<typeof pointRules>) =>
    shares.flatMap(({ levels }) => levels.map(({ value }) => value))

  it.each([
    { of: 'yuan', level: { type: '0', first_income: 10, second_income: 0 }, values: ['10元', '0元'] },
    { of: 'percent', level: { type: 1, first_income: 12.5, second_income: '' }, values: ['12.5%', '--'] },
    { of: 'nothing before the answer', level: {}, values: ['--', '--'] },
  ])('commissions of $of', ({ level, values }) => expect(valuesIn(pointRules(level, 0))).toEqual(values))

  // Missing ratios read "0%" here, unlike missing commissions above, which read "--".
  it.each([
    { rule: {}, values: ['0%', '0%'] },
    {
      rule: { first_ratio: 20, oem_enabled: '1', oem_first_ratio: 25 },
      values: ['20%', '0%', '25%', '0%'],
    },
  ])('for member cards with $rule: $values', ({ rule, values }) =>
    expect(valuesIn(cardRules(rule))).toEqual(values),
  )

  // Joined, because the sentence is split in three for display.
  it.each([
    [20, '每邀请 1 位好友，奖励 20 点算力'],
    [-1, '每邀请 1 位好友，系统按规则发放推荐收益'],
  ])('a reward of %d points', (points, line) => expect(pointRules({}, points).lead.join('')).toBe(line))
})

it('a member stands on the levels that lead to the user, with all that they have brought', () => {
  const row = {
    first_uid: '42',
    second_uid: 7,
    first_vip_contribute: '1.5',
    first_point_contribute: 2,
    second_vip_contribute: null,
    second_point_contribute: '0.25',
  }
  // "42" matches 42 as a number, 7 does not; 1.5 + 2 + 0 + 0.25 makes 3.75.
  expect(readMember(row, 42)).toMatchObject({ levels: ['一级'], earned: '3.75', nickname: '用户' })
  // Without an own id no level may match, even on an empty row.
  expect(readMember({}, undefined).levels).toEqual([])
})
