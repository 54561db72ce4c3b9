/*
 * Sends a phone number with its code to the service and keeps the user store in step with the
 * answer. bind checks the fields and hands a snapshot of them to submit, which ends in succeed, in
 * tellFailure, or in a question about an occupied number and a second, forced round. isBusy keeps
 * out another binding while a request runs, and the token read beforehand tells whether the answer
 * still belongs to the same session.
 */
import { onScopeDispose, reactive, ref } from 'vue'
import { apiClient, ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { uiKit } from '@/utils/uiKit'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'
import { isMobileNumber, loginTimeout, secondsInMonth, sendSmsCode } from './login'
import { useSmsCode } from './useSmsCode'

/** Binds a phone number to the user's account. `finish` gets what the service has said about it. */
export function usePhoneBinding(finish: (text: string) => void, phone = ref('')) {
  const user = useUserStore()
  const code = ref('')
  const isBusy = ref(false)
  const codeButton = reactive(useSmsCode({ unit: 's' }))
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))

  function getCode() {
    void codeButton.send(
      () => sendSmsCode(phone.value),
      (error) => {
        console.error('发送验证码失败:', error)
        uiKit.toast('发送失败，请重试')
      },
    )
  }

  function bind() {
    if (!phone.value || !code.value) return uiKit.toast('请填写完整信息')
    if (!isMobileNumber(phone.value)) return uiKit.toast('请输入正确的手机号')
    if (!isBusy.value) void submit({ phone: phone.value, code: code.value })
  }

  async function submit(account: { phone: string; code: string }, force?: 1) {
    const token = user.getToken()
    // Set before the first await, so a second tap in the same moment already stops at the check in
    // bind.
    isBusy.value = true
    try {
      const answer = await requestBinding({ ...account, force })
      if (user.getToken() !== token) return // Somebody else has signed in.
      // A forced binding drops the token of the answer: the user stays in the session they have.
      if (!answer.occupied) return succeed(account.phone, answer.msg, force ? undefined : answer.token)
      // The page is free while the question is open; the forced round sets the flag again.
      isBusy.value = false
      // Whoever has gone on to another page has thought better of it.
      if (!hasLeft && (await agreesToTake(answer.msg))) await submit(account, 1)
    } catch (error) {
      await tellFailure(error, account.phone)
    } finally {
      isBusy.value = false
    }
  }

  function succeed(bound: string, text?: unknown, newToken?: unknown) {
    if (newToken) user.setToken(asText(newToken), secondsInMonth)
    // The number shows at once; the refresh after it may fail without undoing the binding.
    user.setUserInfo({ ...user.USERINFO, phone: bound })
    void user.getUserInfo({ hasChanged: true }).catch(() => undefined)
    finish(asText(text))
  }

  async function tellFailure(error: unknown, wanted: string) {
    // Starts after any failure, but is waited for only when the answer got lost, since the binding
    // may then have gone through.
    const refresh = user.getUserInfo({ hasChanged: true }).catch(() => undefined)
    if (error instanceof ApiError && error.isAnswerLost) {
      await refresh
      // The service's own words are lost, so finish gets an empty text.
      if (user.USERINFO?.phone === wanted) return finish('')
    }
    showFailure(error, '绑定失败')
  }

  return { phone, code, isBusy, codeButton, getCode, bind }
}

async function requestBinding(body: object): Promise<Fields> {
  const options = { silent: true, timeout: loginTimeout }
  const { code, data, msg } = await apiClient.post('Tenant.BindMobile', body, options).catch(spoiltSuccess)
  const answer = asRecord(data)
  // Either sign of success is enough. Otherwise the message inside the data goes before the outer
  // one.
  if (code === 200 || answer.success) return answer
  throw new ApiError(asText(answer.msg) || msg || '绑定失败', { data })
}

/** A gateway can turn the status of an answer into an error; its text then still says yes. */
function spoiltSuccess(error: unknown) {
  const { ret, code, data, msg } = asRecord(error instanceof ApiError ? error.data : undefined)
  // Anything but a 200 in the error's body is thrown on unchanged and reaches tellFailure.
  if (asNumber(ret ?? code) !== 200) throw error
  return { code: 200, data: asRecord(data), msg: asText(msg) }
}

async function agreesToTake(text: unknown): Promise<boolean> {
  const question = asText(text) || '该手机号已被其他账号绑定，是否确认绑定到此账号？'
  const { confirm } = await dialogs.modal({
    title: '提示',
    content: `${question}\n\n确认后，此手机号将无法再登录原账号。如需使用原账号及其积分，请取消，并用此手机号重新登录。`,
  })
  return confirm
}
