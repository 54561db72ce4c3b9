/*
 * Checks the choice of points packages and the texts for failed payments. The tables mix numbers
 * with texts such as "1.5w" or "6.00", since packages may carry either. Recommended packages are
 * compared by their place in the list, which becomes their id.
 */
import { describe, expect, it } from 'vitest'
import { bestOf, enoughOf, formatPoints, isRecommended } from './packages'
import { explainFailure } from './reasons'

it.each([
  ['1.5w', 15_000],
  ['2W', 20_000],
  ['600.0', 600],
  [undefined, 0],
])('the points %s read %i', (points, shown) => {
  expect(formatPoints(points)).toBe(shown)
})

// In the second offer 15000 / 98 is about 153 points a yuan against 121 for 4600 / 38. Equal
// values keep the first package, as the sort is stable. Without points there is no best one, so
// only is_recommend counts.
it.each([
  {
    offer: 'more points for a yuan',
    packages: [
      { points: 600, price: 6 },
      { points: 1400, price: '12' },
    ],
    at: [1],
  },
  {
    offer: 'points in ten thousands',
    packages: [
      { points: 4600, price: 38 },
      { points: '1.5w', price: 98 },
    ],
    at: [1],
  },
  {
    offer: 'the same value',
    packages: [
      { points: 100, price: 1 },
      { points: 200, price: 2 },
    ],
    at: [0],
  },
  { offer: 'no choice', packages: [{ points: 600, price: 6 }], at: [] },
  { offer: 'no points', packages: [{ price: 6 }, { price: 5, is_recommend: 1 }], at: [1] },
])('of packages with $offer, these are recommended: $at', ({ packages, at }) => {
  const items = packages.map((item, id) => ({ id, ...item }))
  const best = bestOf(items)
  expect(items.filter((item) => isRecommended(item, best)).map(({ id }) => id)).toEqual(at)
})

describe('why nothing was paid', () => {
  // Where two codes occur, the longer INVALID_REQUEST wins over PARAM_ERROR. An unknown reason is
  // shown as it is, cut after 200 characters.
  it.each([
    { reason: 'wx: APPID_MCHID_NOT_MATCH', says: /^AppID 与商户号不匹配/ },
    { reason: 'INVALID_REQUEST, PARAM_ERROR', says: /^请求参数不合法/ },
    { reason: '微信支付未配置', says: /^暂不支持在线支付$/ },
    { reason: 'x'.repeat(250), says: /^x{200}\.\.\.$/ },
    { reason: '套餐已下架', says: /^套餐已下架$/ },
    { reason: 'SIGNATURE_INVALID', says: /^支付签名校验失败/ },
  ])('"$reason" reads $says', ({ reason, says }) => {
    expect(explainFailure(reason).content).toMatch(says)
  })
})

describe('who is short of points', () => {
  const packages = [
    { id: 'small', points: 600, price: '6.00' },
    { id: 'large', points: '1.5w', price: 98 },
    { id: 'middle', points: '1400', price: 12 },
  ]
  // 600 is enough for exactly 600, but 600.01 needs the 1400 package, which is cheaper than the
  // large one. For 20000 none is enough, so the largest is offered.
  it.each([
    { missing: 0, gets: undefined },
    { missing: 0.5, gets: 'small' },
    { missing: 600, gets: 'small' },
    { missing: 600.01, gets: 'middle' },
    { missing: 1030, gets: 'middle' },
    { missing: 1401, gets: 'large' },
    { missing: 20_000, gets: 'large' },
  ])('is offered "$gets" for $missing missing ones', ({ missing, gets }) => {
    expect(enoughOf(packages, missing)?.id).toBe(gets)
  })
})
