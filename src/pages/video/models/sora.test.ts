/*
 * Checks how the Sora studio prices a copy, names the model it orders, offers lengths and takes
 * over given values. Prices come from a small combo table keyed by model and length, such as
 * sora-2_4, and each test calls one step of the studio directly.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { readGiven } from '@/studio/studio'
import { lengthsOf, sora } from './sora'

const form = { ...sora.form, prompt: '猫' }
const pricesOf = (combo: object) => priceList({ sora2: { combo } })
const url = 'https://a.b/1.png'

// The form starts at 4 seconds, so sora-2_4 is the entry that counts; 10 points is the price
// without one.
it.each([
  { of: 'a tenant’s own price', combo: { 'sora-2_4': '12.5' }, price: 12.5 },
  { of: 'another model’s price alone', combo: { 'sora-2-pro_4': 60 }, price: 10 },
  { of: 'the number 0, which is no price', combo: { 'sora-2_4': 0 }, price: 10 },
  { of: 'the text "0", which is a free copy', combo: { 'sora-2_4': '0' }, price: 0 },
  { of: 'an empty text', combo: { 'sora-2_4': '' }, price: 10 },
])('$of: $price points a copy', ({ combo, price }) => {
  const job = sora.job(form, pricesOf(combo))
  expect(job).toMatchObject({ price, request: { body: { points_cost: price } } })
})

// The first case holds a picture in text mode and expects an empty list; the second has two and
// expects the first alone.
it.each([
  {
    chosen: { aspect_ratio: '9:16', duration: 10, images: [url] },
    sent: { model: 'sora-2-portrait-10s', images: '[]' },
  },
  {
    chosen: { mode: 'image', images: [url, 'https://a.b/2.png'] },
    sent: { model: 'sora-2-landscape-4s', images: JSON.stringify([url]) },
  },
])('ratio and length travel in the name $sent.model', ({ chosen, sent }) => {
  const job = sora.job({ ...form, ...chosen } as typeof form, pricesOf({}))
  expect(job.request).toMatchObject({ body: { project: 'sora2', ...sent } })
})

// The 12 is listed before the 8 to show that lengths come out sorted; the form's 4 is not among
// them and moves to 8.
it.each([
  { when: 'nothing is priced', combo: {}, lengths: [4, 5, 10, 15], chosen: 4 },
  {
    when: 'the tenant prices others',
    combo: { 'sora-2_12': 18, 'sora-2_8': 12, 'sora-2-pro_4': 60 },
    lengths: [8, 12],
    chosen: 8,
  },
])('offers $lengths seconds when $when', ({ combo, lengths, chosen }) => {
  const prices = pricesOf(combo)
  // adapt writes into the form, so it gets a copy.
  const filled = { ...form }
  sora.adapt!(filled, prices)
  expect(lengthsOf(prices)).toEqual(lengths)
  expect(filled.duration).toBe(chosen)
})

// What tells the two apart is image_url: with it, the picture is left behind and the mode stays
// text.
it.each([
  { what: 'a work, with its picture', left: { image: url }, fills: { mode: 'image', images: [url] } },
  { what: 'a template, without', left: { image: url, image_url: url }, fills: { mode: 'text', images: [] } },
])('takes $what', ({ left, fills }) => {
  const filled = { ...form }
  sora.takes!.given!(filled, readGiven({ prompt: '海', ...left }))
  expect(filled).toMatchObject({ prompt: '海', ...fills })
})
