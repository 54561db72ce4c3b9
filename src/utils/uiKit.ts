import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'
import { formatDateTime } from './time'

let pending: ReturnType<typeof setTimeout> | undefined

export const uiKit = {
  loading(title = '加载中...', mask = true) {
    dialogs.showLoading({ title, mask })
  },
  hideLoading() {
    dialogs.hideLoading()
  },
  /** "error" shows no icon: the text says it. */
  toast(title = '', icon: 'none' | 'success' | 'fail' | 'error' = 'none') {
    dialogs.toast({ title, icon: icon === 'error' ? 'none' : icon, duration: 2000 })
  },
  /** Resolves to whether the clipboard took the text. */
  copy: (text: string) =>
    device.copyText(text).then(
      () => true,
      () => false,
    ),
  /** The day of a time, such as 2026/05/03. */
  formatTimestamp: (time: unknown) => formatDateTime(time).slice(0, 10).replaceAll('-', '/'),
  /** Runs only the last call within `wait`, with one timer for the whole app. */
  debounce(run: () => void, wait = 500, immediate = false) {
    const isFirst = pending === undefined
    clearTimeout(pending)
    if (immediate && isFirst) run()
    pending = setTimeout(() => {
      pending = undefined
      if (!immediate) run()
    }, wait)
  },
  replaceUrlParam(key: string, value: string) {
    pageStack.replaceQuery(key, value)
  },
}
