import { apiClient, ApiError } from '@/utils/http'
import type { Fields } from '@/utils/values'

/** The payload of an answer. The service can also refuse within a successful reply. */
export async function askService(
  method: string,
  params: Fields,
  { verb = 'get', timeout = 15_000 }: { verb?: 'get' | 'post'; timeout?: number } = {},
): Promise<unknown> {
  const { code, msg, data } = await apiClient[verb](method, params, { silent: true, timeout })
  if (code !== 200) throw new ApiError(msg, { ret: code, data })
  return data
}
