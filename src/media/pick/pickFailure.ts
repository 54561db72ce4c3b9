/*
 * Turns a picker error into at most one response: nothing for a cancel, the privacy popup, or a
 * toast that fits the message.
 */
import { isPrivacyAgreed } from '@/service/session/privacy'
import { dialogs } from '@/shell/dialogs'
import { events, type PickerOption } from '@/shell/events'
import { wasCancelled } from '@/shell/failure'

/** Tells why the phone's picker did not open. */
export function showPickFailure(error: unknown, source: PickerOption['key']) {
  if (wasCancelled(error)) return
  console.error('[素材] 选择失败', error)
  const reason = (error as Error).message
  const isForbidden = /privacy|auth|permission/.test(reason)
  // The phone's permission matters only once privacy is agreed; after that the same error points
  // to the settings instead.
  if (isForbidden && !isPrivacyAgreed()) return events.emit('showPrivacyPopup')

  let title = '打开相册失败，请重试'
  if (isForbidden) title = '请在手机设置中允许使用相册'
  else if (/internal error/i.test(reason))
    title = source === 'video' ? '当前版本暂不支持选择该视频，请升级后再试' : '打开失败，请稍后重试'
  dialogs.toast({ title, duration: 2500 })
}
