/*
 * Checks the sentence that names a film's or drama's cost before it is paid, by giving `filmAhead`
 * and `videosAhead` fixed rates and stages of a drama.
 */
import { expect, it } from 'vitest'
import { type Drama, emptyDrama } from './drama/drama/drama'
import { builtInPrices, videosAhead } from './drama/drama/prices'
import { filmAhead } from './video/workbench/allround'

/**
 * One rate is a number, the other text. The 180 points expected for 30 seconds match the latter:
 * 30 × 6.
 */
const rates = { unit_points: { '480P': 3, '720P': '6' } }
const dramaLine = (given: object) => videosAhead(builtInPrices, { ...emptyDrama(), ...given } as Drama)
const script = { title: '雨夜', locations: [], props: [], episodes: [] }
/**
 * Both episodes count: 50 + 39 = 89 seconds, at 3 points each, make 267.
 */
const shots = [
  { duration: 50, episode: 1 },
  { duration: 39, episode: 2 },
]

it.each([
  { at: 'an idea for a film', line: filmAhead(30, rates), reads: '成片约 180 积分，下一步再付' },
  { at: 'the same before its rates are told', line: filmAhead(30), reads: '成片另外计费，下一步再付' },
  {
    at: 'an idea for a drama',
    line: dramaLine({}),
    reads: '拍成视频预估消耗：3集 × 30秒 = 90秒，3点/秒，共约 270 积分，图片另计',
  },
  { at: 'a written script', line: dramaLine({ script }), reads: '' },
  {
    at: 'the pictures of its people',
    line: dramaLine({ step: 1, script, people: [{ name: '小满' }], shots }),
    reads: '拍成视频约 267 积分，下一步再付',
  },
])('who pays for $at reads "$reads"', ({ line, reads }) => {
  expect(line).toBe(reads)
})
