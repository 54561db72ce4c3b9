import type { Ref } from 'vue'
import { apiClient, ApiError } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { withLoading } from '@/shell/dialogs/loading'
import { uiKit } from '@/utils/uiKit'
import { asRecord, asText } from '@/utils/values'

/** How a page has its prompt written better. What it leaves out is said in the usual words. */
export interface Polish {
  /** On the button. */
  label?: string
  /** Comes before the prompt in the usual request. */
  instruction?: string
  /** For a page with a request of its own; answers the better text. */
  ask?: (prompt: string, signal: AbortSignal) => Promise<string>
  /** While the service writes. */
  busy?: string
  /** When there is no prompt yet. */
  missing?: string
  done?: string
  /** When the service wrote nothing, or did not say what is wrong. */
  failed?: string
}

async function askService(message: string): Promise<string> {
  const request = { message, context: 'polish', history: '[]' }
  const { ret, msg, data } = await apiClient.post('Tenant.DeepseekChat', request, { silent: true })
  const answer = asRecord(data)
  if (ret !== 200) throw new ApiError(msg || '优化失败')
  if (answer.code && Number(answer.code) !== 200) throw new ApiError(asText(answer.msg) || '优化失败')
  return [answer.reply, answer.prompt, answer.polished_prompt].map(asText).find(Boolean) ?? ''
}

/** Has the prompt written better and hands the new text to `replace`. Going back cancels it. */
export async function polishPrompt(prompt: Ref<string>, polish: Polish, replace: (text: string) => void) {
  const { instruction = '', ask = (typed) => askService(instruction + typed) } = polish
  const { missing = '请先输入提示词', done = 'AI润色完成', failed = '优化失败，请重试' } = polish
  const typed = prompt.value
  if (!typed.trim()) return uiKit.toast(missing)
  try {
    const better = await withLoading(polish.busy ?? 'AI优化中...', ({ signal }) => ask(typed, signal))
    if (!better.trim()) return uiKit.toast(failed)
    // The page may have filled in another prompt by itself.
    if (prompt.value !== typed) return
    replace(better)
    uiKit.toast(done)
  } catch (error) {
    showFailure(error, failed)
  }
}
