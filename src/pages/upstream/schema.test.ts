/*
 * Takes field descriptions as the service sends them through reading, filling in, checking and
 * sending, and prices models by their billing unit. The cases share one schema and one model;
 * `order` runs a filled form through the job and gives back its first fault and the parameters
 * that would be sent.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { fillFrom } from '@/studio/studio'
import { costOf, readField, readModel, upstream, valuesFor } from './schema'

/**
 * Flags and numbers come as text or as numbers. A `max` above 1 or `multiple` makes a field a
 * list, so 'photo' is sent as one address, but 'extra' and 'sound' as lists. The 0 of 'steps'
 * counts as filled in, though the field is required.
 */
const schema = [
  { key: 'prompt', type: 'textarea', label: '描述', required: '1' },
  { key: 'photo', type: 'image', label: '照片', required: 1 },
  { key: 'extra', type: 'image', label: '更多', max: '3' },
  { key: 'sound', type: 'audio', label: '配乐', multiple: true },
  { key: 'steps', type: 'slider', label: '步数', default: 0, required: 1 },
  { key: 'look', type: 'unheard-of', default: 'auto' },
  { key: 'style', type: 'select', default: null },
].map(readField)
const model = readModel({ model_code: 'm', points_cost: '3' })

/**
 * Leaving `fields` out gives the schema; null is passed on and stands for fields that are still
 * loading.
 */
function order(filled: object, fields: typeof schema | null = schema) {
  const values = { ...valuesFor(schema), ...filled }
  const { checks, request } = upstream.job({ model, fields, values }, priceList({}))
  if (typeof request === 'function') throw new Error('Expected a plain request')
  return { fault: checks.find(Boolean), params: JSON.parse(String(request.body.params)) }
}

it('each type of field begins with its own value, and is sent as the service wants it', () => {
  const filled = { prompt: '海', photo: ['a'], extra: ['b'], sound: [{ url: 'c', name: '雨声.mp3' }] }
  expect(order(filled)).toEqual({
    fault: undefined,
    params: { prompt: '海', photo: 'a', extra: ['b'], sound: ['c'], steps: 0, look: 'auto', style: '' },
  })
})

// Without any input both the text and the picture are missing, and the first in the order of the
// schema is named.
it.each([
  { when: 'a text is missing', filled: {}, fault: '请填写「描述」' },
  { when: 'a picture is missing', filled: { prompt: '海' }, fault: '请填写「照片」' },
  { when: 'the fields are not there', fields: null, fault: '参数还没有加载好，请稍候' },
])('nothing can be paid for when $when', ({ filled = {}, fields, fault }) =>
  expect(order(filled, fields).fault).toBe(fault),
)

it('what was typed stays when the fields come again, as far as it suits them', () => {
  // 'a' is neither a list nor an address that starts with http, so the photo begins empty; 'gone'
  // is no field and is dropped.
  expect(valuesFor(schema, { prompt: '海', photo: 'a', gone: 1 })).toMatchObject({ prompt: '海', photo: [] })
  // A length that the model has dropped would be priced and sent, though no option is marked.
  const length = readField({ key: 'duration', type: 'select', default: 5, options: [5, 8] })
  // Options are compared as text: '8' matches 8 and stays text, while 10 is not offered and gives
  // way to the default 5.
  expect(['8', 10].map((duration) => valuesFor([length], { duration }).duration)).toEqual(['8', 5])
  // Here the default is not offered either, so the first option is taken.
  expect(valuesFor([{ ...length, usual: 10 }], { duration: 10 }).duration).toBe(5)
})

// The amount is cut to a whole number and is at least 1: 5.9 images cost 5 × 3 = 15, and 0 images
// at 0.125 cost 0.125, rounded to 0.13.
it.each([
  { unit: 'per_second', points: 3, values: { duration: '8', count: 2 }, cost: 24 },
  { unit: 'per_second', points: 3, values: { duration: '' }, cost: 3 },
  { unit: 'per_image', points: 3, values: { count: 5.9 }, cost: 15 },
  { unit: 'per_image', points: 0.125, values: { count: 0 }, cost: 0.13 },
  { unit: 'per_call', points: 3, values: { duration: 8 }, cost: 3 },
  { unit: '', points: undefined, values: {}, cost: 0 },
])('$points points $unit with $values cost $cost', ({ unit, points, values, cost }) =>
  expect(costOf(readModel({ points_cost: points, billing_unit: unit }), values)).toBe(cost),
)

it('an earlier order comes back with its files, but for its length', () => {
  // A copy, so that the form shared by the studio keeps its own values.
  const form = { ...upstream.form }
  const params = { prompt: '海', photo: 'https://a.b/1.png', sound: ['https://a.b/2.mp3'], duration: 8 }
  fillFrom({ made_by: 'm', params: JSON.stringify(params) }, form, upstream)
  expect(form.values).not.toHaveProperty('duration')
  expect(order(valuesFor(schema, form.values)).params).toMatchObject({
    prompt: '海',
    photo: 'https://a.b/1.png',
    sound: ['https://a.b/2.mp3'],
  })
})
