/*
 * Checks the price of one copy and the request body of a `grok` order, for the usual form with a
 * few fields changed and, in some cases, with a tenant's own prices.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { grok } from './grok'

const urls = Array.from({ length: 9 }, (_, index) => `https://a.b/${index}.png`)
const body = { model: 'grok-video-3', prompt: '猫', aspect_ratio: '9:16', size: '720P', is_notice: 0 }

// A tenant's table replaces the built-in one as a whole: where it prices only 6 seconds, 15
// seconds cost the fallback of 12 and not the usual 18.
it.each([
  { of: 'the usual choices', chosen: {}, price: 18, sent: { seconds: 15 } },
  { of: 'a short clip', chosen: { seconds: 6 }, price: 8, sent: { seconds: 6 } },
  { of: 'a tenant’s own price', chosen: {}, prices: { 15: '20' }, price: 20, sent: {} },
  { of: 'a length that the tenant has not priced', chosen: {}, prices: { 6: 9 }, price: 12, sent: {} },
  { of: 'pictures that are not shown', chosen: { images: urls }, price: 18, sent: { images: '[]' } },
  {
    of: 'more pictures than the model takes',
    chosen: { mode: 'image', images: urls },
    price: 18,
    sent: { images: JSON.stringify(urls.slice(0, 7)) },
  },
])('$of: $price points a copy', ({ chosen, prices = {}, price, sent }) => {
  const form = { ...grok.form, prompt: '猫', ...chosen } as typeof grok.form
  const job = grok.job(form, priceList({ grok: { duration: prices } }))
  expect(job.price).toBe(price)
  // `toMatchObject` ignores fields that are not named, so an empty `sent` still checks the common
  // body and the points.
  expect(job.request).toMatchObject({ body: { ...body, ...sent, points_cost: price } })
})
