import { net } from '@/shell/net'
import { asRecord } from '@/utils/values'
import { apiClient } from './http'

/** The payload of a public method, past the service client: nobody needs to hear that there is none. */
export async function rawServiceGet(method: string, timeout = 8000): Promise<unknown> {
  const reply = await net.request({ url: apiClient.buildUrl(method), timeout }).catch(() => undefined)
  const { ret, data } = asRecord(reply?.data)
  return reply?.statusCode === 200 && ret === 200 ? (data ?? undefined) : undefined
}
