import { onUnmounted, type Ref, watch } from 'vue'
import { askService } from '@/service/askService'
import { wasRemoved } from '@/service/tasks'
import { usePolling } from '@/utils/usePolling'
import { withAnswer } from './answers'
import { isInReview } from './failures'
import { kindOf, queryOf } from './kinds'
import { isProductNote, type WorkItem } from './records'
import { mayHaveGoneOn, needsPolling } from './states'

/** Works on screen. */
interface FollowedList {
  works: Readonly<Ref<WorkItem[]>>
  isLoading: Readonly<Ref<boolean>>
  update(key: string, change: (work: WorkItem) => WorkItem): void
  reload(): unknown
}

const askedAtOnce = 5

/** Works that take long may be asked about for longer before the questions rest for half a minute. */
function roundsBeforeRest(works: WorkItem[]): number {
  if (works.some(({ status }) => status === 'success')) return 180
  return works.some((work) => ['comic', 'drama'].includes(kindOf(work).name)) ? 120 : 60
}
const restingRounds = 6

export function askAbout(work: WorkItem) {
  const { method, params } = queryOf(work)
  return askService(method, params)
}

/**
 * Asks about unfinished works while the page is in view, more often about the one that is open, and now and then about
 * films that may have gone on elsewhere.
 */
export function useFollowedWorks(list: FollowedList, openWork: () => WorkItem | undefined) {
  let rounds = 0
  let reloading: ReturnType<typeof setTimeout> | undefined

  /** What the service no longer has. Should the list still show it, that was found out once. */
  const gone = new Set<string>()

  async function follow(work: WorkItem) {
    const answer = await askAbout(work).catch((error) => {
      console.log('[作品]', work.key, String(error))
      if (!wasRemoved(error) || gone.has(work.key)) return
      gone.add(work.key)
      reloadSoon()
    })
    if (!answer) return
    let hasEnded = false
    list.update(work.key, (current) => {
      const next = withAnswer(current, answer)
      hasEnded = needsPolling(current) && next.status === 'success' && !needsPolling(next)
      return next
    })
    if (hasEnded && kindOf(work).reloads && !isInRunningSeries(work)) reloadSoon()
  }

  /** The whole history is worth loading only when no other stage still runs. */
  const isInRunningSeries = ({ key }: WorkItem) =>
    list.works.value.some(
      ({ _groupItems: stages }) => stages?.some((stage) => stage.key === key) && stages.some(needsPolling),
    )

  /** The service needs a moment to complete its records. Works that end together share one load. */
  function reloadSoon() {
    clearTimeout(reloading)
    reloading = setTimeout(list.reload, 2000)
  }

  const polling = usePolling(async () => {
    const followed = list.works.value
      .flatMap((work) => work._groupItems ?? [work])
      .filter((work) => needsPolling(work) && (work.task_id || isProductNote(work)))
      // A review takes its time.
      .filter((work) => !isInReview(work) || rounds % restingRounds === 0)
    const limit = roundsBeforeRest(followed)
    if (++rounds > limit + restingRounds) rounds = 1
    if (rounds <= limit) await Promise.all(followed.slice(0, askedAtOnce).map(follow))
  }, 5000)
  watch(list.isLoading, (isLoading) => {
    if (isLoading) return
    rounds = 0
    polling.restart()
  })

  usePolling(async () => {
    const work = openWork()
    if (work && !work._groupItems && needsPolling(work) && !isInReview(work)) await follow(work)
  }, 3000)

  usePolling(
    () => Promise.all(list.works.value.filter(mayHaveGoneOn).slice(0, askedAtOnce).map(follow)),
    60_000,
  )

  onUnmounted(() => clearTimeout(reloading))
}
