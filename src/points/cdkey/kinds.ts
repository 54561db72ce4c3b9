import { askRecord } from '@/service/askService'
import { dialogs } from '@/shell/dialogs'
import { uiKit } from '@/utils/uiKit'
import { asNumber } from '@/utils/values'

interface CodeKind {
  title: string
  subtitle: string
  placeholder: string
  tip: string
  button: string
  /** What the user reads when nothing is typed in. */
  missing: string
  failure: string
  /** A code works once. Without an answer it may have done so, and the next try would be refused. */
  lost: { title: string; content: string }
  /** Resolves to what tells the user of the success. */
  send(code: string): Promise<() => void>
}

const options = { verb: 'post', timeout: 60_000 } as const

export const kinds: Record<'redeem' | 'verify', CodeKind> = {
  redeem: {
    title: '卡密兑换',
    subtitle: '输入兑换码，兑换对应的积分',
    placeholder: '请输入您的卡密兑换码',
    tip: '兑换码一经使用不可重复兑换',
    button: '确认兑换',
    missing: '请输入兑换码',
    failure: '兑换失败',
    lost: { title: '兑换结果未知', content: '网络中断，积分可能已到账。请先核对积分，没有增加再重试。' },
    async send(code) {
      const { points } = await askRecord('Tenant.RedeemCode', { code }, options)
      const content = `恭喜您获得 ${asNumber(points)} 积分`
      return () =>
        void dialogs.modal({ title: '兑换成功', content, showCancel: false, confirmText: '我知道了' })
    },
  },
  verify: {
    title: '卡密核销',
    subtitle: '核销后自动开通会员，并同步获得分销资格',
    placeholder: '请输入您的卡密号',
    tip: '卡密号区分大小写，请核对无误后再核销',
    button: '立即核销',
    missing: '请输入卡密号',
    failure: '核销失败',
    lost: { title: '核销结果未知', content: '网络中断，会员可能已开通。请先核对会员状态，没有开通再重试。' },
    async send(card_no) {
      await askRecord('MemberCard.redeem', { card_no }, options)
      return () => uiKit.toast('核销成功，已开通会员', 'success')
    },
  },
}
