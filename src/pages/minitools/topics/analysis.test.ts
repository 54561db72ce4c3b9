/*
 * Checks how a loose answer becomes a topic analysis, how a script is split into labelled rows and
 * how a heat is shortened. Each case passes plain data to one function and compares the whole
 * result.
 */
import { describe, expect, it } from 'vitest'
import { formatHeat, normalizeTopicAnalysis, readScript } from './analysis'

const empty = { angles: [], titles: [], risk: '', verify: [], script: '' }
/**
 * Used both bare and inside a fence. It has no verify, so that list stays empty in the results.
 */
const inner = '{"angles":["角度"],"titles":["标题"],"risk":"谨慎","script":"开场：你好"}'

it.each([
  {
    answer: 'the fields themselves, with blanks, numbers and too many entries',
    data: {
      angles: [' 一 ', 2, '', '二', '三', '四'],
      titles: 'x',
      risk: 5,
      verify: ['a', 'b', 'c', 'd', 'e'],
    },
    is: { ...empty, angles: ['一', '二', '三'], verify: ['a', 'b', 'c', 'd'] },
  },
  {
    answer: 'an object in the script',
    data: { script: inner },
    is: { ...empty, angles: ['角度'], titles: ['标题'], risk: '谨慎', script: '开场：你好' },
  },
  {
    answer: 'an object in a fence, beside a field of its own',
    data: { titles: ['自己的'], script: `好的：\n\`\`\`json\n${inner}\n\`\`\`` },
    is: { ...empty, angles: ['角度'], titles: ['自己的'], risk: '谨慎', script: '开场：你好' },
  },
  {
    answer: 'an object without a script',
    data: { script: '{"angles":["角度"]}' },
    is: { ...empty, angles: ['角度'] },
  },
  { answer: 'a broken object', data: { script: '{"angles":["角' }, is: empty },
  { answer: 'a text with a bracket', data: { script: '说 {名字}' }, is: { ...empty, script: '说 {名字}' } },
])('an analysis reads $answer', ({ data, is }) => expect(normalizeTopicAnalysis(data)).toEqual(is))

describe('a script', () => {
  // 时间 has the form of a label but is not a known one, so its line stays whole.
  it('has labels only where they are known', () =>
    expect(readScript('开场： 你好\r\n\n时间：三点\n结尾:再见')).toEqual([
      { label: '开场', text: '你好' },
      { label: '', text: '时间：三点' },
      { label: '结尾', text: '再见' },
    ]))
})

// 12345 is 1.2345 times ten thousand and is cut to one decimal; below ten thousand the number
// stands as it is.
it.each([
  [12345, '1.2万'],
  ['234567891', '2.3亿'],
  [9999, '9999'],
  [undefined, '0'],
])('a heat of %s reads %s', (heat, text) => expect(formatHeat(heat)).toBe(text))
