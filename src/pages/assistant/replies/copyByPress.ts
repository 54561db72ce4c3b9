import { copyText } from '@/utils/copyText'

/**
 * Listeners for a text that a finger copies by a long press; the phone selects its letters all the same. Some phones let
 * a page copy only once the finger leaves, and others don't tell when it does.
 */
export function copyByPress(text: () => string) {
  let since = Infinity
  const end = () => void (since = Infinity)
  const copy = () => {
    end()
    void copyText(text())
  }
  return {
    pointerdown({ pointerType, timeStamp }: PointerEvent) {
      since = pointerType === 'mouse' ? Infinity : timeStamp
    },
    pointerup: ({ timeStamp }: PointerEvent) => (timeStamp - since > 500 ? copy() : end()),
    /** The finger scrolls, or selects. */
    pointercancel: end,
    contextmenu: () => void (since < Infinity && copy()),
  }
}
