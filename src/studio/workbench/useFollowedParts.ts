import { watch } from 'vue'
import { hasLoginEnded } from '@/service/http'
import { showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { usePolling } from '@/utils/usePolling'

/**
 * Asks how far all parts are that are being made, one after the other, while the page is in view: also about those that
 * another phone has ordered. `running` answers none as long as nobody may be asked, such as before the record was read.
 * An ended login opens the next one, once: whoever leaves that without signing in is not sent back there.
 */
export function useFollowedParts<Part>(
  running: () => Part[],
  ask: (part: Part) => Promise<unknown>,
  ms: number,
) {
  const user = useUserStore()
  const isNeeded = () => user.hasLogin() && running().length > 0
  let isAsking = false
  const polling = usePolling(
    async (isCurrent) => {
      if (isAsking) return
      isAsking = true
      try {
        for (const part of running()) {
          if (!isCurrent()) return
          // A question that fails says nothing about the part.
          await ask(part).catch((error: unknown) => {
            if (hasLoginEnded(error)) showFailure(error, '')
            else console.warn('[进度]', error)
          })
        }
      } finally {
        isAsking = false
      }
      if (!isNeeded()) polling.stop()
    },
    ms,
    isNeeded,
  )
  watch(isNeeded, (isNow) => isNow && polling.restart())
}
