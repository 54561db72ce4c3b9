import { watch } from 'vue'
import { usePolling } from '@/utils/usePolling'

/**
 * Asks how far all parts are that are being made, one after the other, while the page is in view: also about those that
 * another phone has ordered. `running` answers none as long as nobody may be asked, such as before the record was read.
 */
export function useFollowedParts<Part>(
  running: () => Part[],
  ask: (part: Part) => Promise<unknown>,
  ms: number,
) {
  let isAsking = false
  const polling = usePolling(
    async (isCurrent) => {
      if (isAsking) return
      isAsking = true
      try {
        for (const part of running()) {
          if (!isCurrent()) return
          // A question that fails says nothing about the part.
          await ask(part).catch((error: unknown) => console.warn('[进度]', error))
        }
      } finally {
        isAsking = false
      }
      if (!running().length) polling.stop()
    },
    ms,
    () => running().length > 0,
  )
  watch(
    () => running().length > 0,
    (isNeeded) => isNeeded && polling.restart(),
  )
}
