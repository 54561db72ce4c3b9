import { watch } from 'vue'
import { coverOf } from '@/shell/dialogs/loading'
import { pageStack } from '@/shell/pages'

type Field = HTMLTextAreaElement | HTMLInputElement

/**
 * Leads to the first field in view that `isWanted` by its text and its name, so that it can be changed at once. While
 * the page is covered, that waits.
 */
export function leadTo(isWanted: (text: string, name: string) => boolean) {
  const isCovered = () => coverOf(pageStack.top) !== undefined
  // The page gives the focus back to the button first.
  if (isCovered()) watch(isCovered, () => setTimeout(lead), { once: true, flush: 'post' })
  else lead()

  function lead() {
    const fields = document.querySelectorAll<Field>('.shell-page:not([inert]) :is(textarea, input)')
    const field = [...fields].find((field) =>
      isWanted(field.value.trim(), field.getAttribute('aria-label') ?? ''),
    )
    const folded = field?.closest('details')
    if (folded) folded.open = true
    field?.scrollIntoView({ block: 'center' })
    field?.focus({ preventScroll: true })
  }
}

export const leadToText = (text: string) => text.trim() && leadTo((other) => other === text.trim())
/** Leads to the blank field that a fault names. */
export const leadToBlank = (fault: string) =>
  leadTo((text, name) => !text && name !== '' && fault.includes(name))
