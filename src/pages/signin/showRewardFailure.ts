import { mayHaveRun } from '@/service/http'
import { failureText, showFailure } from '@/service/showFailure'
import { uiKit } from '@/utils/uiKit'

/**
 * Says that points were not given, whatever the reason. When the answer was lost and the service cannot be asked
 * either, nobody knows that yet.
 */
export function showRewardFailure(error: unknown, text: string, isKnown: boolean) {
  if (mayHaveRun(error) && !isKnown) uiKit.toast('网络中断，积分可能已到账，请稍后查看')
  else if (failureText(error, text)) uiKit.toast(text)
  else showFailure(error, text)
}
