import { dialogs, layers } from '@/shell/dialogs'
import { ShellFailure } from '@/shell/failure'
import { type AppleIdentity, type CarrierResult, phone, type WechatIdentity } from '@/shell/phone'
import { useGlobalStore } from '@/utils/global'
import { pause } from '@/utils/pause'

/** Each app does what the user chooses for it. */
async function choose<Answer>(title: string, answers: Record<string, () => Answer | Promise<Answer>>) {
  const items = Object.keys(answers)
  const { open, ...loading } = layers.loading
  dialogs.hideLoading() // Another app would cover it.
  const index = await dialogs.actionSheet({ title, items })
  if (open) dialogs.showLoading(loading)
  if (index < 0) throw new ShellFailure('phone', 'cancel')
  return answers[items[index]!]!()
}
const fail = (reason: string, code: number) => () => {
  throw new ShellFailure('phone', reason, code, { from: '演示' })
}
const after = (seconds: number) => pause(seconds * 1000)

/** From now on the browser has WeChat, Apple's sign-in and a carrier, like an iPhone with the app. */
export function pretendPhone() {
  useGlobalStore().GLOBAL.isIOS = true
  phone.hasWechat = () => true
  phone.signInWithWechat = () =>
    choose<WechatIdentity>('微信', {
      同意授权: () => ({ code: 'demonstration' }),
      '20 秒后才同意': async () => {
        await after(20)
        return { code: 'demonstration' }
      },
      拒绝: fail('cancel', -2),
      没有凭证: () => ({}),
      未安装: fail('not installed', -10),
      版本过低: fail('outdated', -11),
      配置缺失: fail('not configured', -7),
      不可用: fail('not available', -100),
    })

  phone.signInServices = () =>
    choose('手机的登录服务', {
      有苹果登录: () => ['weixin', 'apple'],
      没有苹果登录: () => ['weixin'],
      初始化失败: fail('not ready', 1000),
    })
  phone.signInWithApple = () =>
    choose<AppleIdentity>('苹果', {
      同意: () => ({ identityToken: 'demonstration', openid: 'demonstration', user: { name: '林小满' } }),
      取消登录: fail('cancel', 1001),
      没有凭证: () => ({ identityToken: '', openid: 'demonstration' }),
      失败: fail('unknown', 1000),
    })

  phone.carrierLogin = {
    setAuthSDKInfo: (_, done) => done(),
    checkEnvAvailable: (_, done) => done({ resultCode: '600000' }),
    async getLoginToken(_timeout, _look, onResult) {
      onResult({ resultCode: '600001' })
      const closed = (): CarrierResult => ({ resultCode: '700000' })
      const result = await choose<CarrierResult>('本机号码一键登录', {
        '138 0013 8000 登录': () => ({ resultCode: '600000', token: '13800138000' }),
        号码校验失败: () => ({ resultCode: '600000', token: 'unknown' }),
        没有凭证: () => ({ resultCode: '600000' }),
        运营商没有回应: () => ({ resultCode: '600015', msg: 'timeout' }),
        其他登录方式: closed,
      }).catch(closed)
      onResult(result)
    },
    quitLoginPage: () => undefined,
  }
}
