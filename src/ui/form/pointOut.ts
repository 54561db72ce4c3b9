/** Draws the eye to a row that the user has overlooked. */
export function pointOut(row: HTMLElement | null) {
  if (!row) return
  row.scrollIntoView({ block: 'nearest' })
  row.classList.remove('is-missing')
  void row.offsetWidth // So that a second tap shakes it again.
  row.classList.add('is-missing')
  setTimeout(() => row.classList.remove('is-missing'), 1000)
}
