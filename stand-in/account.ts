import { randomInt } from 'node:crypto'
import { asText, refuse, type Call, type PublicMethods, type ServiceMethods } from './service'
import { accountOfPhone, createAccount, openSession, type Account } from './state'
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

/** Signs in with phone and code. A new number gets an account. */
function signIn({ client, body, now }: Call) {
  const phone = asText(body.phone || body.mobile)
  const sent = client.codes.get(phone)
  if (!sent || sent.code !== asText(body.code)) return refuse(400, '验证码错误')
  if (sent.expiresAt < now) return refuse(400, '验证码已过期，请重新获取')
  // The fixed code of the demonstration never runs out; every other one works once.
  if (sent.expiresAt !== Infinity) client.codes.delete(phone)
  return loginResult(accountOfPhone(client, phone) ?? createAccount(client, { phone }))
}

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
  'Tenant.Login': signIn,
  'Tenant.Register': signIn,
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
  'Tenant.messageUnreadTotal': () => ({ feedback: 0, ban: 0, total: 0 }),
  'Tenant.banNotice': () => ({ banned: false, reason: '', ticket_id: 0, unread: 0 }),
}
