/*
 * Holds the withdrawal rules as a table and turns it into labelled texts for one tenant.
 * `rulesFor` first drops the rules whose condition fails, then writes the rest with the same
 * settings. The order of the table is the order on the page.
 */
import { yuan } from '../parts/yuan'
import type { WithdrawalSettings } from './withdrawalSettings'

interface Rule {
  label: string
  /** Without it, the rule always holds. */
  holds?: (settings: WithdrawalSettings) => unknown
  /** Line breaks begin paragraphs. */
  text: (settings: WithdrawalSettings) => string
}

/**
 * Settings may be texts, hence `Number`. Up to 0.01, the smallest sum there is, counts as no
 * minimum, so 0 and 0.01 read alike.
 */
const hasMinimum = ({ min_withdrawal }: WithdrawalSettings) => Number(min_withdrawal) > 0.01

const rules: Rule[] = [
  {
    label: '提现门槛',
    // Only the absence of a minimum is mentioned; where there is one, the sentence just ends
    // earlier.
    text: (settings) =>
      `账户有可提现余额即可申请提现${hasMinimum(settings) ? '' : '，无最低金额限制'}。` +
      `单笔提现金额最高 ¥${settings.max_withdrawal} 元。` +
      '可提现余额为分销佣金收入，并非用户充值的本金。',
  },
  {
    label: '实名认证要求',
    // Judged by truthiness, not as a number: the text "0" still shows this rule, while the number
    // 0 hides it.
    holds: ({ require_real_name }) => require_real_name,
    text: () =>
      '提现前需完成实名认证。请先在「个人中心 - 账户设置」中完成认证，再申请提现；未完成实名认证的用户无法提现。',
  },
  {
    label: '有效订单要求',
    // Compared as a number, so "0" hides the rule, as does a missing value, which becomes NaN.
    holds: ({ min_valid_orders }) => Number(min_valid_orders) > 0,
    text: ({ min_valid_orders }) =>
      `需完成至少 ${min_valid_orders} 笔有效分销订单（即好友通过您的推广链接成功购买并完成支付的订单）后才可提现。` +
      '有效订单以平台审核确认为准。',
  },
  {
    label: '佣金锁定期',
    holds: ({ commission_lock_days }) => Number(commission_lock_days) > 0,
    text: ({ commission_lock_days }) =>
      `最新获得的佣金需锁定 ${commission_lock_days} 天后才可提现。` +
      '锁定期间佣金显示为“锁定中”，期满后自动转为可提现余额。此规则用于防范恶意退款。',
  },
  {
    label: '分销员天数要求',
    holds: ({ min_dealer_days }) => Number(min_dealer_days) > 0,
    text: ({ min_dealer_days }) =>
      `成为分销员需满 ${min_dealer_days} 天后才可提现。期间可正常推广并获得佣金，期满后即可申请提现。`,
  },
  {
    label: '提现次数限制',
    // Has no condition, so the limit is printed whatever it is.
    text: ({ daily_withdrawal_limit }) =>
      `每位分销员每日限提 ${daily_withdrawal_limit} 次。` +
      '超出次数的申请请于次日再提交，建议合理安排提现，以节省手续费。',
  },
  {
    label: '提现时间',
    // The no-break spaces keep the opening hours together on one line.
    text: () =>
      '每天 24 小时均可提交提现申请。平台于工作日 9:00\u00a0-\u00a018:00 审核，非工作日提交的申请顺延至下一个工作日处理。',
  },
  {
    label: '到账时间',
    text: () => '审核通过后，款项即时到达您的微信零钱。如遇微信支付系统维护等情况，最迟 1 个工作日内到账。',
  },
  {
    label: '提现流程',
    text: () =>
      '提交提现申请 → 平台审核提现资格及订单真实性 → 审核通过后，由微信支付商家转账至您的微信零钱。' +
      '未通过的申请会退回并说明原因，修改后可重新提交。',
  },
  {
    label: '手续费说明',
    // Without a fee the rule and its sum disappear. The example uses ¥100 because the percentage
    // is then also the fee in yuan: 5 gives 5.00 and leaves 95.00.
    holds: ({ withdrawal_fee }) => Number(withdrawal_fee) > 0,
    text: ({ withdrawal_fee: fee }) =>
      `按提现金额的 ${fee}% 收取平台手续费，用于支付微信支付通道费用及平台运营成本。` +
      `实际到账金额 = 提现金额 × (1 - ${fee}%)。` +
      `例如：提现 ¥100.00，手续费 ¥${yuan(fee)}，实际到账 ¥${yuan(100 * (1 - Number(fee) / 100))}。`,
  },
  {
    label: '资金来源说明',
    text: () =>
      '可提现余额来自好友通过您的推广链接消费所产生的佣金，订单有效并完成后计入账户。' +
      '该余额并非用户充值的款项，平台不提供充值提现服务。',
  },
  {
    label: '重要注意事项',
    // Each point becomes a paragraph of its own through the line break.
    text: () =>
      [
        '1. 请上传清晰有效的微信收款码，否则可能导致打款失败。',
        '2. 提现申请审核通过后无法撤销。',
        '3. 可提现余额为分销佣金，并非充值本金。',
        '4. 如有虚假订单等违规行为，平台有权冻结账户并追回已打款项。',
        '5. 收款微信须为本人账号，并已用本人姓名完成实名认证。',
        '6. 如有疑问，请联系在线客服。',
      ].join('\n'),
  },
]

/** What holds for this tenant's dealers, in its order. */
export const rulesFor = (settings: WithdrawalSettings) =>
  rules
    .filter(({ holds }) => !holds || holds(settings))
    .map(({ label, text }) => ({ label, text: text(settings) }))
