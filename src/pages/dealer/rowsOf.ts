import { asRecord, type Fields } from '@/utils/values'

/** The rows of a list, which the service sends as `list` or by itself. */
export function rowsOf(data: unknown): Fields[] {
  const { list = data } = asRecord(data)
  return Array.isArray(list) ? list.map(asRecord) : []
}
