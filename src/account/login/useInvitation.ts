import { ref, watch } from 'vue'
import { apiClient, ApiError } from '@/service/http'
import { siteConfig } from '@/utils/site'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText } from '@/utils/values'
import { loginTimeout } from './login'

const codeLength = 8

/** People paste codes with blanks and hyphens. */
const normaliseInviteCode = (text: string) => text.replace(/[\s_-]/g, '').toUpperCase()

const hints: Record<number, string> = {
  3001: '请输入邀请码（必填）',
  3002: '邀请码无效，请重新输入',
  3003: '该邀请码已被使用，请换一个',
  3004: '该邀请码已失效，请换一个',
}
/** With these refusals, the same code will not help again. */
const isUseless = (refusal: number) => [3002, 3003, 3004].includes(refusal)

/** Why a login failed: the service's own code, and what the user reads. */
export function readRefusal(error: unknown) {
  const { code, msg } = asRecord(error instanceof ApiError ? error.data : undefined)
  return { refusal: asNumber(code), msg: asText(msg), text: asText(msg) || (error as Error).message }
}

/** The invitation code that some tenants ask new users for. */
export function useInvitation() {
  const isRequired = ref(false)
  const code = ref('')
  const hint = ref('请输入邀请码')
  const notice = ref('本站已开启邀请注册：首次登录的新用户需填写邀请码，老用户直接登录即可')
  const isVerifying = ref(false)

  watch(code, (text) => (code.value = normaliseInviteCode(text).slice(0, codeLength)), { flush: 'sync' })

  const codeToSend = () => (isRequired.value ? code.value : '')

  async function loadPolicy() {
    const tenant = { tenant_code: siteConfig.tenantCode() }
    const policy = await apiClient
      .get('Content.getRegisterPolicy', tenant, { silent: true })
      .catch(() => undefined)
    isRequired.value = asNumber(policy?.data?.invite_required) === 1
    notice.value = asText(policy?.data?.hint) || notice.value
  }

  /** Resolves to whether the service accepts the code. The user reads why not. */
  async function verify(): Promise<boolean> {
    if (isVerifying.value) return false
    const problem = code.value ? '邀请码为 8 位，请检查是否输入完整' : '请输入邀请码'
    if (code.value.length !== codeLength) {
      uiKit.toast(problem)
      return false
    }
    isVerifying.value = true
    uiKit.loading('验证中...')
    try {
      const body = { invite_code: code.value, tenant_code: siteConfig.tenantCode() }
      const { data } = await apiClient.post('Tenant.inviteCodeCheck', body, {
        silent: true,
        timeout: loginTimeout,
      })
      if (data?.valid) return true
      uiKit.toast(asText(data?.msg) || '邀请码无效，请核对后重试')
    } catch (error) {
      const { refusal, msg, text } = readRefusal(error)
      if (isUseless(refusal)) {
        code.value = ''
        hint.value = msg || '邀请码不可用，请换一个'
      }
      uiKit.toast(text || '验证失败，请重试')
    } finally {
      uiKit.hideLoading()
      isVerifying.value = false
    }
    return false
  }

  /** Whether a login failed for want of a valid code. The user then reads it and is asked for one. */
  function isRefused(error: unknown): boolean {
    const { refusal, text } = readRefusal(error)
    if (!hints[refusal] && !text.includes('邀请码')) return false
    isRequired.value = true
    hint.value = hints[refusal] ?? hint.value
    if (isUseless(refusal)) code.value = ''
    uiKit.toast(text || '请填写邀请码')
    return true
  }

  return { isRequired, code, hint, notice, isVerifying, codeToSend, loadPolicy, verify, isRefused }
}
