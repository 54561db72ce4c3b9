import { askRecord } from '@/service/askService'
import { apiClient } from '@/service/http'
import { createTask } from '@/service/tasks'
import { useUserStore } from '@/service/user'
import { events } from '@/shell/events'
import { asRecord, asText, type Fields } from '@/utils/values'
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

/** What is not marked is made by the service, and paid a second time. */
const markGroupStages = (series: Series, place: number) =>
  callGroup(series, 'groupTaskMark', { indexes: String(place) })
const lockGroupReference = (series: Series, lock_ref: string) =>
  callGroup(series, 'groupTaskLock', { lock_ref })

/** Waits for the first picture, about eight minutes; empty when it never comes. */
async function pollReferenceImage(task_id: string, hasEnded: () => boolean): Promise<string> {
  for (let query = 0; query < 96 && !hasEnded(); query++) {
    if (query) await pause(5000)
    const task = await askRecord('Video.Query', { task_id }).catch((): Fields => ({}))
    const status = asText(task.status).toLowerCase()
    if (status === 'success') return asText(task.result_url)
    if (status === 'failed') break
  }
  return ''
}

/** Another run may have taken over the rest; then there is nothing left to order. */
async function isTakenOver(series: Series) {
  const claim = await withTimeout(callGroup(series, 'groupTaskClaim', { finish_done: 1 }), 10_000)
  const { indexes } = asRecord(asRecord(claim?.data).data)
  return claim?.ret === 200 && Array.isArray(indexes) && !indexes.length
}

async function submitPicture(series: Series, place: number, reference: string) {
  try {
    await createTask(pictureRequest(series, place, reference))
    void markGroupStages(series, place)
  } catch (error) {
    console.warn(`[${series.kind.project}] ${place}`, error)
  }
}

/**
 * Orders all that follows the first picture, for as long as the same user is signed in. It belongs to no page: the
 * user may be anywhere, and several series can be under way.
 */
export async function completeSeries(series: Series, firstTask: string) {
  const { kind, industry, description, stages } = series
  const user = useUserStore()
  const token = user.getToken()
  const hasEnded = () => user.getToken() !== token

  void markGroupStages(series, 0)
  events.emit('works:added')
  const reference = series.photo || (await pollReferenceImage(firstTask, hasEnded))
  if (hasEnded()) return
  if (reference) await withTimeout(lockGroupReference(series, reference), 10_000)
  if (!(await isTakenOver(series)) && !hasEnded()) {
    const places = [...stages.keys()].slice(1)
    const orders = [...places, coverPlace].map((place) => submitPicture(series, place, reference))
    await withTimeout(Promise.all(orders), 90_000)
    events.emit('works:added')
    events.emit('points:changed')
  }
  if (hasEnded()) return
  void callGroup(series, 'GenerateGroupNote', {
    project: kind.project,
    project_name: industry.projectName,
    base_prompt: description,
    stages: stages.map(({ name }) => name).join('、'),
    industry: kind.industry,
  })
}
