/*
 * Checks the question built from an address: which lines appear for each origin, and when there is
 * none.
 */
import { expect, it } from 'vitest'
import type { Query } from '@/shell/pages'
import { buildTopicQuestion } from './topics'

const ask = (query: object) => buildTopicQuestion(query as Query)

it.each([
  {
    when: 'a trend',
    query: { from: 'hot', topic: '海边 日出', hot: '12万' },
    lines: ['话题：海边 日出', '热度：12万'],
  },
  {
    when: 'the news',
    query: { from: 'news', topic: '新'.repeat(121), channel: '科技', src: '晚报' },
    lines: [`资讯：${'新'.repeat(120)}`, '频道：科技', '来源：晚报'],
  },
])('a question about $when names what is known of it', ({ query, lines }) => {
  // Cuts off the opening line and the five lines of wishes at the end.
  expect(ask(query).split('\n').slice(1, -5)).toEqual(lines)
})

// Plain objects inherit constructor, so only own keys of kinds may count.
it.each([{ topic: '海边' }, { topic: '海边', from: 'constructor' }, { from: 'hot' }])(
  'other addresses prepare nothing: %j',
  (query) => expect(ask(query)).toBe(''),
)
