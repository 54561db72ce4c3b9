import { asRecord, type Fields, isRecord } from '@/utils/values'
import { apiClient, ApiError } from './http'

interface AskOptions {
  verb?: 'get' | 'post'
  timeout?: number
}

/** The payload of an answer. The service can also refuse within a successful reply. */
export async function askService(
  method: string,
  params: Fields = {},
  { verb = 'get', timeout = 15_000 }: AskOptions = {},
): Promise<unknown> {
  const { code, msg, data } = await apiClient[verb](method, params, { silent: true, timeout })
  if (code !== 200) throw new ApiError(msg, { ret: code, data })
  return data
}

/** The same for a payload with named fields, which some methods put one level deeper. */
export async function askRecord(method: string, params?: Fields, options?: AskOptions): Promise<Fields> {
  const data = asRecord(await askService(method, params, options))
  return isRecord(data.data) ? data.data : data
}
