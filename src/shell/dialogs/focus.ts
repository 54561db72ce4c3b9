import { watch } from 'vue'

/**
 * An area gets the focus as soon as it can be used, where the user had it the last time, and at first as a whole. The
 * area, with a `tabindex`, binds the listeners that this returns.
 */
export function useFocus(area: () => HTMLElement | null | undefined, isUsable: () => boolean) {
  let last: EventTarget | null = null
  /** The focus was set by a tap: it need not be shown. */
  let wasTapped = false

  watch(
    [area, isUsable],
    ([element, isNowUsable], _, onCleanup) => {
      if (!element || !isNowUsable || element.contains(document.activeElement)) return
      if (last instanceof HTMLElement)
        last.focus({ preventScroll: true, focusVisible: wasTapped ? false : undefined })
      // It may be gone or hidden by now.
      if (document.activeElement === last) return
      // The browser lays out the page for it, so the page is finished first.
      const timer = setTimeout(
        () => element.contains(document.activeElement) || element.focus({ preventScroll: true }),
      )
      onCleanup(() => clearTimeout(timer))
    },
    { flush: 'post', immediate: true },
  )

  return {
    focusin({ target }: FocusEvent) {
      last = target
      wasTapped = false
    },
    /** iPhones give the focus to no button that is tapped. */
    click({ target, detail }: MouseEvent) {
      last = (target as Element).closest('a, button') ?? last
      wasTapped = detail > 0
    },
    /** Forgets a text field that was left, so that its keyboard does not come back by itself. */
    focusout() {
      if (isUsable() && document.hasFocus()) last = null
    },
  }
}

/** While `isUsable`, Escape does what a tap beside it would do. */
export function useEscape(isUsable: () => boolean, close: () => unknown) {
  // The first Escape belongs to the letters that are being composed.
  const onKey = ({ key, isComposing }: KeyboardEvent) => key === 'Escape' && !isComposing && close()
  watch(
    isUsable,
    (isNowUsable, _, onCleanup) => {
      if (!isNowUsable) return
      document.addEventListener('keydown', onKey)
      onCleanup(() => document.removeEventListener('keydown', onKey))
    },
    { immediate: true },
  )
}
