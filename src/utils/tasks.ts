import { apiClient, ApiError } from './http'
import { asRecord, asText, type Fields } from './values'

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
  silent?: boolean
}

/** Submits one job and returns its task id. */
export async function createTask({ method, verb = 'post', body, silent }: TaskRequest): Promise<string> {
  const { code, ret, msg, data } = await apiClient[verb](method, body, { silent }).catch(tellIfLost)
  if (ret !== 200) throw new ApiError(msg || '提交失败', { ret: ret || code, data })
  const answer = asRecord(data)
  return asText(answer.task_id) || asText(asRecord(answer.data).task_id) || asText(answer.id)
}

/** Without an answer the job may run all the same, and whoever tries again pays twice. */
export const mayHaveRun = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.originalError !== undefined

function tellIfLost(error: unknown): never {
  if (!mayHaveRun(error)) throw error
  throw new ApiError('网络中断，任务可能已提交，请先到作品中查看', { originalError: error.originalError })
}

/** The service's ways to say that the points do not cover a job. */
export const isShortOfPoints = (error: unknown) =>
  error instanceof ApiError && (error.ret === 402 || /积分不足|余额不足/.test(error.message))
