import type { Kept } from '@/service/session/ownNote'
import { dialogs } from '@/shell/dialogs'

/** Says so when a phone without room has kept something only until the app ends, or not at all. */
export function tellFullPhone(kept: Kept) {
  if (kept === 'phone') return
  dialogs.toast({
    title: '手机存储空间已满，退出应用后这里写的内容可能丢失，请先清理手机空间',
    duration: 5000,
  })
}
