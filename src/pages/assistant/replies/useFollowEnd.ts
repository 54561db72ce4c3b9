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
  /** Something has come that is out of view. */
  const hasNew = ref(false)
  let follows = true
  let isTouched = false
  let place = 0
  let height = 0

  const distance = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
    scrollHeight - scrollTop - clientHeight

  function scroll() {
    const box = scroller.value!
    // A list that has become shorter moves up by itself.
    if (box.scrollTop < place && box.scrollHeight >= height) follows = false
    place = box.scrollTop
    height = box.scrollHeight
    isAtEnd.value = distance(box) <= near
    if (!isAtEnd.value) return
    follows = true
    hasNew.value = false
  }
  function hold() {
    const box = scroller.value
    if (!box) return
    if (follows && !isTouched) box.scrollTop = box.scrollHeight
    else if (box.scrollHeight > height) hasNew.value = distance(box) > near
    isAtEnd.value = distance(box) <= near
    height = box.scrollHeight
    place = box.scrollTop
  }
  function toEnd() {
    follows = true
    isTouched = false
    hold()
    hasNew.value = false
  }

  const observer = new ResizeObserver(hold)
  onMounted(() => {
    observer.observe(scroller.value!)
    observer.observe(content.value!)
    toEnd()
  })
  onUnmounted(() => observer.disconnect())

  function touchend() {
    isTouched = false
    hold()
  }
  const listeners = {
    scrollPassive: scroll,
    touchstartPassive: () => void (isTouched = true),
    touchend,
    touchcancel: touchend,
  }
  return { isAtEnd, hasNew, toEnd, listeners }
}
