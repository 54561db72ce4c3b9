import { device } from '@/shell/device'
import { dialogs } from '@/shell/dialogs'
import { pageStack } from '@/shell/pages'

const twoDigits = (number: number) => String(number).padStart(2, '0')
const dayParts = (date: Date) => [
  String(date.getFullYear()),
  twoDigits(date.getMonth() + 1),
  twoDigits(date.getDate()),
]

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
  /** Seconds to a day such as 2026/05/03. */
  formatTimestamp: (seconds: number | null) => dayParts(new Date((seconds ?? 0) * 1000)).join('/'),
  /** One timer for the whole app: whoever comes last within `wait` is the one that runs. */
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

/** Milliseconds to a time such as 2023-11-15 06:13. A text that is no number is a time already. */
export function formatDateTime(value: number | string | null | undefined): string {
  if (!value) return ''
  const date = new Date(Number(value))
  if (Number.isNaN(Number(value))) return String(value)
  if (Number.isNaN(date.getTime())) return ''
  return `${dayParts(date).join('-')} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}
