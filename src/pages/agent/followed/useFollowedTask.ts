import { computed, onUnmounted, ref, shallowRef, watch } from 'vue'
import { askRecord } from '@/service/askService'
import { failureText, showFailure } from '@/service/showFailure'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { usePage } from '@/shell/pages/hooks'
import { visitStorage } from '@/shell/storage'
import { usePaidSteps } from '@/studio/workbench/usePaidSteps'
import { uiKit } from '@/utils/uiKit'
import { usePolling } from '@/utils/usePolling'
import { asText, type Fields } from '@/utils/values'
import { isRunning, type TaskKind } from './tasks'

/** Follows one task until it has ended. The task itself, as the service tells it, is all that the page knows of it. */
export function useFollowedTask(kind: TaskKind, firstId = '') {
  // A reload goes on with what was ordered here, for the same user.
  const user = useUserStore()
  const key = `followed:${usePage().id}:${user.account}`
  const id = ref(firstId || asText(visitStorage.get(key)))
  onUnmounted(() => visitStorage.remove(key))
  const record = shallowRef<Fields>()
  const hasFailed = ref(false)
  /** Why there is no task, where the service has told. */
  const reason = ref('')
  const task = computed(() => (user.TOKEN && record.value ? kind.read(record.value) : undefined))
  const runs = computed(() => task.value !== undefined && isRunning(task.value))

  // A failed one gives its points back.
  watch(runs, (isRunning) => isRunning || events.emit('points:changed'))

  async function look() {
    const asked = id.value
    const answer = await askRecord(kind.methods.detail, { [kind.idName]: asked })
    if (asked === id.value) record.value = { ...record.value, ...answer }
  }
  const polling = usePolling(
    async () => {
      try {
        await look()
        hasFailed.value = false
        if (!runs.value && !steps.isAwaited()) polling.stop()
      } catch (error) {
        console.warn('[任务]', error)
        if (task.value) return
        polling.stop()
        // Once: whoever leaves the login page without signing in is not sent back there.
        if (!user.hasLogin()) return showFailure(error, '')
        hasFailed.value = true
        reason.value = failureText(error, '')
      }
    },
    3000,
    () => id.value !== '' && user.hasLogin(),
  )

  /** From now on this one is followed, as the service has just told it. */
  function start(answer: Fields) {
    id.value = asText(answer.id)
    visitStorage.set(key, id.value)
    record.value = answer
    polling.restart()
  }

  function lookAgain() {
    hasFailed.value = false
    polling.restart()
  }

  const steps = usePaidSteps(look, () => task.value?.status)
  const restart = computed(() => {
    if (task.value?.status !== 'failed') return undefined
    const request = { method: kind.methods.retry, body: { [kind.idName]: task.value.id } }
    return { price: task.value.points, request, failed: kind.words.notRestarted }
  })
  async function retry() {
    if (await steps.pay(() => restart.value)) uiKit.toast(kind.words.restarted)
    // Another phone may have been quicker, and whether an order without an answer has arrived shows a little later.
    polling.restart()
  }

  return { id, task, runs, hasFailed, reason, start, lookAgain, steps, retry }
}
export type Followed = ReturnType<typeof useFollowedTask>
