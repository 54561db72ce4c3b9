/** Brings what has just been made into view, below the header: it often appears under the fold. */
export const vReveal = {
  mounted(element: HTMLElement) {
    element.style.scrollMarginTop = '80px'
    // First it is drawn: to know its place at once would hold the page up.
    setTimeout(() => element.scrollIntoView({ behavior: 'smooth', block: 'start' }), 80)
  },
}
