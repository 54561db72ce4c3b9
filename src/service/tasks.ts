import { events } from '@/shell/events'
import { asRecord, asText, type Fields } from '@/utils/values'
import { apiClient, ApiError, mayHaveRun } from './http'
import { toError } from './http/reply'

/** What ties the copies of one submit together: the works show them as one group. */
export function newBatch(now = Date.now()) {
  const group_id = `grp_${now}_${Math.floor(Math.random() * 100_000)}`
  const first = (Math.floor(now / 60_000) % 9) * 10
  return (copy: number) => ({ group_id, batch_index: first + copy })
}

export interface TaskRequest {
  method: string
  verb?: 'get' | 'post'
  body: Fields
  /** By which number the service says that the points are short, where that is not 402. */
  shortCode?: number
  /** The job can be followed by its id alone: an answer without one is a refusal. */
  needsId?: boolean
  /** The answer's own `ret` of 0 is a success, too. */
  takesZero?: boolean
  /** Runs right before the job leaves the phone, after the check of its words. Throwing stops it. */
  onLeave?: () => void
}

/** A job that the service has taken. */
export interface Task {
  id: string
  /** All that the service said about it. */
  answer: Fields
  /** The same as it came, where that may be a mere text. */
  payload?: unknown
}

const notEnough = 402

/** Submits one paid job. Its caller tells how it went. */
export async function createTask(request: TaskRequest): Promise<Task> {
  const { method, verb = 'post', body, shortCode = notEnough, needsId, takesZero, ...options } = request
  const { code, ret, msg, data } = await apiClient[verb](method, body, { ...options, silent: true }).catch(
    explain,
  )
  if (ret !== 200 && !(takesZero && ret === 0))
    throw new ApiError(msg, { ret: ret === shortCode ? notEnough : ret || code, data })
  const answer = asRecord(data)
  const ids = [answer.search_id, answer.task_id, asRecord(answer.data).task_id, answer.id]
  const id = ids.map(asText).find(Boolean) ?? ''
  if (needsId && !id) throw new ApiError(asText(answer.msg) || '任务提交失败', { data })
  events.emit('works:added')
  return { id, answer, payload: data }
}

/** By these words the service says that something `wasRemoved`. */
export const removedWords = /不存在|已下架|已被?删除/
/** The service has no such thing, or no longer: another phone may have deleted it. */
export const wasRemoved = (error: unknown): error is ApiError =>
  error instanceof ApiError && (error.ret === 404 || removedWords.test(error.message))

function explain(error: unknown): never {
  if (mayHaveRun(error)) {
    events.emit('works:added')
    const reason = error.originalError ? '网络中断' : '服务器繁忙'
    throw new ApiError(`${reason}，任务可能已提交，请先到作品中查看`, { ...error })
  }
  // A refusal that comes with an HTTP error has its words in the reply.
  throw error instanceof ApiError && error.statusCode ? toError(error.data, '提交失败') : error
}

/** The service's ways to say that the points do not cover a job. */
export const isShortOfPoints = (error: unknown) =>
  error instanceof ApiError && (error.ret === notEnough || /积分不足|余额不足/.test(error.message))

/** The points that a job needs, where the refusal tells them. */
export function pointsNeeded(error: unknown): number | undefined {
  const [, points] =
    /(?:约需|需要|消耗)[:：\s]*(\d+(?:\.\d+)?)/.exec(error instanceof ApiError ? error.message : '') ?? []
  return Number(points) || undefined
}
