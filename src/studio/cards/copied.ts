import { device } from '@/shell/device'
import { uiKit } from '@/utils/uiKit'

/** What the user has copied. Tells them when there is nothing to paste, and answers an empty text. */
export async function readCopied({
  empty = '剪贴板是空的',
  failed = '读取剪贴板失败',
} = {}): Promise<string> {
  const text = await device.copiedText().catch(() => undefined)
  if (text?.trim()) return text
  uiKit.toast(text === undefined ? failed : empty)
  return ''
}

/** The link in a message that another app has copied; an empty text when there is none. */
export const linkIn = (message: string) => /https?:\/\/[^\s，。、；;）)】'"]+/i.exec(message)?.[0] ?? ''
