import { usePolling } from '@/utils/usePolling'

/**
 * Asks how far all parts are that are being made, one after the other, while the page is in view. `running` answers none
 * as long as nobody may be asked, such as before the record was read. Answers what begins again once there is a new one.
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
  return () => void (isAsking || polling.restart())
}
