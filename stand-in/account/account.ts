/*
 * Turns a stored account into the user record that the app receives, and wraps that record with a
 * session token and the tenant's names for a sign-in. The record is built afresh for each answer,
 * so a changed profile shows in the next one.
 */
import { commissionsOf } from '../points/commissions'
import { asText, type ServiceMethods } from '../service'
import { openSession, type Account } from '../state'
import { tenant } from '../tenant'

export function userRecord(account: Account) {
  const { id, phone, email, openid, nickname, avatar, level, points, productions } = account
  const { delete_status, delete_applied_at, memberUntil } = account
  // memberUntil counts milliseconds, the answer whole seconds: 1800000000999 becomes 1800000000.
  // At level 0 expired_time is left out altogether.
  const membership = level > 0 ? { is_vip: 1, expired_time: Math.floor(memberUntil / 1000) } : { is_vip: 0 }
  const deletion = { delete_status, delete_applied_at }
  return {
    id,
    phone,
    email,
    openid,
    nickname,
    avatar,
    level,
    points,
    productions,
    parent_name: account.inviter?.nickname ?? '',
    ...commissionsOf(account),
    ...membership,
    ...deletion,
  }
}

const ownTenant = { tenant_code: tenant.tenant_code, tenant_name: tenant.tenant_name }

/** What every way to sign in answers. */
export const loginResult = (account: Account) => ({
  token: openSession(account),
  user: userRecord(account),
  tenant: ownTenant,
})

export const accountMethods: ServiceMethods = {
  'Tenant.Info': ({ account }) => ({ user: userRecord(account), tenant: ownTenant }),
  'Tenant.UpdateProfile': ({ account, body }) => {
    // Both fields are overwritten on each call, so a request that changes one has to repeat the
    // other.
    account.nickname = asText(body.nickname)
    account.avatar = asText(body.avatar)
    return {}
  },
}
