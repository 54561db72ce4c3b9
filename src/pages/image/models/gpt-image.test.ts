/*
 * Checks the price and the request of the gptImage job, and how its form takes over what another
 * page leaves. The price list is built from a small table in each case, and the handed-over values
 * pass through readGiven first, so both run together with the studio.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { readGiven } from '@/studio/studio'
import { gptImage } from './gpt-image'

/**
 * Twelve addresses, two more than maxImages, so that the cut shows.
 */
const urls = Array.from({ length: 12 }, (_, index) => `https://a.b/${index}.png`)
/**
 * The space after the prompt is meant to arrive: the job trims for its blank check, not for the
 * request.
 */
const body = {
  model: 'gpt-image-2',
  prompt: '猫 ',
  images: [],
  aspect_ratio: 'auto',
  type: 'image',
  project: 'gpt_image',
}

// A price of 0 counts as none, so the last case costs the default of 10.
it.each([
  { of: 'the usual choices', images: [], priced: {}, price: 10, sent: [] },
  { of: 'a tenant’s own price', images: [], priced: { 'gpt-image-2': '12.5' }, price: 12.5, sent: [] },
  { of: 'too many pictures', images: urls, priced: { 'gpt-image-2': 0 }, price: 10, sent: urls.slice(0, 10) },
])('$of: $price points a copy', ({ images, priced, price, sent }) => {
  const form = { ...gptImage.form, prompt: '猫 ', images }
  const job = gptImage.job(form, priceList({ gpt_image: { model: priced } }))
  expect(job.price).toBe(price)
  expect(job.request).toEqual({ method: 'Video.Create', body: { ...body, images: sent }, grouped: true })
})

// A single picture wins over the list beside it. The list serves when there is no single one,
// without its empty and null entries, and with neither the old picture stays.
it.each([
  { brings: 'one picture and several', left: { image: urls[0]!, input_images: urls }, images: [urls[0]] },
  { brings: 'several pictures', left: { image: '', input_images: [...urls, '', null] }, images: urls },
  { brings: 'only a prompt', left: { image: '' }, images: ['https://a.b/old.png'] },
])('another page that leaves $brings fills the form', ({ left, images }) => {
  const form = { ...gptImage.form, images: ['https://a.b/old.png'] }
  gptImage.takes!.given!(form, readGiven({ prompt: '海', ...left }))
  expect(form).toMatchObject({ prompt: '海', images })
})
