import { unlessBack } from '@/shell/otherApp'
import { phone, type WechatIdentity } from '@/shell/phone'

/** Asks WeChat who the user is, for pages that tie it to an account. */
export const askWechat = (): Promise<WechatIdentity> => unlessBack(phone.signInWithWechat())
