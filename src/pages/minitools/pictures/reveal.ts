import type { Directive } from 'vue'

/** Brings what `isNew` into view, below the header: it often appears under the fold. */
export const vReveal: Directive<HTMLElement, boolean | undefined> = {
  mounted(element, { value: isNew }) {
    if (!isNew) return
    element.style.scrollMarginTop = '80px'
    // First it is drawn: to know its place at once would hold the page up.
    setTimeout(() => element.scrollIntoView({ behavior: 'smooth', block: 'start' }), 80)
  },
}
