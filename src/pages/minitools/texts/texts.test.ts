/*
 * Runs the text tools against tables of inputs and expected results: counts, repeated lines,
 * Base64 and the marking of banned words. The functions are called directly and nothing is set up
 * beforehand, so no case depends on another.
 */
import { describe, expect, it } from 'vitest'
import { decodeBase64, encodeBase64 } from './base64'
import { countText } from './counts'
import { countLines, removeRepeats } from './lines'
import { marker, markWords } from './rewriteDraft'

describe('counts', () => {
  // For "Hello, 世界! 123". The 3 words in its row are two Chinese characters and one run of
  // letters.
  const sentence = { total: 14, solid: 12, chinese: 2, english: 1, digits: 3, marks: 2, blanks: 2 }
  // 449 characters make 1.497 minutes, rounded to 1; 450 make 1.5, rounded up to 2. The apostrophe
  // splits don't into two words, and full-width letters and digits are not counted.
  it.each([
    { text: '', counts: { total: 0, lines: 0, paragraphs: 0, words: 0, minutes: 0 } },
    { text: ' ', counts: { lines: 1, paragraphs: 0, blanks: 1, solid: 0 } },
    { text: 'Hello, 世界! 123', counts: { ...sentence, lines: 1, paragraphs: 1, words: 3, minutes: 1 } },
    { text: "don't ＡＢ１２", counts: { english: 2, digits: 0, chinese: 0 } },
    { text: '好😀', counts: { total: 3, solid: 3, words: 1, marks: 0 } },
    { text: '一\n  \n\n二\n', counts: { lines: 5, paragraphs: 2 } },
    { text: '字'.repeat(449), counts: { minutes: 1 } },
    { text: '字'.repeat(450), counts: { minutes: 2 } },
  ])('of "$text"', ({ text, counts }) => {
    // Compares only the counts that a row names.
    expect(countText(text)).toMatchObject(counts)
  })
})

describe('repeated lines', () => {
  const usual = { ignoresCase: true, trims: true, sorts: false, keepsEmpty: false }
  // In the sorted row, B is dropped for the earlier b before anything is sorted.
  it.each([
    { lines: ['Apple', 'apple', '', 'Apple '], left: ['Apple'] },
    { lines: ['Apple', 'apple', 'Apple'], rules: { ignoresCase: false }, left: ['Apple', 'apple'] },
    { lines: ['  ', 'a', '  ', ''], rules: { trims: false }, left: ['  ', 'a'] },
    { lines: ['', 'a', '', ''], rules: { keepsEmpty: true }, left: ['', 'a'] },
    { lines: ['张', 'b', '李', 'A', 'B', '安'], rules: { sorts: true }, left: ['安', '李', '张', 'A', 'b'] },
  ])('of $lines with $rules leave $left', ({ lines, rules, left }) => {
    expect(removeRepeats(lines.join('\n'), { ...usual, ...rules })).toEqual({
      text: left.join('\n'),
      before: lines.length,
      after: left.length,
    })
  })

  it('know the line breaks of other systems, and an empty text has no line', () => {
    // The final line break leaves an empty fourth line, which is counted before but not kept.
    expect(removeRepeats('a\r\nb\r\na\r\n', usual)).toEqual({ text: 'a\nb', before: 4, after: 2 })
    expect(countLines('')).toBe(0)
  })
})

describe('Base64', () => {
  it.each([
    { text: 'abc', code: 'YWJj' },
    { text: '中', code: '5Lit' },
    { text: '猫😀\n', code: '54yr8J+YgAo=' },
  ])('writes "$text" as $code and reads it again', ({ text, code }) => {
    expect(encodeBase64(text)).toBe(code)
    expect(decodeBase64(code)).toEqual({ text })
  })

  // 5Lg= holds the bytes E4 B8; the absent third is read as zero, which gives the point 4E00, 一.
  it.each([
    { code: 'QQ==QQ==', text: 'AA' },
    { code: 'YW\n Jj-_', text: 'abc' },
    { code: ' ，。', fault: '没有可解码的内容' },
    { code: 'YWJ', fault: 'Base64 长度不对，请检查是否复制完整' },
    { code: '====', fault: '含非法字符，不是有效的 Base64' },
    // A sequence that is cut off, a surrogate, and four bytes beyond the last character.
    { code: '5Lg=', text: '一' },
    { code: '7aCA', text: '�' },
    { code: '9////w==', text: '�' },
  ])('reads "$code" as "$text" $fault', ({ code, text, fault }) => {
    expect(decodeBase64(code)).toEqual(fault ? { fault } : { text })
  })
})

describe('a text to rewrite', () => {
  // Longer words go first: if 最 were taken before 最好, a 好 would be left behind. The count is of
  // distinct words given, found or not, hence 1 in the last row.
  it.each([
    { text: '这是最好的', banned: ['最', '最好'], marked: `这是${marker}的`, count: 2 },
    { text: ' 最低价，最低价 ', banned: [' 最低价', '最低价', ''], marked: `${marker}，${marker}`, count: 1 },
    { text: '绝对违规，违规', banned: ['绝对', '违规'], marked: `${marker}${marker}，${marker}`, count: 2 },
    { text: '普通的话', banned: ['第一'], marked: '普通的话', count: 1 },
  ])('"$text" without $banned', ({ text, banned, marked, count }) => {
    expect(markWords(text, banned)).toEqual({ text: marked, count, truncated: false })
  })

  it.each([
    { end: '第一'.repeat(60), left: '' },
    { end: `好😀${'好'.repeat(9)}`, left: '好' },
  ])('is cut before what would be halved: $end', ({ end, left }) => {
    // This leaves room for two of 600 characters: 〔此 of a marker, which is removed, or 好 and half
    // an emoji, which loses that half.
    const start = '字'.repeat(598)
    expect(markWords(start + end, ['第一'])).toEqual({ text: start + left, count: 1, truncated: true })
  })
})
