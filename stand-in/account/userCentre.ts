/*
 * Lets users manage their own account: deletion with a cooling-off period, the WeChat link,
 * watermark and consent settings, and codes for points or membership. Settings are kept on the
 * account, whereas used codes are kept on the client, so a code redeemed by one account is spent
 * for the client's other accounts too.
 */
import { movePoints } from '../points/ledger'
import { grantMembership } from '../points/purchases'
import { asNumber, asText, dateText, refuse, type ServiceMethods } from '../service'
import { accountWith } from '../state'

const day = 86_400_000

/** What users decide about their own account. */
export const userCentreMethods: ServiceMethods = {
  'Tenant.DeleteAccount'({ account, now }) {
    // A second request is refused, so it cannot restart the cooling-off period.
    if (account.delete_status) return refuse(400, '您已申请注销，账号正处于冷静期')
    account.delete_status = 1
    account.delete_applied_at = dateText(now)
    return { delete_status: 1, delete_applied_at: account.delete_applied_at }
  },
  'Tenant.CancelDeleteAccount'({ account, now }) {
    if (!account.delete_status) return refuse(400, '没有进行中的注销申请')
    // The date text is parsed back into milliseconds. A request made on the 1st at noon can be
    // withdrawn up to noon on the 8th.
    if (Date.parse(account.delete_applied_at) + 7 * day < now) return refuse(400, '冷静期已结束，无法撤销')
    account.delete_status = 0
    account.delete_applied_at = ''
    return {}
  },

  /** The phone has one WeChat user. */
  'Tenant.BindWechat'({ client, account }) {
    const openid = 'wechat-user'
    // Binding again from the account that already holds the identity succeeds and changes nothing.
    const holder = accountWith(client, { openid })
    if (holder && holder !== account) return refuse(400, '该微信已绑定其他账号')
    account.openid = openid
    return {}
  },

  'Tenant.userWatermarkConfig': ({ account: { watermark } }) => ({
    ret: 200,
    data: { global_enabled: 1, user_enabled: watermark },
  }),
  'Tenant.userSaveWatermarkConfig'({ account, body }) {
    account.watermark = asNumber(body.enabled)
    return { ret: 200, data: { success: true } }
  },

  'Tenant.userConsentConfig': ({ account: { consent } }) => consent ?? { agreed: 0 },
  'Tenant.userSaveConsentConfig'({ account, body, now }) {
    const isAgreed = asNumber(body.agreed) === 1
    // Any value other than 1 withdraws the consent and drops its source and date; the config
    // method then answers agreed: 0.
    account.consent = isAgreed
      ? { agreed: 1, source: asText(body.source), agreed_at: dateText(now) }
      : undefined
    return {}
  },

  /** A code such as DEMO100 gives so many points. */
  'Tenant.RedeemCode'({ client, account, body }) {
    // Upper case comes first, so demo100 and DEMO100 count as the same used code.
    const code = asText(body.code).toUpperCase()
    // DEMO100 yields the text '100'. Without a match the empty array leaves number undefined,
    // which the next line refuses.
    const [, number] = /^DEMO(\d{1,4})$/.exec(code) ?? []
    if (!number) return refuse(400, '兑换码无效，请核对后重试')
    if (client.usedCodes.has(code)) return refuse(400, '该兑换码已被使用')
    client.usedCodes.add(code)
    movePoints(account, Number(number), { change_type: 'recharge', remark: `兑换码 ${code}` })
    return { points: Number(number) }
  },
  /** A card such as VIP001 gives a membership for a month. */
  'MemberCard.redeem'({ client, account, body }) {
    const card = asText(body.card_no)
    // Unlike the codes above, cards keep their case: VIP001 passes, vip001 does not.
    if (!/^VIP\d{3}$/.test(card)) return refuse(400, '卡密号无效，请核对后重试')
    if (client.usedCodes.has(card)) return refuse(400, '该卡密已被核销')
    client.usedCodes.add(card)
    grantMembership(account, 1)
    return {}
  },
}
