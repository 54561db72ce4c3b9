import { uiKit } from '@/utils/uiKit'

/** Puts a result on the clipboard and says so. */
export async function copyResult(text: string, done = '已复制') {
  uiKit.toast((await uiKit.copy(text)) ? done : '复制失败，请重试')
}
