import { dialogs } from '@/shell/dialogs'
import { visitStorage } from '@/shell/storage'
import { asNumber } from '@/utils/values'

const key = 'unsentCopies'

/** Copies of a submit that go out while the user does something else. A reload ends them, and the user hears of it. */
export const unsentCopies = {
  note(count: number) {
    if (count) visitStorage.set(key, count)
    else visitStorage.remove(key)
  },
  tell() {
    const count = asNumber(visitStorage.get(key))
    visitStorage.remove(key)
    if (count) dialogs.toast({ title: `页面刷新前还有 ${count} 个任务未提交，可重新提交`, duration: 4000 })
  },
}
