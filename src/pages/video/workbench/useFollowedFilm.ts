import { ref, type ShallowRef, watch } from 'vue'
import { failureText, showFailure } from '@/service/showFailure'
import { wasRemoved } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { usePolling } from '@/utils/usePolling'
import { filmState } from '@/works/film'
import { type FilmWork, isRunning } from './filmWork'

interface Film {
  task_id: string
  work: ShallowRef<FilmWork | undefined>
  /** Reads the work. */
  look: () => Promise<unknown>
  /** Says that it could not be read, when nobody knows why. */
  failed: string
}

/**
 * Asks about a film as long as it changes by itself, and seldom during a review. Whoever saves or orders reads the work,
 * too, and may learn that another phone has gone on with it: then it is followed from there. Why it cannot be read is told
 * where nothing stands yet; an ended login opens the login page, once: whoever leaves that without signing in is not sent
 * back there.
 */
export function useFollowedFilm({ task_id, work, look, failed }: Film) {
  const user = useUserStore()
  const failure = ref('')
  let isFollowed = false

  async function follow() {
    isFollowed = true
    try {
      await look()
      failure.value = ''
      if (!isRunning(work.value!)) rest()
    } catch (error) {
      if (wasRemoved(error)) {
        rest()
        // What the user has written can still be read and copied.
        if (work.value && isRunning(work.value)) work.value = undefined
      }
      if (user.hasLogin() && work.value) return
      rest()
      if (!user.hasLogin()) return showFailure(error, '')
      failure.value = failureText(error, failed) || failed
    }
  }
  function rest() {
    isFollowed = false
    polling.stop()
  }
  const pause = () => (work.value && filmState(work.value) === 'review' ? 30_000 : 3000)
  const polling = usePolling(follow, pause, () => task_id !== '' && user.hasLogin())
  watch(
    () => work.value && filmState(work.value),
    () => isFollowed || polling.restart(),
    { flush: 'sync' },
  )

  // Shots and films that fail give their points back.
  const refunds = () =>
    work.value &&
    `${filmState(work.value)} ${work.value.results.filter(({ status }) => status === 'failed').length}`
  watch(refunds, (_, before) => before && events.emit('points:changed'))

  return { failure, polling }
}
