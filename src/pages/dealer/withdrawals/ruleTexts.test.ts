/*
 * Checks how a setting is picked from the tenant's configuration and the service's answer, and
 * which rules follow from the settings. The second part runs both modules together, from raw
 * configuration to the finished text.
 */
import { describe, expect, it } from 'vitest'
import { rulesFor } from './ruleTexts'
import { withdrawalSettings } from './withdrawalSettings'

// A 0 from the tenant gives way for the fee and the daily limit, but counts for the minimum, where
// it means that there is none. An empty text counts as not set.
describe('a setting', () => {
  it.each([
    { when: 'nobody has set it', name: 'max_withdrawal', is: 50_000 },
    { when: 'both have', config: 100, told: 200, name: 'max_withdrawal', is: 100 },
    { when: 'the tenant has written 0', config: 0, told: '2', name: 'withdrawal_fee', is: '2' },
    { when: 'both say 0', config: 0, told: 0, name: 'daily_withdrawal_limit', is: 3 },
    { when: 'it is 0 as a text', config: '0', told: 5, name: 'require_real_name', is: '0' },
    { when: 'there is to be no minimum', config: 0, told: 10, name: 'min_withdrawal', is: 0 },
    {
      when: 'only the service tells a minimum',
      config: '',
      told: '10.00',
      name: 'min_withdrawal',
      is: '10.00',
    },
    { when: 'nobody has set a minimum', name: 'min_withdrawal', is: 0.01 },
  ] as const)('$name is $is when $when', ({ name, is, ...values }) => {
    // Cases leave out what nobody has set; the defaults give each case both keys.
    const { config, told } = { config: undefined, told: undefined, ...values }
    // `toBe` also checks the type: "10.00" has to stay a text.
    expect(withdrawalSettings({ [name]: config }, { [name]: told })[name]).toBe(is)
  })
})

describe('the rules for withdrawals', () => {
  const always = [
    '提现门槛',
    '提现次数限制',
    '提现时间',
    '到账时间',
    '提现流程',
    '资金来源说明',
    '重要注意事项',
  ]
  // The threshold comes first, and the conditional rules are put between it and the other six.
  const [threshold, ...usual] = always
  // The fee goes after the first five labels, right behind the withdrawal process.
  const withFee = [...always.slice(0, 5), '手续费说明', ...always.slice(5)]

  // `says` is a fragment that may span two sentences: "即可申请提现。单笔" proves that nothing about a
  // missing minimum stands between them. A fee of 0.6 leaves 100 × 0.994, shown as 99.40.
  it.each([
    {
      when: 'nothing is set',
      config: {},
      labels: always,
      says: '，无最低金额限制。单笔提现金额最高 ¥50000 元。',
    },
    {
      when: 'there is a minimum',
      config: { min_withdrawal: 10 },
      labels: always,
      says: '即可申请提现。单笔',
    },
    {
      when: 'there is a fee',
      config: { withdrawal_fee: 5 },
      labels: withFee,
      says: '× (1 - 5%)。例如：提现 ¥100.00，手续费 ¥5.00，实际到账 ¥95.00。',
    },
    {
      when: 'all is set, in part as text',
      config: {
        require_real_name: '0',
        min_valid_orders: '3',
        commission_lock_days: 7,
        min_dealer_days: 30,
        withdrawal_fee: '0.6',
      },
      labels: [
        threshold,
        '实名认证要求',
        '有效订单要求',
        '佣金锁定期',
        '分销员天数要求',
        ...usual.slice(0, 4),
        '手续费说明',
        ...usual.slice(4),
      ],
      says: '手续费 ¥0.60，实际到账 ¥99.40。',
    },
  ])('when $when', ({ config, labels, says }) => {
    // The service tells nothing here, so configuration and defaults decide alone.
    const rules = rulesFor(withdrawalSettings(config, {}))
    // Compares the whole list, so order and absence are checked too.
    expect(rules.map(({ label }) => label)).toEqual(labels)
    expect(rules.map(({ text }) => text).join('\n')).toContain(says)
  })
})
