import { pageStack } from '@/shell/pages'
import { usePage } from '@/shell/pages/hooks'
import { copyText } from '@/utils/copyText'
import { pageNav } from '@/utils/page'
import { pause } from '@/utils/pause'
import { uiKit } from '@/utils/uiKit'

/** The first characters of a text, none of them cut in the middle. */
export const cutText = (text: string, length: number) => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')

interface HandOver {
  route: string
  query?: Record<string, string>
  /** Goes to the clipboard first. What is said then can be read before the page opens. */
  copies?: { text: string; said: string; wait: number }
  /** Said when the page does not open. */
  otherwise: string
}

/** Leads to another page with something from this one, unless the user has left it meanwhile. */
export function useHandOver() {
  const page = usePage()

  return async ({ route, query = {}, copies, otherwise }: HandOver) => {
    if (copies) {
      // The next page may know the text only from the clipboard.
      if (!(await copyText(copies.text, copies.said))) return
      await pause(copies.wait)
    }
    if (pageStack.top?.id !== page.id) return
    const values = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    pageNav.open({
      url: [route, values.join('&')].filter(Boolean).join('?'),
      fail: () => uiKit.toast(otherwise),
    })
  }
}
