import { expect, it } from 'vitest'
import { sentMethods, serve, success } from '@/service/http/testing'
import { findRefusal } from './checks'

const shots = (count: number, refused: Record<number, string> = {}) =>
  Array.from({ length: count }, (_, place) => refused[place] ?? `第 ${place} 镜的猫`)

it.each([
  { when: 'nothing is wrong', texts: shots(36, { 1: '一' }), place: undefined, most: 1 },
  { when: 'there are no words', texts: ['', ' '], place: undefined, most: 0 },
  { when: 'one shot has a refused word', texts: shots(60, { 41: '违禁二' }), place: 41, most: 13 },
  { when: 'two have one', texts: shots(9, { 3: '违禁三', 7: '违禁四' }), place: 3, most: 9 },
  {
    when: 'the words are too many to be read at once',
    texts: shots(6, { 0: '五'.repeat(1900), 5: `违禁${'六'.repeat(1900)}` }),
    place: 5,
    most: 9,
  },
])('finds shot $place with at most $most questions when $when', async ({ texts, place, most }) => {
  serve((_, body) =>
    success((body as { text: string }).text.includes('违禁') ? { code: 2002, msg: '请修改' } : { code: 200 }),
  )
  const named = texts.map((text, place): [string, string] => [`第 ${place} 镜`, text])
  const refusal = await findRefusal(named, 'Generate.SubmitWorkDraft')
  expect(refusal).toBe(place === undefined ? undefined : `第 ${place} 镜：请修改`)
  expect(sentMethods().length).toBeLessThanOrEqual(most)
})
