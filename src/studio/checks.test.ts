import { expect, it, vi } from 'vitest'
import { sentMethods, serve, success } from '@/service/http/testing'
import { findRefusal } from './checks'

const shots = (count: number, refused: Record<number, string> = {}) =>
  Array.from({ length: count }, (_, place) => refused[place] ?? `第 ${place} 镜的猫`)

const refusal = { code: 2002, msg: '请修改' }
it.each([
  { when: 'nothing is wrong', texts: shots(36, { 1: '一' }), place: undefined, most: 1 },
  { when: 'there are no words', texts: ['', ' '], place: undefined, most: 0 },
  { when: 'one shot has a refused word', texts: shots(60, { 41: '违禁二' }), place: 41, most: 61 },
  { when: 'two have one', texts: shots(9, { 3: '违禁三', 7: '违禁四' }), place: 3, most: 10 },
  {
    when: 'the words are too many to be read at once',
    texts: shots(6, { 0: '五'.repeat(1900), 5: `违禁${'六'.repeat(1900)}` }),
    place: 5,
    most: 3,
  },
  {
    when: 'nobody can look at the words',
    texts: shots(3, { 1: '违禁七' }),
    answer: { code: 2001, msg: '审核服务暂不可用' },
    place: undefined,
    most: 1,
  },
])(
  'finds shot $place with at most $most questions when $when',
  async ({ texts, answer = refusal, place, most }) => {
    serve((_, body) => success((body as { text: string }).text.includes('违禁') ? answer : { code: 200 }))
    const named = texts.map((text, place): [string, string] => [`第 ${place} 镜`, text])
    const refused = await findRefusal(named, 'Generate.SubmitWorkDraft')
    expect(refused).toBe(place === undefined ? undefined : `第 ${place} 镜：请修改`)
    expect(sentMethods().length).toBeLessThanOrEqual(most)
  },
)

it('waits for a silent check only once, however long the film is', async () => {
  let asked = 0
  serve(() => (asked++, new Promise(() => {})))
  void findRefusal(
    shots(9, {}).map((text) => ['', text.padEnd(900, '八')]),
    'Hotcopy.Shots',
  )
  await vi.waitFor(() => expect(asked).toBe(5))
})
