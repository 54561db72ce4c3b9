/*
 * Checks that the search for a template turns pages until it is found or the lists end.
 */
import { expect, it } from 'vitest'
import { sentRequests, serve, success } from '@/service/http/testing'
import { findTemplate } from './promptTemplates'

it.each([
  { where: 'on the second page', id: 3, found: { id: '3' } },
  { where: 'nowhere', id: 9, found: undefined },
])('a template that stands $where is looked for in its category', async ({ id, found }) => {
  // After page 1, 2 of 3 rows are seen, so page 2 follows; there 3 of 3 ends it. The number 3
  // matches the text '3'.
  const answers = [[{ id: 1 }, { id: 2 }], [{ id: '3' }]]
  serve(() => success({ list: answers.shift(), total: 3 }))
  expect(await findTemplate({ id, category_id: '4', project_code: 'banana' })).toEqual(found)
  const asked = sentRequests().map(({ url }) => new URL(url).searchParams)
  expect(asked.map((query) => [query.get('category_id'), query.get('page')])).toEqual([
    ['4', '1'],
    ['4', '2'],
  ])
})
