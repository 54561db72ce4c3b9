/*
 * Checks how a `happyhorse` form becomes an order, where its price comes from, and how a
 * remembered length is fitted to the tenant's offer. The helpers fill the usual form with a prompt
 * and the fields of the case. The price list is empty for orders, since their price comes from the
 * service's quote or the built-in table.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { happyhorse } from './happyhorse'

const url = 'https://a.b/1.png'
const formOf = (chosen: object) => ({ ...happyhorse.form, prompt: '雪山日出', ...chosen })
const job = (chosen: object, quote?: object) =>
  happyhorse.job(formOf(chosen), priceList({}), quote as Record<string, unknown>)

describe('an order', () => {
  // What the untouched form sends; each case names only its differences from this.
  const usual = {
    model: 'happyhorse-1.1-t2v',
    prompt: '雪山日出',
    project: 'happyhorse',
    images: '[]',
    aspect_ratio: '16:9',
    size: '720p',
    seconds: 5,
    enhance_prompt: true,
    points_cost: 65,
    count: 1,
  }
  const image = { model: 'happyhorse-1.1-i2v', images: JSON.stringify([url]) }
  it.each([
    { of: 'words leaves out a picture of another mode', chosen: { images: [url] }, sent: {} },
    { of: 'a first frame', chosen: { mode: 'image', images: [url] }, sent: image },
    {
      of: 'a reference, with all options changed',
      chosen: { mode: 'ref', images: [url], aspect_ratio: '9:16', size: '1080p', seconds: 10, count: 3 },
      sent: {
        ...image,
        model: 'happyhorse-1.1-r2v',
        aspect_ratio: '9:16',
        size: '1080p',
        seconds: 10,
        points_cost: 100,
      },
    },
  ])('from $of', ({ chosen, sent }) => {
    const body = { ...usual, ...sent }
    // `toEqual` also refuses additional fields. The body keeps a count of 1 even where the form
    // asks for three copies.
    expect(job(chosen).request).toEqual({ method: 'Video.Create', body, grouped: true })
  })

  // The second look, with a picture, shows that the message goes away and is not simply there in
  // every case.
  it.each([
    { mode: 'image', says: '请上传参考图片' },
    { mode: 'ref', says: '请上传参考素材' },
  ])('needs its picture: $says', ({ mode, says }) => {
    expect(job({ mode }).checks).toContain(says)
    expect(job({ mode, images: [url] }).checks).not.toContain(says)
  })
})

// Without a usual quote, 15 seconds cost the built-in 150. A quoted single price of 0 counts as
// none. The total is the service's own 130, not three times 48, and stays undefined where it was
// not named.
it.each([
  { when: 'the service has named it', quote: { single_cost: '48', points_cost: 130 }, price: 48, total: 130 },
  { when: 'the service has named none', quote: { single_cost: 0 }, price: 150, total: undefined },
  { when: 'the service was not reached', quote: undefined, price: 150, total: undefined },
])('three copies of 15 seconds cost $price each when $when', ({ quote, price, total }) => {
  const order = job({ seconds: 15, count: 3 }, quote)
  expect(order).toMatchObject({ price, copies: 3, request: { body: { points_cost: price } } })
  expect(order.total).toBe(total)
})

// A length that is not offered becomes the shortest one: 5 turns into 4, whatever the order of the
// table. A table without a numeric key, or none at all, leaves the built-in 5, 10 and 15.
it.each([
  { offered: { 8: 40, 4: 20 }, remembered: 8, becomes: 8 },
  { offered: { 8: 40, 4: 20 }, remembered: 5, becomes: 4 },
  { offered: { all: 40 }, remembered: 10, becomes: 10 },
  { offered: undefined, remembered: 8, becomes: 5 },
])('a remembered length of $remembered becomes $becomes where $offered is offered', (row) => {
  const form = formOf({ seconds: row.remembered })
  happyhorse.adapt!(form, priceList({ happyhorse: { duration: row.offered } }))
  expect(form.seconds).toBe(row.becomes)
})
