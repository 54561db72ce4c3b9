import { effectScope, onUnmounted, reactive, ref, watch } from 'vue'
import { askRecord, askService } from '@/service/askService'
import { ApiError } from '@/service/http'
import { wasRemoved } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { onPageHide } from '@/shell/pages/hooks'
import { storage } from '@/shell/storage'
import { asking, Question } from '@/studio/workbench/asking'
import { useDraft } from '@/studio/workbench/useDraft'
import { asNumber, asRecord, type Fields } from '@/utils/values'
import { inTurn } from './charges'
import { type Drama, dramaOf, emptyDrama, isSameScript, progressOf } from './drama'
import { hasFilm } from './film'
import { type History, paidParts } from './history'
import { joinDramas } from './joinDramas'
import { anew, begun, month, noteAt, placeOf, sortOut, waiting, waitingIdea } from './keptDramas'
import { type Job, writeJobs } from './parts'
import { faultAt, steps } from './steps'

/** Dramas that are films now, or that were given up. A page that was left may still be ordering for them. */
const dropped = new Set<number>()

/** As the service has it now. It tells only of the drama that was saved last, and of no film. */
async function readLatest({ taskId }: Drama): Promise<Drama | undefined> {
  if (!taskId) return undefined
  // `data` is the saved record, so the answer is taken as it is.
  const latest = asRecord(await askService('AiDrama.GetLatestTask'))
  return asNumber(latest.task_id) === taskId && latest.data ? dramaOf(latest) : undefined
}
/**
 * The service forgets a drama after its last save. The history has it from now on, soon also with what is being ordered
 * right now, or was made on another phone.
 */
export async function giveUp(drama: Drama, { keep }: History, lastSave?: Promise<unknown>) {
  storage.set('drama_skip_restore', Date.now() + 300_000)
  storage.remove('drama_active_task')
  if (drama.taskId) dropped.add(drama.taskId)
  keep(drama)
  await lastSave
  await inTurn(async () => {
    const latest = await readLatest(drama).catch(() => undefined)
    if (latest) keep(latest)
    keep(drama)
  })
  const { taskId: task_id } = drama
  // Its film, which another page may have submitted, stays.
  if (task_id && !(await hasFilm(task_id)))
    await askService('AiDrama.AbandonTask', { task_id }, { verb: 'post' })
  events.emit('works:added')
}

interface Origin {
  /** What the service has told of it; only its id and its step where this phone alone has it. */
  task?: Fields
  /** What goes along from the drama before. */
  given?: Partial<Drama>
  /** Where a script goes that gives way to one from another phone. */
  history: History
}

/** A drama on the page, as it lies on this phone and at the service. */
export function useRecord({ task, given, history }: Origin) {
  const user = useUserStore()
  const drama = reactive({ ...emptyDrama(), taskId: asNumber(task?.task_id), ...given }) as Drama

  sortOut(drama.taskId)
  const ideaPlace = given ? anew : (waitingIdea() ?? (user.hasLogin() ? waiting : begun))
  const lastIdea = noteAt(ideaPlace).read().draft?.idea ?? ''
  dropped.delete(drama.taskId)
  /** The next visit goes on with it unasked. */
  function markOwn() {
    if (!drama.taskId || isDropped()) return
    storage.remove('drama_skip_restore')
    storage.set('drama_active_task', { task_id: drama.taskId, step: drama.step, timestamp: Date.now() })
  }
  onUnmounted(markOwn)
  // The service may answer after the page was left.
  effectScope(true).run(() => watch(() => drama.taskId, markOwn))

  const draft = useDraft(drama, {
    name: () => (drama.taskId && (task || drama.script) ? placeOf(drama.taskId) : ideaPlace),
    seconds: month,
    isGiven: given !== undefined,
    body: (version) => ({
      step: version.step,
      status: steps[version.step]!.status,
      data: JSON.stringify(progressOf(version)),
    }),
    shared: {
      async save(body) {
        const answer = await askRecord(
          'AiDrama.SaveProgress',
          { task_id: drama.taskId, ...body },
          { verb: 'post' },
        )
        if (asNumber(answer.task_id)) drama.taskId = asNumber(answer.task_id)
        markOwn()
      },
      mayBeSaved: () => drama.script !== null && user.hasLogin() && !isDropped(),
      join(...versions) {
        const [, mine, theirs] = versions
        // Only this phone has what was changed in an idea since its script was ordered.
        if (!mine.script && !theirs.script) return { joined: mine, clashes: false }
        const { left, ...result } = { left: undefined, ...joinDramas(...versions) }
        if (left && paidParts(left)) history.keep(left)
        // Whoever has saved meanwhile doesn't know of them yet.
        if (isSameScript(result.joined.script, mine.script)) writeJobs(result.joined, accepted)
        return result
      },
      place: () => ({ step: drama.step }),
    },
  })
  /** Until the newest record is on the page, no answer may be written into it. */
  const isRead = ref(false)
  onPageHide(() => (isRead.value = false))
  const isOpened = ref(!task)

  /** Another tab or phone may have submitted the film. Should that fail, the drama goes on. */
  let isFilmed = false
  /** It was deleted, perhaps on another phone. Nothing can be saved or ordered for it any more. */
  let isDeleted = false
  function explain(error: unknown): never {
    if (!wasRemoved(error)) throw error
    isDeleted = true
    history.keep(drama)
    throw new ApiError('这部短剧已删除，可在第一步的「历史」中找回', { ret: error.ret })
  }
  async function readNewest(): Promise<Drama | undefined> {
    const latest = await readLatest(drama)
    isFilmed = !latest && drama.taskId > 0 && (await hasFilm(drama.taskId).catch(explain))
    return latest
  }
  async function open() {
    /** Until the page is open. */
    let known = !task ? emptyDrama() : task.has_task ? dramaOf(task) : undefined
    let isFirst = true
    async function readKnown() {
      const latest = isFirst ? undefined : await readNewest()
      isFirst = false
      return latest ?? known
    }
    await asking(() => draft.open(readKnown))
    known = undefined
    isOpened.value = isRead.value = true
  }
  /** Another phone may have gone on. Throws when the service can't be asked. */
  async function readLast() {
    if (!drama.script) return
    await draft.open(readNewest)
    while (faultAt(drama, drama.step)) drama.step--
  }
  /** The same before an order, which others must find: throws, too, when the service doesn't have what was made here. */
  async function readAgain() {
    await readLast()
    await draft.saveNow()
  }
  /** The same to show it, or what is known. */
  async function look() {
    await readLast().catch((error: unknown) => {
      if (error instanceof Question) throw error
      console.warn('[短剧] 读取进度失败', error)
    })
    isRead.value = true
  }

  /** Jobs that the service has accepted, until its record tells of them. */
  let accepted: Job[] = []
  /**
   * They are on the phone at once. Resolves when the service has them in its record, too, or can't be reached. `ordered` is
   * the drama for which they were ordered: another phone may have had its script written anew meanwhile.
   */
  async function begin(jobs: Job[], ordered: Drama) {
    if (!isSameScript(ordered.script, drama.script)) {
      writeJobs(ordered, jobs)
      return history.keep(ordered)
    }
    accepted = jobs
    writeJobs(drama, jobs)
    await draft.save()
    accepted = []
  }

  const isDropped = () => isFilmed || dropped.has(drama.taskId)
  /** The drama is a film now. Its record stays on the phone: should the film fail, it goes on from there. */
  function close() {
    if (drama.taskId) dropped.add(drama.taskId)
  }
  /** The user has given it up. Resolves after a save that is under way. */
  function end() {
    close()
    return draft.end()
  }

  return {
    drama,
    /** More than an idea that was waiting here. */
    hasBegun: () => drama.script !== null || drama.idea.trim() !== lastIdea.trim(),
    isOpened,
    isRead,
    isDropped,
    isDeleted: () => isDeleted,
    open,
    readAgain,
    look,
    close,
    end,
    save: draft.save,
    begin,
  }
}
export type DramaRecord = ReturnType<typeof useRecord>
