import { computed, ref, watch } from 'vue'
import { sharedNote } from '@/service/session/sharedNote'
import { running } from '@/shell/running'
import { untilSeen } from '@/utils/pause'

/** What each tool is at work on. */
const note = sharedNote<{ works: Record<string, { id: string; about: string }> }>('SINGLE_WORKS')

/**
 * One paid piece of work at a time for each tool. Until it has ended, or its tab with it, every visit and every tab
 * knows of it.
 */
export function useSingleWork(tool: string) {
  const current = computed(() => note.read().works?.[tool])
  const isBusy = ref(false)

  async function follow(id: string) {
    isBusy.value = true
    await running.whenEnded(id)
    note.change(({ works = {} }) => {
      const { [tool]: ended, ...others } = works
      return { works: ended?.id === id ? others : works }
    })
    await untilSeen()
    isBusy.value = false
    if (current.value) void follow(current.value.id)
  }
  watch(
    () => current.value?.id,
    (id) => id && !isBusy.value && void follow(id),
    { immediate: true, flush: 'sync' },
  )

  /** Does nothing while the tool is busy. */
  async function run(about: string, work: () => Promise<unknown>) {
    if (isBusy.value) return
    const id = `${tool} ${Date.now()} ${Math.random()}`
    const end = running.start(id)
    void follow(id)
    note.change(({ works }) => ({ works: { ...works, [tool]: { id, about } } }))
    await work().finally(end)
  }

  return {
    run,
    /** Also for a moment after the end: its result wants to be seen before the next tap counts. */
    isBusy,
    /** What the work is about; undefined when there is none. */
    about: computed(() => current.value?.about),
  }
}
