import { onScopeDispose, ref } from 'vue'
import { apiClient } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useWebConfigStore } from '@/service/tenant/webconfig'
import { device } from '@/shell/device'
import { type CarrierResult, phone } from '@/shell/phone'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText } from '@/utils/values'
import { requestLogin } from './login'
import type { LoginFlow, LoginOptions } from './useLoginFlow'

const pause = () => new Promise<void>((resolve) => setTimeout(resolve, 300))
const failed = '一键登录失败，请使用短信验证码登录'

/**
 * One-click login with the number that the carrier knows, on phones that have it. A page offers a button for `open`
 * while `isReady`; or the carrier's page opens by itself, if `opensItself` still agrees by then.
 */
export function useCarrierLogin(login: LoginFlow, opensItself = () => false, options: LoginOptions = {}) {
  const carrier = phone.carrierLogin
  const isReady = ref(false)
  let hasLeft = false

  async function prepare() {
    if (!carrier) return
    try {
      const key = await fetchKey()
      if (!key) return
      await handOver(key)
      const { resultCode, msg } = await new Promise<CarrierResult>((resolve) =>
        carrier.checkEnvAvailable(2, resolve),
      )
      if (resultCode === '600017') console.warn('[一键登录] 插件无法识别密钥', device.info().platform, msg)
      else if (resultCode !== '600000') console.warn('[一键登录] 环境不支持，降级为验证码登录', resultCode)
      isReady.value = resultCode === '600000'
    } catch (error) {
      console.warn('[一键登录] 初始化失败，降级为验证码登录', error)
    }
    if (!isReady.value) return
    await pause()
    if (!hasLeft && opensItself()) open()
  }

  /** The plug-in does not always say that it has taken the key. */
  async function handOver(key: string) {
    const taken = new Promise<void>((resolve) => carrier!.setAuthSDKInfo(key, resolve))
    await Promise.race([taken, pause()]).catch((error) => {
      console.warn('[一键登录] 密钥未被接受', error)
      return pause()
    })
  }

  function open() {
    const close = () => carrier?.quitLoginPage()
    const onResult = ({ resultCode, token, msg }: CarrierResult) => {
      if (hasLeft || resultCode === '600001') return // The carrier's page has opened.
      close()
      if (resultCode === '600000') return token ? signIn(token) : uiKit.toast(failed)
      // With a 7, the user has closed it or chosen another way.
      if (!resultCode.startsWith('7')) console.warn('[一键登录] 获取 Token 失败', resultCode, msg)
    }
    carrier?.getLoginToken(
      5000,
      look(),
      onResult,
      ({ resultCode }) => resultCode === '700001' && close(),
      ({ widgetId }) => widgetId === 'close' && close(),
    )
  }

  function signIn(access_token: string) {
    void login.run(
      () => requestLogin('Tenant.AliyunMobileAuth', { access_token }),
      (error) => showFailure(error, failed),
      options,
    )
  }

  onScopeDispose(() => {
    hasLeft = true
    if (isReady.value) carrier?.quitLoginPage()
  })
  void prepare()
  return { isReady, open }
}

/** For the plug-in only: never shown, logged or stored. Empty where the tenant does not offer the login. */
async function fetchKey(): Promise<string> {
  const { data } = await apiClient.get('Tenant.GetAppLoginConfig', { tenant_code: siteConfig.tenantCode() })
  const { aliyun_auth_enabled, aliyun_auth_sdk_key, aliyun_auth_sdk_key_ios } = asRecord(data)
  const key = asText(aliyun_auth_sdk_key)
  if (!asNumber(aliyun_auth_enabled) || !key) return ''
  return (device.info().platform === 'ios' && asText(aliyun_auth_sdk_key_ios)) || key
}

/** How the carrier's page looks. */
function look() {
  const { logo_url, agreement_url, privacy_url } = useWebConfigStore().WEBCONFIG ?? {}
  return {
    isHiddenLogo: false,
    logoImgPath: logo_url ?? '',
    sloganText: '登录即代表同意服务协议与隐私政策',
    privacyOne: ['《用户协议》', agreement_url ?? ''],
    privacyTwo: ['《隐私政策》', privacy_url ?? ''],
  }
}
