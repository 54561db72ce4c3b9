import { pageStack } from '../pages'

/** Longer than a finger takes for a double tap, in milliseconds, and wider than it strays, in pixels. */
const haste = 450
const reach = 32

/** The second half of a double tap belongs to the page that the first half has left, so the next page never gets it. */
export function dropSecondTaps() {
  let last = { time: -Infinity, x: 0, y: 0, pageId: '' }

  const isSecond = ({ timeStamp, clientX, clientY }: MouseEvent) =>
    timeStamp - last.time < haste &&
    Math.hypot(clientX - last.x, clientY - last.y) < reach &&
    last.pageId !== pageStack.top?.id

  function onTap(event: MouseEvent) {
    if (!event.detail) return // Pressed with a key, or by the app.
    if (isSecond(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (event.type === 'click') {
      const { timeStamp: time, clientX: x, clientY: y } = event
      last = { time, x, y, pageId: pageStack.top?.id ?? '' }
    }
  }
  // The first of the two would give a text field the focus.
  window.addEventListener('mousedown', onTap, { capture: true })
  window.addEventListener('click', onTap, { capture: true })
}
