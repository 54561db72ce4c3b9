import { coverOf } from '../dialogs/loading'
import { pageStack } from '../pages'

/** Milliseconds that a user needs to see that another page has come, and pixels that a hasty finger strays. */
const haste = 450
const reach = 32

/**
 * Until the next page covers it, the page that is left stays in view without taking taps. Only what leads elsewhere
 * still does: whoever has tapped the wrong thing goes on from there at once.
 */
function tapThrough({ clientX, clientY }: MouseEvent) {
  const isHit = ({ left, right, top, bottom }: DOMRect) =>
    left <= clientX && clientX < right && top <= clientY && clientY < bottom
  const buttons = [...document.querySelectorAll<HTMLElement>('.ui-tabbar button')]
  buttons.find((button) => isHit(button.getBoundingClientRect()))?.click()
}

/**
 * Whoever taps twice, or again because nothing happens, means the page that they saw. When another one comes into view
 * meanwhile, it does not get the second tap, but one in another place or a moment later.
 */
export function watchHastyTaps() {
  let shown: object | undefined
  let shownSince = 0
  let last = { x: NaN, y: NaN, page: shown }

  const isRepeated = ({ clientX, clientY }: MouseEvent) =>
    Math.hypot(clientX - last.x, clientY - last.y) < reach
  const isSecond = (event: MouseEvent) =>
    last.page !== shown && performance.now() - shownSince < haste && isRepeated(event)

  function onTap(event: MouseEvent) {
    if (!event.detail) return // Pressed with a key, or by the app.
    if (isSecond(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
      return
    }
    if (event.type !== 'click') return
    const hitsNothing = (event.target as Element).matches('html, body, #app')
    // A sheet may have covered what lies there now.
    if (hitsNothing && !isRepeated(event) && !coverOf(pageStack.top)) tapThrough(event)
    last = { x: event.clientX, y: event.clientY, page: shown }
  }
  // The first of the two would give a text field the focus.
  window.addEventListener('mousedown', onTap, { capture: true })
  window.addEventListener('click', onTap, { capture: true })

  return function notePage(page: object | undefined) {
    if (page === shown) return
    shown = page
    shownSince = performance.now()
  }
}
