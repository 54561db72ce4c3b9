import { askRecord } from '@/service/askService'
import { apiClient } from '@/service/http'
import { buildHeaders, jsonHeader } from '@/service/http/address'
import { jobState } from '@/service/jobState'
import { createTask, mayHaveRun } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { app } from '@/shell/app'
import { events } from '@/shell/events'
import { net } from '@/shell/net'
import { asNumber, asRecord, asText, type Fields, rowsOf } from '@/utils/values'
import { paramsOf, readTask } from '@/works/records'
import { coverPlace, pictureRequest } from './pictureRequest'
import type { Series } from './prompts'

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** What is slower than `ms` goes on, and nobody waits for it. */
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

/**
 * What is not marked is made by the service, and paid a second time. So it is told until the service has heard it, in
 * the name of whoever is signed in now, even if they have left by then.
 */
export function markerOf({ id }: Series, place: number) {
  const url = apiClient.buildUrl('Video.groupTaskMark')
  const data = { group_id: id, indexes: String(place) }
  return async () => {
    for (let attempt = 0; attempt < 20; attempt++) {
      if (attempt) await pause(5000)
      const header = buildHeaders(jsonHeader)
      const request = net.request({ url, method: 'POST', header, data, outlivesPage: true })
      const reply = await request.catch(() => undefined)
      if (asRecord(reply?.data).ret === 200) return
    }
  }
}
const lockGroupReference = (series: Series, lock_ref: string) =>
  callGroup(series, 'groupTaskLock', { lock_ref })

/** Waits for the first picture, about eight minutes; empty when it never comes. */
async function pollReferenceImage(task_id: string, hasEnded: () => boolean): Promise<string> {
  for (let query = 0; query < 96 && !hasEnded(); query++) {
    if (query) await pause(5000)
    const task = await askRecord('Video.Query', { task_id }).catch((): Fields => ({}))
    const state = jobState(task.status)
    if (state === 'done') return asText(task.result_url)
    if (state === 'failed') break
  }
  return ''
}

/** Another run may have taken over the rest; then there is nothing left to order. */
async function isTakenOver(series: Series) {
  const claim = await withTimeout(callGroup(series, 'groupTaskClaim', { finish_done: 1 }), 10_000)
  const { indexes } = asRecord(asRecord(claim?.data).data)
  return claim?.ret === 200 && Array.isArray(indexes) && !indexes.length
}

/** Marks each picture that has left the phone and has no answer yet. */
const unanswered = new Set<() => unknown>()
// The phone may end the app, and nobody would hear the answers.
app.onHide(() => unanswered.forEach((mark) => mark()))

/** Whether the service has a picture whose answer was lost. When nobody can tell, a gap is better than a second payment. */
async function isAmongWorks({ id, kind }: Series, place: number): Promise<boolean> {
  await pause(30_000)
  const request = { type: 'image', project: kind.project, page: 1, per_page: 100 }
  const history = await askRecord('Video.History', request).catch(() => undefined)
  const orders = rowsOf(history?.list).map((work) => paramsOf(readTask(work)))
  return !history || orders.some((order) => order.group_id === id && asNumber(order.batch_index) === place)
}

async function submitPicture(series: Series, place: number, reference: string) {
  const mark = markerOf(series, place)
  try {
    const request = pictureRequest(series, place, reference)
    await createTask({ ...request, onLeave: () => unanswered.add(mark) })
    void mark()
  } catch (error) {
    console.warn(`[${series.kind.project}] ${place}`, error)
    if (mayHaveRun(error) && (await isAmongWorks(series, place))) void mark()
  } finally {
    unanswered.delete(mark)
  }
}

let due = 0
/** Points that the series under way will still cost. */
export const pointsDue = () => due

async function orderRest(series: Series, firstTask: string, hasEnded: () => boolean) {
  const reference = series.photo || (await pollReferenceImage(firstTask, hasEnded))
  if (hasEnded()) return
  if (reference) await withTimeout(lockGroupReference(series, reference), 10_000)
  if ((await isTakenOver(series)) || hasEnded()) return
  const places = [...series.stages.keys()].slice(1)
  const orders = [...places, coverPlace].map((place) => submitPicture(series, place, reference))
  await withTimeout(Promise.all(orders), 90_000)
}

/**
 * Orders all that follows the first picture, for as long as the same user is signed in. It belongs to no page: the
 * user may be anywhere, and several series can be under way.
 */
export async function completeSeries(series: Series, firstTask: string) {
  const { kind, industry, description, stages, unitPrice } = series
  const user = useUserStore()
  const token = user.getToken()
  const hasEnded = () => user.getToken() !== token
  const cost = unitPrice * stages.length
  due += cost
  await orderRest(series, firstTask, hasEnded).finally(() => (due -= cost))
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
