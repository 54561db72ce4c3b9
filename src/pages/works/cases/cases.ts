import { askRecord, askService } from '@/service/askService'
import { readPage } from '@/ui/list/usePagedList'
import { asNumber, asText, type Fields } from '@/utils/values'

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

export const loadCaseCategories = async () =>
  readPage(await askService('Case/getCaseCategory'), ({ id, name }) => ({
    id: asNumber(id),
    name: asText(name),
  }))

export const loadCases = async (category_id: number, page: number, limit: number) =>
  readPage(await askService('Case/getCaseList', { page, limit, category_id }), readCase)

export const loadCase = async (id: string) => readCase(await askRecord('Case/getDetail', { id }))
