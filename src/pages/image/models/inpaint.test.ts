import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { inpaint } from './inpaint'

const image = 'https://a.b/1.png'
const mask = 'https://a.b/mask.png'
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
  expect(job.request).toStrictEqual({
    method: 'Video.Create',
    body: { ...body, points_cost: price, ...sent },
  })
})
