import { reactive, ref } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { useUserStore } from '@/service/user'
import { onPageHide } from '@/shell/pages/hooks'
import { storage } from '@/shell/storage'
import { useDraft } from '@/studio/workbench/useDraft'
import { asNumber, asRecord, type Fields } from '@/utils/values'
import { type Drama, dramaOf, emptyDrama, progressOf } from './drama'
import { faultAt, steps } from './steps'

/** The service tells only of the drama that was saved last, and of no film. */
const isNotTold = new ApiError('')

/** A drama on the page, as it lies on this phone and at the service. `task` is what the service told of it. */
export function useRecord(task: Fields | undefined, given: Partial<Drama>) {
  const user = useUserStore()
  const drama = reactive({ ...emptyDrama(), taskId: asNumber(task?.task_id), ...given }) as Drama

  const draft = useDraft(drama, {
    name: 'DRAMA',
    body: (version) => ({
      step: version.step,
      status: steps[version.step]!.status,
      data: JSON.stringify(progressOf(version)),
    }),
    async save(body) {
      const answer = await askRecord(
        'AiDrama.saveProgress',
        { task_id: drama.taskId, ...body },
        { verb: 'post' },
      )
      if (asNumber(answer.task_id)) drama.taskId = asNumber(answer.task_id)
      storage.set('drama_active_task', { task_id: drama.taskId, step: drama.step, timestamp: Date.now() })
    },
    mayBeSaved: () => drama.script !== null && user.hasLogin(),
    // An idea may wait for its script. Everything else belongs to its task.
    isOwn: ({ taskId, script }) => taskId === drama.taskId || (!drama.taskId && !script),
    texts: ['idea', 'prompt', 'description', '_editDesc', 'content', 'dialogue'],
  })
  /** Changes lie on the phone at once; the service gets them soon. */
  const save = () => draft.saveNow().catch((error: unknown) => console.warn('[短剧] 保存失败', error))

  /** Until the newest record is on the page, no answer may be written into it. */
  const isRead = ref(false)
  onPageHide(() => (isRead.value = false))
  const isOpened = ref(!task)

  /** As the service has it now. */
  async function readLatest(): Promise<Drama> {
    // `data` is the saved record, so the answer is taken as it is.
    const latest = asRecord(await askService('AiDrama.getLatestTask'))
    if (!drama.taskId || asNumber(latest.task_id) !== drama.taskId || !latest.data) throw isNotTold
    // The user stays at the step in view.
    return { ...dramaOf(latest), step: drama.step }
  }
  async function open() {
    let isFirst = true
    await draft.open(async () => {
      if (!isFirst) return readLatest()
      isFirst = false
      return task ? dramaOf(task) : { ...emptyDrama(), ...given }
    })
    isOpened.value = isRead.value = true
  }
  /** Another phone may have gone on. Throws when the service can't be asked. */
  async function readAgain() {
    if (!drama.taskId || !drama.script) return
    await draft.open(readLatest).catch((error: unknown) => {
      if (error !== isNotTold) throw error
    })
    while (faultAt(drama, drama.step)) drama.step--
  }
  async function look() {
    await readAgain().catch((error: unknown) => console.warn('[短剧] 读取进度失败', error))
    isRead.value = true
  }

  let isDropped = false
  /** The drama is a film now, or its user has given it up. `last` waits for a save that is under way. */
  function end(last?: () => Promise<unknown>) {
    isDropped = true
    return draft.end(last)
  }

  return {
    drama,
    isOpened,
    isRead,
    isDropped: () => isDropped,
    open,
    readAgain,
    look,
    save,
    saveNow: draft.saveNow,
    end,
  }
}
export type DramaRecord = ReturnType<typeof useRecord>
