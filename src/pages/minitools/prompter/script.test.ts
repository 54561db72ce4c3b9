/*
 * Checks how a script falls into sections, how its reading time is told and how a draft gets its
 * name. The cases stand in tables that feed one expectation each, and nothing is mounted or
 * stored.
 */
import { describe, expect, it } from 'vitest'
import { clock, nameDraft, speakingTime, splitScript } from './script'

describe('sections', () => {
  it.each([
    {
      of: 'two titles alone',
      script: '# 一\n## 二',
      sections: [
        ['一', ''],
        ['二', ''],
      ],
    },
    {
      of: 'lines before the first title',
      script: '\n你好\n # 一\n\n价格',
      sections: [
        ['', '\n你好'],
        ['一', '\n价格'],
      ],
    },
    {
      of: 'a mark without a blank, and seven marks',
      script: '#一\n####### 二',
      sections: [['', '#一\n####### 二']],
    },
    { of: 'a blank title without text', script: '你好\n#  ', sections: [['', '你好']] },
    {
      of: 'a blank title with text',
      script: '你好\n#  \n再见',
      sections: [
        ['', '你好'],
        ['', '再见'],
      ],
    },
    { of: 'blank lines only', script: ' \n\n', sections: [['', '']] },
  ])('of $of', ({ script, sections }) => {
    expect(splitScript(script).map(({ title, text }) => [title, text])).toEqual(sections)
  })
})

it('tells times', () => {
  // Blanks and line breaks are not counted: 21 times 2 characters make 42, and 42 / 4.2 gives 10
  // seconds.
  expect(clock(speakingTime('你 好\n'.repeat(21)))).toBe('00:10')
  // Minutes are not folded into hours.
  expect(clock(7500)).toBe('125:00')
})

describe('a draft', () => {
  // The name equals the first twelve characters of the text, so another text that begins alike
  // collides with it.
  const saved = { name: '大家好，欢迎来到我的频道', text: '大家好，欢迎来到我的频道！今天聊手机。', time: 1 }
  it.each([
    {
      when: 'typed, also if another text has that name',
      typed: ` ${saved.name} `,
      text: '别的',
      name: saved.name,
    },
    { when: 'of its beginning', text: ' 一二三 四五六七\n八九十一二三四', name: '一二三四五六七八九十一二' },
    { when: 'of the same text again', text: saved.text, name: saved.name },
    {
      when: 'with a number, of another text that begins alike',
      text: `${saved.text}再见`,
      name: `${saved.name} 2`,
    },
    { when: 'without half an emoji', text: '一二三四五六七八九十一😀', name: '一二三四五六七八九十一' },
  ])('has a name $when', ({ typed = '', text, name }) => {
    // The emoji takes two UTF-16 units, the 12th and 13th; the cut after twelve would leave its
    // first half.
    expect(nameDraft(typed, text, [saved])).toBe(name)
  })
})
