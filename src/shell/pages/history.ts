import { nextTick, watch } from 'vue'
import { type Entry, followStack, startAddress, typedPath } from './address'
import { closesSomething, type LivePage, splitUrl } from './page'
import { change, newPage, onStackChange, settingsOf, stack, tabPage, tabs, top } from './stack'

/** What the browser's back and forward buttons, and a typed address, do to the open pages. */

const guardId = 'guard'

/**
 * The browser's history entries for the stack. While something lies open on the only page, a second entry of that
 * page stands guard: without it, the back button would leave the app in place of closing what is open.
 */
function historyEntries(): Entry[] {
  const [first] = stack
  const needsGuard = stack.length === 1 && first!.hooks.systemBack.size > 0
  return needsGuard ? [first!, { id: guardId, fullPath: first!.fullPath }] : stack
}
export const updateHistory = () => followStack(historyEntries())
onStackChange(updateHistory)
watch(() => historyEntries().length, updateHistory)

/** A page named in the browser's history: the living one, or a new one that is drawn when it comes into view. */
function revive({ id, fullPath }: Entry): LivePage {
  const { route } = splitUrl(fullPath)
  return stack.find((page) => page.id === id) ?? tabs.get(route) ?? newPage(fullPath, { id })
}

function browserMoved(entries: Entry[] | undefined, byGesture: boolean) {
  if (!entries) {
    const url = typedPath()
    const settings = settingsOf(url)
    if (!settings) updateHistory()
    else if (settings.tab === undefined) void change([...stack, newPage(url)], 'none')
    else void change([tabPage(url)], 'none')
    return
  }
  const page = top()
  const isBack = entries.length < historyEntries().length
  // What closes now may have needed the guard, so look again once it has closed.
  if (page && isBack && closesSomething(page)) return void nextTick(updateHistory)

  const pages = entries.filter(({ id }) => id !== guardId)
  if (isBack && pages.length === stack.length) return history.back()
  void change(pages.map(revive), isBack && !byGesture ? 'pop' : 'none')
}

/** The pages that were open before a reload. */
export const pagesBeforeReload = () =>
  startAddress(browserMoved)
    .filter(({ id, fullPath }) => id !== guardId && settingsOf(fullPath))
    .map(revive)
