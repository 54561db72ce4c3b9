import { pageStack } from '@/shell/pages'
import { useTabBarStore } from '@/ui/nav/tabbar'
import { iconAddresses, isAssistant } from '@/ui/nav/tabIcons'
import type { GridMenuItem } from './toolBadges'

/** On a slow or a costly line nothing is fetched that nobody has asked for. Some phones don't tell. */
function isLineCheap() {
  const { connection } = navigator as Navigator & {
    connection?: { saveData?: boolean; effectiveType?: string }
  }
  return !connection?.saveData && (connection?.effectiveType ?? '4g') === '4g'
}

/** The browser has nothing else to do. iPhones don't tell. */
const idle = () =>
  new Promise<unknown>((resolve) =>
    'requestIdleCallback' in window
      ? requestIdleCallback(resolve, { timeout: 3000 })
      : setTimeout(resolve, 200),
  )

/**
 * Fetches what the next taps will probably open, one after another: the first tool, what a template opens, the tabs. The
 * assistant is the largest page, and sets out when a finger comes down on it.
 */
export async function loadAhead(tools: GridMenuItem[], preview: () => Promise<unknown>) {
  const tabs = useTabBarStore().items
  const pageOf = (target: string) => () => pageStack.preload(target)
  const first = tools.find(({ target }) => target && pageStack.isBuilt(target))?.target
  const tabPages = tabs.filter((tab) => !isAssistant(tab)).map(({ target }) => pageOf(target))
  const steps = [pageOf(first ?? ''), preview, ...tabPages]
  for (const step of steps) {
    await idle()
    if (!isLineCheap()) return
    await step().catch(() => undefined) // The tap will ask for it again.
  }
  for (const tab of tabs) new Image().src = iconAddresses(tab, true)[0] ?? ''
}
