/*
 * Runs the same cases against handhold and tryon, which differ in project, method, the field of
 * the second photo and the message for its absence. The cases cover the price in the job, the
 * request and the report, the order of the complaints, and where each photo is taken from when
 * another page fills the form.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { readGiven } from '@/studio/studio'
import { handhold, tryon } from './onModel'

const model_image = 'https://a.b/model.png'
const item_image = 'https://a.b/item.png'

describe.each([
  {
    project: 'handhold',
    studio: handhold,
    method: 'Handhold.Generate',
    item: 'product_image',
    missing: '产品',
  },
  { project: 'tryon', studio: tryon, method: 'Tryon.Generate', item: 'clothes_image', missing: '服装' },
])('$project', ({ project, studio, method, item, missing }) => {
  // Both photos are set, so that the price cases get a complete request body.
  const filled = { ...studio.form, model_image: [model_image], item_image: [item_image] }

  // Text that reads as a positive number is a price. Zero, a negative number and a word all fall
  // back to 10.
  it.each([
    { price: '8.5', cost: 8.5 },
    { price: '0', cost: 10 },
    { price: -3, cost: 10 },
    { price: 'abc', cost: 10 },
  ])('costs $cost points at a price of $price, also in what the assistant hears', ({ price, cost }) => {
    const job = studio.job(filled, priceList({ [project]: { base: { default: price } } }))
    expect(job).toMatchObject({ price: cost, request: { method }, report: { cost } })
    // The second photo has to arrive under the name that belongs to the studio, not as item_image.
    const body = { model_image, [item]: item_image, prompt: '', aspect_ratio: '3:4', points_cost: cost }
    expect(job.request).toHaveProperty('body', body)
  })

  // With neither photo the model's is asked for first. The other complaint shows once the model is
  // there.
  it.each([
    { lacks: 'both photos', chosen: {}, told: '请上传模特图片' },
    { lacks: 'the second photo', chosen: { model_image: [model_image] }, told: `请上传${missing}图片` },
  ])('without $lacks it asks for one', ({ chosen, told }) => {
    const { checks } = studio.job({ ...studio.form, ...chosen }, priceList({}))
    expect(checks.find(Boolean)).toBe(told)
  })

  // The field named for the item wins over the general image, which steps in when that field is
  // absent or empty. The general image never becomes the model.
  it.each([
    { from: 'a template', given: { image: item_image } },
    { from: 'a work that names it', given: { image: 'https://a.b/result.png', [item]: item_image } },
    { from: 'a work that does not', given: { image: item_image, [item]: '' } },
    { from: 'a work with its model', given: { [item]: item_image, model_image }, models: [model_image] },
  ])('takes the second photo from $from, and the model only from its own field', ({ given, models = [] }) => {
    // given writes into the form that it gets. The copy keeps the studio's own form empty for the
    // cases that follow.
    const form = structuredClone(studio.form)
    studio.takes!.given!(form, readGiven(given))
    expect(form).toMatchObject({ model_image: models, item_image: [item_image] })
  })
})
