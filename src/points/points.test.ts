/*
 * Pins down how a price list treats what a tenant may have written: text, zero, something
 * unreadable or nothing. The cases hand plain objects to `priceList`, so no request is made.
 */
import { describe, expect, it } from 'vitest'
import { priceList, roundPoints } from './points'

describe('the price of a model', () => {
  const read = (model: object) => priceList({ image: { model } })
  it.each([
    { when: 'the service prices it', model: { pro: '12.5' }, price: 12.5, free: 12.5 },
    { when: 'its price is 0', model: { pro: 0 }, price: 15, free: 0 },
    { when: 'its price is unreadable', model: { pro: 'abc' }, price: 15, free: 15 },
    { when: 'nothing is priced', model: {}, price: 15, free: 15 },
  ])('is $price, or $free where 0 means free, when $when', ({ model, price, free }) => {
    expect(read(model).price(['image', 'model', 'pro'], 15)).toBe(price)
    expect(read(model).price(['image', 'model', 'pro'], 15, true)).toBe(free)
  })

  it('comes from the tenant’s whole table, or from ours', () => {
    const ours = { 5: 8 }
    expect(read({ 10: '12' }).table(['image', 'model'], ours)).toEqual({ 10: 12 })
    // `toBe` asks for the same object: without a tenant's table the built-in one is handed on, not
    // copied.
    expect(read({}).table(['image', 'model'], ours)).toBe(ours)
  })
})

it('a total is rounded once', () => {
  // 8.333 * 3 is 24.999 and becomes 25. Rounding each price first would give 8.33 * 3 = 24.99.
  expect(roundPoints(8.333 * 3)).toBe(25)
  expect(roundPoints(25 - 24.5)).toBe(0.5)
})
