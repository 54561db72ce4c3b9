import { expect, it } from 'vitest'
import { hotcopyStatusText } from './film'
import { readTask } from './records'
import { normalizeWorkItem } from './readWork'

it.each([
  { film: 'an all-round film', model_code: 'hotcopy_work', text: '有镜头失败' },
  { film: 'a copied film', model_code: 'hotcopy', text: '不符合规范' },
])('$film with one blocked shot reads "$text"', ({ model_code, text }) => {
  const record = { id: 1, status: 'success', project_code: 'hotcopy', model_code, film_status: 'needs_check' }
  const film = normalizeWorkItem(readTask({ ...record, shots: [{ status: 'failed', blocked: 1 }] }))
  expect(hotcopyStatusText(film)).toBe(text)
})
