import { randomBytes, randomInt } from 'node:crypto'
import { sample } from '../samples'
import { asNumber, asText, refuse, type Call, type PublicMethods, type ServiceMethods } from '../service'
import { accountWith, accountWithId, createAccount, openSession, type Account, type Client } from '../state'
import { loginResult, userRecord } from './account'

/** New phone numbers that end in 8888 need it, and everybody new where the tenant demands it. */
export const inviteCode = 'DEMO2026'

const mustBeInvited = ({ tenant }: Client) => tenant.invite_required === 1

function checkInvitation({ client, body }: Call) {
  const code = asText(body.invite_code)
  const isRequired = mustBeInvited(client) || asText(body.phone).endsWith('8888')
  if (isRequired && !code) throw refuse(3001, '本站已开启邀请注册，请填写邀请码')
  if (code && code !== inviteCode) throw refuse(3002, '邀请码无效')
}

/** `address` is a phone number or an e-mail address. */
function sendCode({ client, now }: Call, address: string) {
  if (client.codes.get(address)?.expiresAt === Infinity) return {}
  const code = String(randomInt(100000, 1000000))
  client.codes.set(address, { code, expiresAt: now + 5 * 60_000 })
  if (!client.name) console.log(`验证码 ${address}: ${code}`)
  return {}
}

/** Returns what uses the code up. */
function checkCode({ client, body, now }: Call, address: string) {
  const sent = client.codes.get(address)
  if (!sent || sent.code !== asText(body.code)) throw refuse(400, '验证码错误')
  if (sent.expiresAt < now) throw refuse(400, '验证码已过期，请重新获取')
  // The fixed code of the demonstration never runs out; every other one works once.
  return () => void (sent.expiresAt !== Infinity && client.codes.delete(address))
}

const phoneIn = ({ body }: Call) => asText(body.phone || body.mobile)

/** Opens an account. The user whose link has led here becomes its inviter. */
const newcomer = ({ client, body }: Call, given: Partial<Account>) =>
  createAccount(client, { inviter: accountWithId(asNumber(body.pid)), ...given })

/** A new number gets an account. `identity` is joined to it. */
function signInWithPhone(call: Call, identity: Partial<Account> = {}) {
  const phone = phoneIn(call)
  const useCode = checkCode(call, phone)
  let account = accountWith(call.client, { phone })
  if (!account) {
    checkInvitation(call)
    account = newcomer(call, { phone, password: asText(call.body.password) })
  }
  useCode()
  return loginResult(Object.assign(account, identity))
}

/** The one WeChat and the one Apple user of each client, by the token that stands for them until they have an account. */
const identities: Record<string, Partial<Account>> = {
  wechat: { openid: 'wechat-user' },
  apple: { appleId: 'apple-user' },
}

function signInAs(name: string, { client }: Call) {
  const account = accountWith(client, identities[name]!)
  return account ? loginResult(account) : { need_bind: 1, bind_token: name }
}

/** Milliseconds until somebody has scanned the code. */
const scanTime = 6000

export const signInMethods: PublicMethods = {
  'Tenant.SendCode': (call) =>
    /^1[3-9]\d{9}$/.test(phoneIn(call)) ? sendCode(call, phoneIn(call)) : refuse(400, '请输入正确的手机号'),
  'Tenant.inviteCodeCheck': ({ body }) =>
    asText(body.invite_code) === inviteCode ? { valid: true } : { valid: false, msg: '邀请码无效' },
  'Content.getRegisterPolicy': ({ client }) => ({ invite_required: Number(mustBeInvited(client)), hint: '' }),
  'Tenant.Login': (call) => signInWithPhone(call),
  'Tenant.Register': (call) => signInWithPhone(call),
  'Tenant.RegisterByUsername'(call) {
    const username = asText(call.body.username)
    if (accountWith(call.client, { username })) return refuse(400, '用户名已被注册')
    checkInvitation(call)
    const password = asText(call.body.password)
    return loginResult(newcomer(call, { username, password, phone: '', nickname: username }))
  },
  'User/changePassword'(call) {
    const account = accountWith(call.client, { phone: phoneIn(call) })
    if (!account) return refuse(400, '该手机号未注册')
    checkCode(call, account.phone)()
    account.password = asText(call.body.password)
    return {}
  },

  'Tenant.GetEmailLoginStatus': ({ client }) => ({ enabled: client.tenant.email_login_enabled ?? 0 }),
  'Tenant.SendEmailCode': (call) => sendCode(call, asText(call.body.email)),
  'Tenant.EmailLogin'({ client, body }) {
    const account = accountWith(client, { email: asText(body.email) })
    if (!account) return { need_register: 1 }
    return account.password === asText(body.password) ? loginResult(account) : refuse(400, '邮箱或密码错误')
  },
  'Tenant.EmailRegister'(call) {
    const email = asText(call.body.email)
    if (accountWith(call.client, { email })) return refuse(400, '该邮箱已注册，请直接登录')
    checkCode(call, email)()
    const password = asText(call.body.password)
    return loginResult(newcomer(call, { email, password, phone: '', nickname: email }))
  },

  'Tenant.GetAppLoginConfig': ({ client }) => ({
    aliyun_auth_enabled: client.tenant.aliyun_auth_enabled ?? 0,
    aliyun_auth_sdk_key: 'demonstration',
    aliyun_auth_sdk_key_ios: '',
  }),
  /** The token of a pretended carrier is the number itself. */
  'Tenant.AliyunMobileAuth'(call) {
    const phone = asText(call.body.access_token)
    if (!/^1[3-9]\d{9}$/.test(phone)) return refuse(400, '本机号码校验失败，请使用短信验证码登录')
    return loginResult(accountWith(call.client, { phone }) ?? newcomer(call, { phone }))
  },

  'Tenant.WxLogin': (call) => signInAs('wechat', call),
  'Tenant.AppleLogin': (call) => signInAs('apple', call),
  'Tenant.BindWechatIdentity'(call) {
    const identity = identities[asText(call.body.bind_token)]
    return identity ? signInWithPhone(call, identity) : refuse(400, '授权已失效，请重新授权')
  },

  /** WeChat's page would ask the user first. This one sends them straight back. */
  'Tenant.WxOaLoginUrl': ({ site }) => ({
    wx_url: `${site}/h5/?code=${randomBytes(8).toString('hex')}&state=official#/pages/user/mobile-auth`,
  }),
  'Tenant.WxOaCheckLogin'({ client, body }) {
    if (asText(body.state) !== 'official') return refuse(400, '授权已失效，请重新授权')
    const account =
      accountWith(client, identities.wechat!) ?? createAccount(client, { phone: '', ...identities.wechat })
    return { status: 'success', user: { ...userRecord(account), token: openSession(account) } }
  },
  'Tenant.GetMiniappLoginQrcode': ({ now }) => ({
    qrcode_url: sample('sign-in-code.svg'),
    scene_id: String(Math.round(now)),
  }),
  'Tenant.CheckMiniappLoginStatus'({ client, body, now }) {
    if (now < Number(body.scene_id) + scanTime) return { status: 'pending', logged_in: false }
    const account =
      accountWith(client, identities.wechat!) ?? createAccount(client, { phone: '', ...identities.wechat })
    return { status: 'success', logged_in: true, token: openSession(account) }
  },
}

export const phoneBindingMethods: ServiceMethods = {
  /** Another account gives its number away only when the user insists. */
  'Tenant.BindMobile'(call) {
    const { client, account, body } = call
    const phone = phoneIn(call)
    const useCode = checkCode(call, phone)
    const holder = accountWith(client, { phone })
    if (holder && holder !== account) {
      if (!body.force) return { occupied: true, msg: '该手机号已绑定其他账号，是否改为绑定到当前账号？' }
      holder.phone = ''
    }
    useCode()
    account.phone = phone
    return { success: true, token: openSession(account) }
  },
}
