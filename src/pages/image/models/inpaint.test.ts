/*
 * Checks the price and the exact request of an edit with and without a mask, and that a form
 * filled from another page does not keep a mask drawn for an earlier picture.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { readGiven } from '@/studio/studio'
import { inpaint } from './inpaint'

const image = 'https://a.b/1.png'
const mask = 'https://a.b/mask.png'
/**
 * The service gets the pictures as JSON text, not as an array, even though there is just one.
 */
const body = {
  model: 'inpaint',
  prompt: '换成沙发',
  images: `["${image}"]`,
  aspect_ratio: '1:1',
  is_notice: 0,
}

it.each([
  { of: 'with a mask', masks: [mask], priced: { default: '12.5' }, price: 12.5, sent: { mask_url: mask } },
  { of: 'without one', masks: [], priced: { default: 0 }, price: 10, sent: {} },
])('an edit $of costs $price points', ({ masks, priced, price, sent }) => {
  const form = { images: [image], mask: masks, prompt: '换成沙发' }
  const job = inpaint.job(form, priceList({ inpaint: { base: priced } }))
  expect(job.price).toBe(price)
  // The strict comparison also tells a missing key from one that is undefined: without a mask,
  // mask_url must not be in the body at all.
  expect(job.request).toStrictEqual({
    method: 'Video.Create',
    body: { ...body, points_cost: price, ...sent },
  })
})

// A new picture replaces the mask too, by its own or by none. Words alone bring no picture, so the
// old pair stays together.
it.each([
  { of: 'an edit with a mask', given: { image, mask_url: mask }, left: { images: [image], mask: [mask] } },
  { of: 'another picture', given: { image }, left: { images: [image], mask: [] } },
  { of: 'words alone', given: { prompt: '换成沙发' }, left: { images: ['old'], mask: ['old mask'] } },
])('$of never meets the mask of another picture', ({ given, left }) => {
  const form = { images: ['old'], mask: ['old mask'], prompt: '' }
  inpaint.takes!.given!(form, readGiven(given))
  expect(form).toMatchObject(left)
})
