import { uiKit } from '@/utils/uiKit'

/** Copies a text and says so. */
export async function copyText(text: string, done = '已复制') {
  if (text) uiKit.toast((await uiKit.copy(text)) ? done : '复制失败，请重试')
}
