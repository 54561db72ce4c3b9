import { hasLoginEnded, saysNo } from '@/service/http'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'

/**
 * Asks until the service answers: a dead network says nothing. Ends with the page, without an answer. `no` is what a refusal
 * means.
 */
export async function untilAnswered<Answer>(
  ask: () => Promise<Answer>,
  hasLeft: () => boolean,
  no?: Answer,
): Promise<Answer | undefined> {
  for (let isTold = false; ; isTold = true) {
    try {
      return await ask()
    } catch (error) {
      if (saysNo(error) || hasLoginEnded(error)) return no
      if (hasLeft()) return undefined
      if (!isTold) uiKit.toast('网络中断，正在确认，请稍候')
    }
    await pause(2000)
  }
}
