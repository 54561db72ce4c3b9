import { net } from '@/shell/net'
import { asRecord } from '@/utils/values'
import { apiClient } from './http'

/** The payload of a public method. Goes past the service client, which would tell the user of a failure. */
export async function rawServiceGet(method: string, timeout = 8000): Promise<unknown> {
  const reply = await net.request({ url: apiClient.buildUrl(method), timeout }).catch(() => undefined)
  const { ret, data } = asRecord(reply?.data)
  return reply?.statusCode === 200 && ret === 200 ? (data ?? undefined) : undefined
}
