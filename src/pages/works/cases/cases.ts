import { apiClient } from '@/service/http'
import { readPage } from '@/ui/list/usePagedList'
import { asNumber, asRecord, asText, type Fields } from '@/utils/values'

/** An example video of the tenant's. The creator fills its form from the whole record. */
export interface CaseRecord extends Fields {
  id: string
  prompt: string
  /** Its reference picture; empty when it has none. */
  image_url: string
  result_url: string
  status: unknown
}

const readCase = (row: Fields): CaseRecord => ({
  ...row,
  id: asText(row.id),
  prompt: asText(row.prompt),
  image_url: asText(row.image_url),
  result_url: asText(row.result_url),
  status: row.status,
})

/** The list itself says what went wrong, and offers to try again. */
const options = { silent: true, timeout: 15_000 }

export async function loadCaseCategories() {
  const { data } = await apiClient.get('Case/getCaseCategory', {}, options)
  return readPage(data, ({ id, name }) => ({ id: asNumber(id), name: asText(name) }))
}

export async function loadCases(category_id: number, page: number, limit: number) {
  const { data } = await apiClient.get('Case/getCaseList', { page, limit, category_id }, options)
  return readPage(data, readCase)
}

export async function loadCase(id: string) {
  const { data } = await apiClient.get('Case/getDetail', { id }, options)
  return readCase(asRecord(data))
}
