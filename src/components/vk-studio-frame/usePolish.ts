/*
 * Sends the prompt with the studio's instruction to a chat service and puts the answer into the
 * shared form. `ask` turns a bad answer into an error, and `polishPrompt` guards against a second
 * run, shows the progress and reports the end.
 */
import { ref } from 'vue'
import { apiClient, ApiError } from '@/utils/http'
import { showFailure } from '@/utils/showFailure'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText } from '@/utils/values'
import type { PromptBox, StudioForm } from './studio'

/** Lets the service write the prompt better. */
export function usePolish(form: StudioForm, polish: PromptBox['polish']) {
  const isPolishing = ref(false)

  async function ask(prompt: string): Promise<string> {
    const { instruction, method = 'Tenant.DeepseekChat', answer = ['reply', 'prompt'] } = polish!
    const request = { message: instruction + prompt, context: 'polish', history: '[]' }
    const { ret, msg, data } = await apiClient.post(method, request, { silent: true })
    const reply = asRecord(data)
    // A refusal can stand in two places: in `ret` of the answer itself or in a `code` within its
    // data. A missing inner code counts as success.
    if (ret !== 200) throw new ApiError(msg || '优化失败')
    if (reply.code != null && Number(reply.code) !== 200) throw new ApiError(asText(reply.msg) || '优化失败')
    return answer.map((name) => asText(reply[name])).find(Boolean) ?? ''
  }

  async function polishPrompt() {
    const { prompt } = form
    if (!prompt.trim()) return uiKit.toast(polish?.missing ?? '请先输入提示词')
    if (isPolishing.value) return
    isPolishing.value = true
    uiKit.loading('AI优化中...')
    try {
      const better = await ask(prompt)
      if (!better) return uiKit.toast('优化失败，请重试')
      form.prompt = better
      uiKit.toast(polish!.done)
    } catch (error) {
      showFailure(error, '优化失败，请重试')
    } finally {
      // Runs after the early return for an empty answer too, so the button does not stay locked.
      isPolishing.value = false
      uiKit.hideLoading()
    }
  }
  return { isPolishing, polishPrompt }
}
