import { computed, markRaw, reactive, ref, type ShallowRef, watch } from 'vue'
import { failureText, showFailure } from '@/service/showFailure'
import { wasRemoved } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { onPageShow } from '@/shell/pages/hooks'
import { asking } from '@/studio/workbench/asking'
import { type PaidStep, usePaidSteps } from '@/studio/workbench/usePaidSteps'
import { pageNav } from '@/utils/page'
import { uiKit } from '@/utils/uiKit'
import { usePolling } from '@/utils/usePolling'
import { filmState } from '@/works/film'
import { noteWorks } from '@/works/openWorks'
import { tellFault } from './faults'
import { type FilmWork, isRunning, mayEdit, type Step } from './filmWork'
import { keepPaidClips } from './paidClips'

interface FilmPageOptions {
  task_id: string
  work: ShallowRef<FilmWork | undefined>
  /** The list of such films among the works. */
  tab: 'hotcopy' | 'hotcopy_work'
  /** Reads the work. */
  look: () => Promise<unknown>
  /** Reads what the steps cost, where that changes, and answers whether it is known. */
  readPrices?: () => Promise<boolean>
  /** Runs before each order. */
  prepare: () => Promise<unknown>
  /** Says that the work could not be read, when nobody knows why. */
  failed: string
}

/**
 * What both film workbenches do with their work: it is followed as long as it changes by itself, and seldom during a
 * review; its steps are paid for, and the page is left for the works.
 *
 * Whoever saves or orders reads the work, too, and may learn that another phone has gone on with it: then it is followed
 * from there. Why it cannot be read is told where nothing stands yet; an ended login opens the login page, once: whoever
 * leaves that without signing in is not sent back there.
 */
export function useFilmPage({ task_id, work, tab, look, readPrices, prepare, failed }: FilmPageOptions) {
  const user = useUserStore()
  const failure = ref('')
  const state = computed(() => work.value && filmState(work.value))
  const isFilming = computed(() => state.value === 'shooting' || state.value === 'joining')
  const isLocked = computed(() => !mayEdit(work.value))
  /** The work was removed. What its user has written stays in sight, and can go into a new one. */
  const isGone = ref(false)
  let isFollowed = false

  async function follow() {
    isFollowed = true
    try {
      await asking(look)
      failure.value = ''
      if (!isRunning(work.value!) && !steps.isAwaited()) rest()
    } catch (error) {
      if (wasRemoved(error)) {
        rest()
        if (work.value && isRunning(work.value)) work.value = undefined
        isGone.value = true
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
  const pause = () => (state.value === 'review' ? 30_000 : 3000)
  const polling = usePolling(follow, pause, () => task_id !== '' && user.hasLogin())
  watch(
    state,
    (now, before) => {
      if (before && now === 'done') uiKit.toast('成片已生成', 'success')
      if (!isFollowed) polling.restart()
    },
    { flush: 'sync' },
  )
  // Shots and films that fail give their points back.
  const refunds = () =>
    work.value && `${state.value} ${work.value.results.filter(({ status }) => status === 'failed').length}`
  watch(refunds, (_, before) => before && events.emit('points:changed'))

  let isGuess = false
  const askPrices = async () => void (isGuess = (await readPrices?.()) === false)
  onPageShow(() => void (user.hasLogin() && askPrices()))

  const askAboutClips = keepPaidClips()
  const steps = usePaidSteps(
    () => Promise.all([look(), askPrices()]),
    () => state.value,
    async () => {
      if (!isLocked.value) askAboutClips(work.value!)
      await prepare()
    },
  )
  /** The film was ordered, and its user has not read yet that the page can be left. */
  const isTaken = ref(false)
  async function order(next: () => PaidStep | undefined) {
    const taken = next()?.taken
    const isOrdered = await steps.pay(() => {
      const step = next()
      return step && { ...step, isGuess }
    })
    if (isOrdered && taken) uiKit.toast(taken)
    else if (isOrdered) isTaken.value = true
    polling.restart()
  }

  return reactive({
    work,
    failure,
    state,
    isFilming,
    isLocked,
    isGone,
    polling,
    steps: markRaw(steps),
    isTaken,
    /** The clip that plays above the page. */
    player: ref(''),
    order,
    /** The main button. */
    go: async (next: () => Step | undefined) =>
      next()?.fault ? tellFault(next()!.fault!) : order(() => next()?.paid),
    /** The works open on the list of these films. */
    close() {
      noteWorks({ nav: 'works', tab, refresh: true })
      pageNav.back()
    },
  })
}
export type FilmPage = ReturnType<typeof useFilmPage>
