import { uiKit } from './uiKit'

/** Copies a text and says so. Answers whether the clipboard has it. */
export async function copyText(text: string, done = '已复制', icon: 'none' | 'success' = 'none') {
  if (!text) return false
  const isCopied = await uiKit.copy(text)
  if (isCopied) uiKit.toast(done, icon)
  else uiKit.toast('复制失败，请重试')
  return isCopied
}
