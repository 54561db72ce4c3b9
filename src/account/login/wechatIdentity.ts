import { ShellFailure } from '@/shell/failure'
import { phone, type WechatIdentity } from '@/shell/phone'

const patience = 15_000

/** Asks WeChat who the user is, for pages that tie it to an account. WeChat may never answer; this gives up then. */
export function askWechat(): Promise<WechatIdentity> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(reject, patience, new ShellFailure('signInWithWechat', 'timeout'))
  })
  return Promise.race([phone.signInWithWechat(), tooLate]).finally(() => clearTimeout(timer))
}
