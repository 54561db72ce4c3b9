import { randomInt } from 'node:crypto'
import { asText, refuse, type Call, type PublicMethods, type ServiceMethods } from './service'
import { accountOfPhone, createAccount, latestAccount, openSession, type Account } from './state'
import { tenant } from './tenant'

function userRecord({ id, phone, email, nickname, avatar, level, points, productions }: Account) {
  const membership = level > 0 ? { is_vip: 1, expired_time: '2027-12-31 23:59:59' } : { is_vip: 0 }
  return { id, phone, email, nickname, avatar, level, points, productions, ...membership }
}

const ownTenant = { tenant_code: tenant.tenant_code, tenant_name: tenant.tenant_name }

/** What every way to sign in answers. */
export const loginResult = (account: Account) => ({
  token: openSession(account),
  user: userRecord(account),
  tenant: ownTenant,
})

/** New phone numbers that end in 8888 need it. */
export const inviteCode = 'DEMO2026'

function checkInvitation(phone: string, code: string) {
  if (phone.endsWith('8888') && !code) throw refuse(3001, '本站已开启邀请注册，请填写邀请码')
  if (code && code !== inviteCode) throw refuse(3002, '邀请码无效')
}

/** Signs in with phone and code. A new number gets an account. */
function signIn({ client, body, now }: Call) {
  const phone = asText(body.phone || body.mobile)
  const sent = client.codes.get(phone)
  if (!sent || sent.code !== asText(body.code)) return refuse(400, '验证码错误')
  if (sent.expiresAt < now) return refuse(400, '验证码已过期，请重新获取')
  const account = accountOfPhone(client, phone)
  if (!account) checkInvitation(phone, asText(body.invite_code))
  // The fixed code of the demonstration never runs out; every other one works once.
  if (sent.expiresAt !== Infinity) client.codes.delete(phone)
  return loginResult(account ?? createAccount(client, { phone }))
}

/** Stands for the one WeChat user of a client until they have an account. */
const wechatBindToken = 'wechat'

export const publicAccountMethods: PublicMethods = {
  'Tenant.SendCode': ({ client, body, now }) => {
    const phone = asText(body.phone || body.mobile)
    if (!/^1[3-9]\d{9}$/.test(phone)) return refuse(400, '请输入正确的手机号')
    if (client.codes.get(phone)?.expiresAt === Infinity) return {}
    const code = String(randomInt(100000, 1000000))
    client.codes.set(phone, { code, expiresAt: now + 5 * 60_000 })
    if (!client.name) console.log(`短信验证码 ${phone}: ${code}`)
    return {}
  },
  'Tenant.inviteCodeCheck': ({ body }) =>
    asText(body.invite_code) === inviteCode ? { valid: true } : { valid: false, msg: '邀请码无效' },
  'Tenant.Login': signIn,
  'Tenant.Register': signIn,
  'Tenant.BindWechatIdentity': (call) =>
    call.body.bind_token === wechatBindToken ? signIn(call) : refuse(400, '微信授权已失效，请重新授权'),
  // Every WeChat user of a client has the same account: the one that was made last.
  'Tenant.WxLogin': ({ client }) => {
    const account = latestAccount(client)
    return account ? loginResult(account) : { need_bind: 1, bind_token: wechatBindToken }
  },
  'Tenant.GetEmailLoginStatus': () => ({ enabled: 0 }),
  'Tenant.GetAppLoginConfig': () => ({ aliyun_auth_enabled: 0 }),
}

export const accountMethods: ServiceMethods = {
  'Tenant.Info': ({ account }) => ({ user: userRecord(account), tenant: ownTenant }),
  'Tenant.UpdateProfile': ({ account, body }) => {
    account.nickname = asText(body.nickname)
    account.avatar = asText(body.avatar)
    return {}
  },
  'Tenant.banNotice': () => ({ banned: false, reason: '', ticket_id: 0, unread: 0 }),
}
