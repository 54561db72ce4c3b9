import { onMounted, onUnmounted, type Ref, ref } from 'vue'

/** This close to the end, the list holds on to it. */
const near = 24

/**
 * Keeps a growing list at its end, until its place moves up, by whatever means; it holds on again near the end. A finger
 * that rests on it only makes it wait.
 */
export function useFollowEnd(
  scroller: Readonly<Ref<HTMLElement | null>>,
  content: Readonly<Ref<HTMLElement | null>>,
) {
  const isAtEnd = ref(true)
  let follows = true
  let isTouched = false
  let place = 0
  let height = 0

  const furthest = ({ scrollHeight, clientHeight }: HTMLElement) => scrollHeight - clientHeight
  const isNear = (box: HTMLElement) => furthest(box) - box.scrollTop <= near
  /** Without the bounce at its end. */
  const placeOf = (box: HTMLElement) => Math.min(box.scrollTop, furthest(box))

  function scroll() {
    const box = scroller.value
    // The last scroll is told after the page was left.
    if (!box) return
    // A list that has become shorter moves up by itself.
    if (placeOf(box) < place - 1 && box.scrollHeight >= height) follows = false
    else if (isNear(box)) follows = true
    note(box)
  }
  function hold() {
    const box = scroller.value
    if (!box) return
    if (follows && !isTouched) box.scrollTop = box.scrollHeight
    note(box)
  }
  function note(box: HTMLElement) {
    place = placeOf(box)
    height = box.scrollHeight
    isAtEnd.value = isNear(box)
  }
  function toEnd() {
    follows = true
    isTouched = false
    hold()
  }

  const observer = new ResizeObserver(hold)
  onMounted(() => {
    observer.observe(scroller.value!)
    observer.observe(content.value!)
    toEnd()
  })
  onUnmounted(() => observer.disconnect())

  function release() {
    isTouched = false
    follows ||= scroller.value !== null && isNear(scroller.value)
    hold()
  }
  /** The end is heard where the finger has come down, also when that text has been drawn anew meanwhile. */
  function touch({ target }: TouchEvent) {
    isTouched = true
    for (const end of ['touchend', 'touchcancel']) target!.addEventListener(end, release, { once: true })
  }
  return { isAtEnd, toEnd, listeners: { scrollPassive: scroll, touchstartPassive: touch } }
}
