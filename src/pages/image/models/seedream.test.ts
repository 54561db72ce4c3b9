/*
 * Checks what a copy costs for each kind of entry in the tenant's price table, and how many
 * pictures each version sends. Both groups build their job through order, which fills in a prompt
 * and lets a case change the form and the prices.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { seedream, type Version } from './seedream'

/**
 * One more than the largest limit of 14, so that even the generous version has something to cut.
 */
const urls = Array.from({ length: 15 }, (_, index) => `https://a.b/${index}.png`)
/**
 * Without a model table the price list is empty, which leaves the built-in price of the version.
 */
const order = (chosen: object, model?: object) =>
  seedream.job(
    { ...seedream.form, prompt: '猫', ...chosen },
    priceList(model ? { seedream_image: { model } } : {}),
  )

describe('one copy costs', () => {
  // A version's own entry comes first, then the first positive entry that its name begins with,
  // then the built-in price. An own entry of 0 skips the family and leads straight to the built-in
  // price: 15 for the pro version, although seedream costs 8.
  it.each<{ version: Version; when: string; model?: object; price: number }>([
    { version: 'seedream', when: 'nothing is priced', price: 10 },
    { version: 'seedream-5.0-lite', when: 'nothing is priced', price: 12 },
    {
      version: 'seedream-5.0-pro',
      when: 'it is priced',
      model: { seedream: 8, 'seedream-5.0-pro': '12.5' },
      price: 12.5,
    },
    { version: 'seedream-5.0-pro', when: 'only its family is priced', model: { seedream: 8 }, price: 8 },
    {
      version: 'seedream-5.0-pro',
      when: 'the first entry of its family is 0',
      model: { seedream: 0, 'seedream-5.0': 9 },
      price: 9,
    },
    {
      version: 'seedream-5.0-pro',
      when: 'its own price is 0',
      model: { seedream: 8, 'seedream-5.0-pro': 0 },
      price: 15,
    },
    {
      version: 'seedream',
      when: 'only longer names are priced',
      model: { 'seedream-5.0-pro': 9 },
      price: 10,
    },
  ])('$price points for $version when $when', ({ version, model, price }) => {
    expect(order({ version }, model).price).toBe(price)
  })
})

it.each<{ version: Version; takes: number }>([
  { version: 'seedream-5.0-pro', takes: 10 },
  { version: 'seedream', takes: 14 },
])('$version gets the ratio as size, too, and the first $takes pictures', ({ version, takes }) => {
  // The ratio is expected twice, as aspect_ratio and as size.
  expect(order({ version, images: urls }).request).toEqual({
    method: 'Video.Create',
    body: {
      model: version,
      prompt: '猫',
      images: urls.slice(0, takes),
      aspect_ratio: 'auto',
      size: 'auto',
      type: 'image',
      project: 'seedream_image',
    },
    grouped: true,
  })
})
