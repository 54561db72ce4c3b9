/*
 * Checks the price of one copy and the body that is sent, for the default model, the other model,
 * a tenant's own price and too many pictures.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { banana } from './banana'

/**
 * What the default choices send; a row names only its differences.
 */
const body = { model: 'banana2', prompt: '猫', images: '[]', aspect_ratio: '1:1', type: 'image' }
/**
 * Two more than the limit. The row puts an empty entry in front, which must not use up one of the
 * ten places.
 */
const urls = Array.from({ length: 12 }, (_, index) => `https://a.b/${index}.png`)

it.each([
  { of: 'the usual choices', chosen: {}, prices: {}, price: 10, sent: {} },
  { of: 'the quick model', chosen: { model: 'banana' }, prices: {}, price: 8, sent: { model: 'banana' } },
  { of: 'a tenant’s own price', chosen: {}, prices: { banana2: '12', banana: 0 }, price: 12, sent: {} },
  {
    of: 'too many pictures',
    chosen: { images: ['', ...urls] },
    prices: {},
    price: 10,
    sent: { images: JSON.stringify(urls.slice(0, 10)) },
  },
])('$of: $price points a copy', ({ chosen, prices, price, sent }) => {
  const form = { ...banana.form, prompt: '猫', ...chosen } as typeof banana.form
  const job = banana.job(form, priceList({ banana: { model: prices } }))
  expect(job.price).toBe(price)
  expect(job.request).toMatchObject({ body: { ...body, ...sent } })
})
