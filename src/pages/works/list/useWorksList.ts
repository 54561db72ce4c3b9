import { computed, onUnmounted, ref, shallowRef, watch } from 'vue'
import { useUserStore } from '@/service/user'
import { dialogs } from '@/shell/dialogs'
import { isComic } from '@/works/labels'
import type { WorkItem } from '@/works/records'
import { loadWorks, newestFirst, toSeries } from './sources'
import type { WorksView } from './tabs'

/** A load that takes longer than this has failed for the user. Its answer still counts if it comes. */
const patience = 30_000
/** How old the list may be while its user looks at it. */
const freshness = 300_000

const say = (title: string) => dialogs.toast({ title, duration: 2500 })

/**
 * The user's works in the chosen view. Only the newest load counts. What is shown stays while it loads again and
 * when that fails.
 */
export function useWorksList(isInView: () => boolean) {
  const user = useUserStore()
  // The user's record comes only after the login.
  const account = computed(() => user.TOKEN ?? '')

  const view = shallowRef<WorksView>({ nav: 'works', kind: '' })
  const works = shallowRef<WorkItem[]>([])
  const isLoading = ref(false)
  const hasFailed = ref(false)
  let owner: string | undefined
  let run = 0
  let askedAt = 0
  let isAskedAgain = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function stop() {
    run++
    clearTimeout(timer)
    isLoading.value = isAskedAgain = false
  }

  async function load() {
    stop()
    const thisRun = run
    owner = account.value
    if (!owner) return
    isLoading.value = true
    hasFailed.value = false
    askedAt = Date.now()
    timer = setTimeout(fail, patience)
    try {
      const { works: loaded, isPartial, isBad } = await loadWorks(view.value)
      if (thisRun !== run) return
      if (isBad) say('部分作品加载失败，请重试')
      const keys = new Set(loaded.map(({ key }) => key))
      // Others were deleted elsewhere, unless their history has failed, too.
      const isMissing = (work: WorkItem) => !keys.has(work.key) && (isBad || isComic(work))
      const missing = isPartial ? works.value.filter(isMissing) : []
      works.value = missing.length ? newestFirst([...loaded, ...missing]) : loaded
      hasFailed.value = false
    } catch (error) {
      console.warn('[作品]', error)
      if (thisRun === run) fail()
    }
    if (thisRun !== run) return
    clearTimeout(timer)
    isLoading.value = false
    if (isAskedAgain) void load()
  }

  function fail() {
    isLoading.value = false
    hasFailed.value = true
    if (works.value.length) say('加载失败，请重试')
  }

  /** Replaces a running load. */
  function show(next: WorksView) {
    if (next.nav !== view.value.nav || next.kind !== view.value.kind) works.value = []
    view.value = next
    void load()
  }

  /** Asked for during a load, it runs once after it. */
  function reload() {
    if (isLoading.value) isAskedAgain = true
    else void load()
  }

  /** Loads an old list anew: other phones delete and order, too. */
  async function renew() {
    if (Date.now() - askedAt > freshness) reload()
  }

  /** Loads what is not there yet, or belongs to someone who has signed out. */
  function ensure() {
    if (owner === account.value) return
    works.value = []
    void load()
  }
  watch(account, () => {
    stop()
    works.value = []
    if (isInView()) ensure()
  })
  onUnmounted(stop)

  /** Replaces one work, or one stage of a series; all others stay as they are. */
  function update(key: string, change: (work: WorkItem) => WorkItem) {
    const changed = (work: WorkItem): WorkItem => {
      if (work.key === key) return change(work)
      if (!work._groupItems?.some((stage) => stage.key === key)) return work
      return toSeries(work._groupItems.map(changed), work.key)
    }
    works.value = works.value.map(changed)
  }

  function remove(keys: string[]) {
    works.value = works.value.filter(({ key }) => !keys.includes(key))
  }

  return {
    account,
    view,
    works,
    isLoading,
    hasFailed,
    show,
    reload,
    renew,
    ensure,
    update,
    remove,
  }
}

export type WorksList = ReturnType<typeof useWorksList>
