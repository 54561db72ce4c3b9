import { pageStack } from '@/shell/pages'
import { onPageShow, usePage } from '@/shell/pages/hooks'
import { pageNav } from '@/utils/page'

/** Leads back after `ms`. Whoever has gone on to another page by then is led back once they return. */
export function useWayBack() {
  const page = usePage()
  let isDue = false
  const leave = () => isDue && pageStack.top?.id === page.id && pageNav.back()
  onPageShow(leave)

  return (ms: number) =>
    void setTimeout(() => {
      isDue = true
      leave()
    }, ms)
}
