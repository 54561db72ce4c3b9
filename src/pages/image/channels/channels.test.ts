import { describe, expect, it } from 'vitest'
import { bodyOf, channelsIn, type ChannelForm, costOf, fillForm, missedPoints, newForm } from './channels'

const picture = 'https://media.test/uploads/a.png'
const filled: ChannelForm = {
  image_urls: [picture],
  prompt: '海边的猫',
  type: 2,
  imageSize: '4k',
  aspectRatio: '1:1',
}

describe('what another page has left', () => {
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
    const form = newForm()
    fillForm(form, given)
    expect(form).toEqual({ ...newForm(), ...changes })
  })

  it('an empty list takes the pictures away', () => {
    const form = { ...filled }
    fillForm(form, { image_urls: [] })
    expect(form.image_urls).toEqual([])
  })
})

it.each([
  { config: {}, channels: [1, 2] },
  { config: { normal_enable: '0' }, channels: [2] },
  { config: { pro_enable: 0 }, channels: [1] },
  { config: { normal_enable: 0, pro_enable: 0 }, channels: [1] },
])('with $config the user chooses from the channels $channels', ({ config, channels }) => {
  expect(channelsIn(config).map(({ value }) => value)).toEqual(channels)
})

it('without a price of the tenant the pro channel costs what the payment sheet says', () => {
  expect(costOf({ type: 2 }, {})).toEqual({ point: 20, productions: 1 })
})

it('only the pro channel sends a resolution', () => {
  expect(bodyOf(filled, 0)).toEqual({ ...filled, usage: 0 })
  expect(bodyOf({ ...filled, type: 1 }, 1)).not.toHaveProperty('imageSize')
})

it.each([
  ['积分不足，需要：25 积分', 25],
  ['余额不足，本次消耗 12.5 积分', 12.5],
  ['余额不足', 10],
  ['创作次数不足', undefined],
])('the refusal "%s" asks for %s points', (reason, points) => {
  expect(missedPoints(reason, 10)).toBe(points)
})
