import { askRecord } from '@/service/askService'
import { apiClient, ApiError, mayHaveRun } from '@/service/http'
import { jobState } from '@/service/jobState'
import { failureText } from '@/service/showFailure'
import { createTask, isShortOfPoints, wasRemoved } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { app } from '@/shell/app'
import { dialogs } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { pause } from '@/utils/pause'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'
import { paramsOf, readTask } from '@/works/records'
import { coverPlace, endSeries, hasEndedSeries, markerOf, noteRefusedPicture } from '@/works/series'
import { pictureRequest } from './pictureRequest'
import type { Series } from './prompts'

/** Waits for at most `ms`; what is slower goes on by itself. */
const withTimeout = <Answer>(answer: Promise<Answer>, ms: number) =>
  Promise.race([answer, pause(ms).then(() => undefined)])

/** Tells the service about a series. It may fail: the service completes what it has not heard of. */
export async function callGroup({ id, kind }: Series, name: string, body: Fields) {
  try {
    return await apiClient.post(`Video.${name}`, { group_id: id, ...body }, { silent: true })
  } catch (error) {
    console.warn(`[${kind.project}] ${name}`, error)
    return undefined
  }
}

const lockGroupReference = (series: Series, lock_ref: string) =>
  callGroup(series, 'groupTaskLock', { lock_ref })

/** Waits for the first picture, about eight minutes; empty when it never comes. Its deletion ends the series. */
async function pollReferenceImage(series: Series, task_id: string, hasEnded: () => boolean): Promise<string> {
  for (let query = 0; query < 96 && !hasEnded(); query++) {
    if (query) await pause(5000)
    const task = await askRecord('Video.Query', { task_id }).catch((error: unknown): Fields => {
      if (wasRemoved(error)) endSeries(series.id, series.stages.length)
      return {}
    })
    const state = jobState(task.status)
    if (state === 'done') return asText(task.result_url)
    if (state === 'failed') break
  }
  return ''
}

/**
 * The places of a series whose pictures are among the works; undefined when nobody can tell. A picture that is on its way
 * gets there a little later.
 */
async function placesMade({ id, kind }: Series): Promise<number[] | undefined> {
  await pause(30_000)
  const request = { type: 'image', project: kind.project, page: 1, per_page: 100 }
  const history = await askRecord('Video.History', request).catch(() => undefined)
  const orders = history && rowsOf(history.list).map((work) => paramsOf(readTask(work)))
  return orders?.filter(({ group_id }) => group_id === id).map(({ batch_index }) => asNumber(batch_index))
}

/** What is left to order. The service completes a series by itself, and then knows no such group any more. */
async function placesLeft(series: Series): Promise<number[]> {
  const places = [...series.stages.keys(), coverPlace].slice(1)
  const claim = await withTimeout(callGroup(series, 'groupTaskClaim', { finish_done: 1 }), 10_000)
  const { indexes } = asRecord(asRecord(claim?.data).data)
  if (claim?.ret === 200) return Array.isArray(indexes) && !indexes.length ? [] : places
  // When nobody can tell, a picture that comes late is better than a second payment.
  const made = await placesMade(series)
  return made ? places.filter((place) => !made.includes(place)) : []
}

/** Points that each series under way will still cost. */
const due = new Map<Series, number>()
export const pointsDue = () => [...due.values()].reduce((sum, points) => sum + points, 0)
/** One picture is paid, or will not be. */
const settle = (series: Series) => due.has(series) && due.set(series, due.get(series)! - series.unitPrice)

/** Marks each picture that has left the phone and has no answer yet. */
const unanswered = new Set<() => unknown>()
// The phone may end the app, and nobody would hear the answers.
app.onHide(() => unanswered.forEach((mark) => mark()))

/** Answers whether the points have sufficed. What is refused is told among the works. */
async function submitPicture(series: Series, place: number, reference: string): Promise<boolean> {
  const mark = markerOf(series.id, place)
  const request = pictureRequest(series, place, reference)
  const begun = Date.now()
  function leave() {
    if (Date.now() - begun > 300_000)
      throw new Error('the phone has slept, and the service makes it by itself')
    unanswered.add(mark)
  }
  try {
    const answer = createTask({ ...request, onLeave: leave })
    await answer.finally(() => settle(series))
    void mark()
    return true
  } catch (error) {
    console.warn(`[${series.kind.project}] ${place}`, error)
    if (!mayHaveRun(error)) {
      const reason = error instanceof ApiError && failureText(error, '')
      if (reason) noteRefusedPicture(request.body, reason)
      return !isShortOfPoints(error)
    }
    const made = await placesMade(series)
    if (!made || made.includes(place)) void mark()
    return true
  } finally {
    unanswered.delete(mark)
  }
}

async function orderRest(series: Series, firstTask: string, hasEnded: () => boolean) {
  const reference = series.photo || (await pollReferenceImage(series, firstTask, hasEnded))
  if (hasEnded()) return
  if (reference) await withTimeout(lockGroupReference(series, reference), 10_000)
  const places = await placesLeft(series)
  if (hasEnded()) return
  let unpaid = 0
  const orders = places.map(async (place) => {
    if (!(await submitPicture(series, place, reference))) unpaid++
  })
  await withTimeout(Promise.all(orders), 90_000)
  if (unpaid) dialogs.toast({ title: `积分不足，过程图还有 ${unpaid} 张没有生成`, duration: 3000 })
}

/**
 * Orders all that follows the first picture, for as long as the same user is signed in and has not deleted it. It belongs to no page: the
 * user may be anywhere, and several series can be under way.
 */
export async function completeSeries(series: Series, firstTask: string) {
  const { kind, industry, description, stages, unitPrice } = series
  const user = useUserStore()
  const token = user.getToken()
  const hasEnded = () => user.getToken() !== token || hasEndedSeries(series.id)
  due.set(series, unitPrice * stages.length)
  await orderRest(series, firstTask, hasEnded).finally(() => due.delete(series))
  if (hasEnded()) return
  events.emit('points:changed')
  void callGroup(series, 'GenerateGroupNote', {
    project: kind.project,
    project_name: industry.projectName,
    base_prompt: description,
    stages: stages.map(({ name }) => name).join('、'),
    industry: kind.industry,
  })
}
