import { onMounted, onUnmounted } from 'vue'

const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 }

/** The Tab key meets the chosen tab alone; arrows lead to the others, as with radio buttons. */
function moveAmongTabs(event: KeyboardEvent) {
  const step = steps[event.key]
  const tab = (event.target as Element).closest<HTMLElement>('[role=tab]')
  if (!step || !tab) return
  event.preventDefault()
  const tabs = [...tab.closest('[role=tablist]')!.querySelectorAll<HTMLElement>('[role=tab]')]
  const next = tabs.at((tabs.indexOf(tab) + step) % tabs.length)!
  next.focus()
  next.click()
}

/** What can be used by keys, but text fields, which would bring up the keyboard. */
const controls = 'a[href], button, [type=radio], [type=checkbox]'
const isUsable = (control: Element) =>
  control.getClientRects().length > 0 && !control.matches(':disabled, [tabindex="-1"], [inert] *')

/** The control that has come in the place of a removed one, or else the nearest. */
function controlNear({ target, previousSibling }: MutationRecord): HTMLElement | undefined {
  let around = target as Element | null
  // The button that empties a field leaves the focus to it.
  const field = around?.closest('.ui-input')?.querySelector('input')
  if (field) return field

  let before: Node | null = previousSibling
  const isBehind = (control: Element) =>
    before?.compareDocumentPosition(control) === Node.DOCUMENT_POSITION_FOLLOWING
  for (; around?.closest('.shell-page:not([inert])'); around = around.parentElement) {
    const near = [...around.querySelectorAll<HTMLElement>(controls)].filter(isUsable)
    if (near.length) return before ? (near.find(isBehind) ?? near.at(-1)) : near[0]
    before = around
  }
  return undefined
}

/** Makes the app usable by keys, and by its sound. */
export function useKeyboard() {
  let last: Node | null = null
  const remember = ({ target }: FocusEvent) => void (last = target as Node)
  /** Browsers leave what is partly hidden at the end of a row where it is. */
  function showInRow({ target }: FocusEvent) {
    const control = target as Element
    if (control.matches('.ui-row-scroll :focus-visible'))
      control.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }

  /** A control that is used may go, such as "开始录制". The focus must not go with it. */
  const removals = new MutationObserver((records) => {
    if (!last || last.isConnected || document.activeElement !== document.body) return
    const removal = records.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(last)))
    last = null
    if (removal) controlNear(removal)?.focus({ preventScroll: true })
  })

  onMounted(() => {
    document.addEventListener('keydown', moveAmongTabs)
    document.addEventListener('focusin', remember)
    document.addEventListener('focusin', showInRow)
    removals.observe(document.body, { childList: true, subtree: true })
  })
  onUnmounted(() => {
    document.removeEventListener('keydown', moveAmongTabs)
    document.removeEventListener('focusin', remember)
    document.removeEventListener('focusin', showInRow)
    removals.disconnect()
  })
}
