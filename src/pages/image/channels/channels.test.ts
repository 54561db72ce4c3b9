/*
 * Checks the image studio with two channels: what its form accepts from elsewhere, which channels
 * a tenant's configuration leaves, what a picture costs and what is sent. The tests call formFrom,
 * channelsIn and the hooks of the studio directly, without a page or a service.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { channels, channelsIn, type ChannelForm, formFrom } from './channels'

const picture = 'https://media.test/uploads/a.png'
/**
 * Apart from usage, each field differs from the default, so one that was not taken over shows up.
 */
const filled: ChannelForm = {
  image_urls: [picture],
  prompt: '海边的猫',
  type: 2,
  imageSize: '4k',
  aspectRatio: '1:1',
  usage: 0,
}
const prices = priceList({})
/**
 * This gives the whole request, so expectations have to name the body inside of it.
 */
const bodyOf = (form: ChannelForm) => channels.job(form, prices).request

describe('what another page has left', () => {
  // What the form cannot hold must leave the default in place, not blank it. In the last row the
  // three odd entries go before the list is cut to ten; cutting first would leave only seven
  // pictures.
  it.each([
    { left: 'all fields, numbers as text', given: { ...filled, type: '2' }, changes: filled },
    { left: 'the one picture of a work', given: { image: picture }, changes: { image_urls: [picture] } },
    { left: 'empty fields', given: { prompt: '', type: 0, imageSize: '', aspectRatio: null }, changes: {} },
    { left: 'a text for a list', given: { image_urls: picture }, changes: {} },
    {
      left: 'options that nobody offers',
      given: { type: 3, imageSize: '8k', aspectRatio: '2:1' },
      changes: {},
    },
    {
      left: 'odd pictures and too many',
      given: { image_urls: [null, {}, '', ...Array(12).fill(picture)] },
      changes: { image_urls: Array(10).fill(picture) },
    },
  ])('$left fills the form with what it can hold', ({ given, changes }) => {
    expect(formFrom(given)).toEqual({ ...channels.form, ...changes })
  })

  // An empty list is still a list and replaces the pictures, whereas a missing one changes
  // nothing.
  it('an empty list takes the pictures away', () => {
    const form = { ...filled }
    channels.takes?.query?.(form, { data: '{"image_urls":[]}' })
    expect(form.image_urls).toEqual([])
  })
})

// A missing flag counts as on, and the text "0" as off. With both channels off, the normal one
// stays, so the choice is never empty.
it.each([
  { config: {}, channels: [1, 2] },
  { config: { normal_enable: '0' }, channels: [2] },
  { config: { pro_enable: 0 }, channels: [1] },
  { config: { normal_enable: 0, pro_enable: 0 }, channels: [1] },
])('with $config the user chooses from the channels $channels', ({ config, channels }) => {
  expect(channelsIn(config).map(({ value }) => value)).toEqual(channels)
})

// Usage 1 pays with points and 0 with creation counts, each with a price of its own in the
// configuration.
it.each([
  { usage: 1, config: {}, price: 20 },
  { usage: 1, config: { pro_point: 35 }, price: 35 },
  { usage: 0, config: { pro_productions: 2 }, price: 2, isInCounts: true },
])('a picture of the pro channel, paid by $usage with $config, costs $price points', (given) => {
  const { usage, config, ...cost } = given
  expect(channels.job({ ...filled, usage }, prices, config)).toMatchObject(cost)
})

it('only the pro channel sends a resolution', () => {
  expect(bodyOf(filled)).toMatchObject({ body: { ...filled, usage: 0 } })
  expect(bodyOf({ ...filled, type: 1 })).not.toHaveProperty('body.imageSize')
})

// settle changes the form it is given, hence the copy: other tests share the filled one.
it('a channel that is no longer offered gives way', () => {
  const form = { ...filled }
  channels.settle?.(form, prices, { pro_enable: 0 })
  expect(form.type).toBe(1)
})
