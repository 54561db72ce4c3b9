/*
 * Checks that a balance of 0 stays 0, while an empty one or a refused request gives undefined, so
 * that pages can tell "none" from "unknown".
 */
import { expect, it } from 'vitest'
import { serve, success } from '@/service/http/testing'
import { loadPoints } from './useBalance'

it.each([
  { answer: success({ balance: '12.5' }), points: 12.5 },
  { answer: success({ balance: 0 }), points: 0 },
  { answer: success({ balance: '', productions: 3 }), points: undefined },
  { answer: success({ ret: 500, balance: 7 }), points: undefined },
])('$answer.data.data are $points points', async ({ answer, points }) => {
  serve(answer)
  expect(await loadPoints()).toBe(points)
})
