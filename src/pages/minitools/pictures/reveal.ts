/** Brings what has just been made into view, below the header: it often appears under the fold. */
export const vReveal = {
  mounted(element: HTMLElement) {
    element.style.scrollMarginTop = '80px'
    element.scrollIntoView({ behavior: 'smooth', block: 'start' })
  },
}
