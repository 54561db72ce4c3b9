/*
 * Checks the price, the request body and the refusals of a `jimeng` order, and what a change of
 * version does to the chosen length. Prices are searched in several places, so each price case
 * sets decoys beside the right one. The body cases leave pictures, frames, clips or sounds in the
 * form to show which of them a mode sends.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { jimeng } from './jimeng'

type Form = typeof jimeng.form
const order = (chosen: Partial<Form>, jimengPrices: object = {}) =>
  jimeng.job({ ...jimeng.form, prompt: '猫', ...chosen }, priceList({ jimeng: jimengPrices }))
/**
 * The round trip through JSON drops undefined fields, so that the comparison sees only what would
 * be sent.
 */
const sent = (chosen: Partial<Form>) => JSON.parse(JSON.stringify(order(chosen).request)).body
/**
 * The order of the checks decides: the first one that is not false wins.
 */
const fault = (chosen: Partial<Form>) => order(chosen).checks.find(Boolean)

it.each<{ of: string; chosen: Partial<Form>; prices: object; price?: number }>([
  {
    of: 'its own seconds',
    chosen: { seedanceModel: 'seedance-2.5', seconds: 30 },
    prices: { quality: { 'seedance-2.5_720p': '2', 'seedance-2.0_720p': 9 } },
    price: 60,
  },
  {
    of: 'the seconds of 2.0, where it has none',
    chosen: { seedanceModel: 'seedance-2.5', size: '480p', seconds: 12 },
    prices: { quality: { 'seedance-2.0_480p': 1.5, 'seedance-2.5_480p': 0 }, combo: { '2.5_12s': 90 } },
    price: 18,
  },
  {
    of: 'its clip, not that of a longer name or length',
    chosen: { seconds: 4 },
    prices: { combo: { 'seedance-2.0-fast_4s': 20, 'seedance-2.0_24s': 99, 'seedance-2.0_4S': 30 } },
    price: 30,
  },
  {
    of: 'any clip of that length',
    chosen: { seconds: 15 },
    prices: { combo: { a_5s: 20, b_15s: 0, c_15: 70 } },
    price: 70,
  },
  { of: 'a tenant who gives it away', chosen: {}, prices: { quality: { 'seedance-2.0_720p': 0 } }, price: 0 },
  { of: 'nobody knows what', chosen: {}, prices: { duration: { 8: 40 } }, price: undefined },
])('a copy costs the price of $of', ({ chosen, prices, price }) => {
  const job = order(chosen, prices)
  expect(job.price).toBe(price)
  // An unknown price stays undefined in the job but is sent as 0.
  expect(job.request).toMatchObject({ body: { points_cost: price ?? 0 } })
})

const pictures = {
  images: ['a', 'b', 'c'],
  firstFrame: ['first'],
  lastFrame: ['last'],
}
const references = {
  referenceVideo: [{ url: 'https://a/b.mp4' }],
  referenceAudio: [{ url: 'https://a/c.mp3' }],
}
/**
 * The frames are filled in too, though only the cases with `keyframes` may send them.
 */
const after = (chosen: Partial<Form> = {}): Partial<Form> => ({ mode: 'image', ...pictures, ...chosen })

it.each<{ of: string; chosen: Partial<Form>; body: object }>([
  {
    of: 'words, with the clip and the sound that were added before',
    chosen: { ...pictures, ...references, negativePrompt: '水印' },
    body: {
      negative_prompt: '水印',
      images: '[]',
      video_url: 'https://a/b.mp4',
      audio_url: 'https://a/c.mp3',
    },
  },
  { of: 'one picture', chosen: after(), body: { images: '["a"]' } },
  {
    of: 'several pictures',
    chosen: after({ seedanceModel: 'seedance-2.5' }),
    body: {
      model: 'jimeng-2.5',
      model_code: 'seedance-2.5',
      images: '[]',
      reference_images: ['a', 'b', 'c'],
    },
  },
  {
    of: 'its frames',
    chosen: after({ seedanceModel: 'seedance-2.5', keyframes: true }),
    body: {
      model: 'jimeng-2.5',
      model_code: 'seedance-2.5',
      images: '["first","last"]',
      aspect_ratio: 'adaptive',
    },
  },
])('a video after $of', ({ chosen, body }) => {
  // `body` comes last, so that a case can override the usual values.
  expect(sent(chosen)).toEqual({
    model: 'jimeng-2.0',
    model_code: 'seedance-2.0',
    prompt: '猫',
    negative_prompt: '',
    aspect_ratio: '9:16',
    size: '720p',
    seconds: 8,
    enhance_prompt: true,
    points_cost: 0,
    project: 'jimeng',
    ...body,
  })
})

it.each<{ chosen: Partial<Form>; text: string }>([
  { chosen: { prompt: ' \n' }, text: '请输入提示词' },
  { chosen: after({ images: [] }), text: '请上传参考图片' },
  { chosen: after({ keyframes: true, firstFrame: [] }), text: '请上传首帧图片' },
  {
    chosen: after({ keyframes: true, ...references }),
    text: '首尾帧模式与参考视频不能同时使用，请去掉其中一个',
  },
])('says “$text”', ({ chosen, text }) => {
  expect(fault(chosen)).toBe(text)
})

// One form goes through all three changes. 2.0 ends at 15, and going back to 2.5 leaves that 15,
// since it is offered there; the earlier 20 is not restored.
it('another version keeps the length that it offers, and otherwise takes its longest', () => {
  const form: Form = { ...jimeng.form, seedanceModel: 'seedance-2.5', seconds: 20 }
  const lengthWith = (version: Form['seedanceModel']) => {
    form.seedanceModel = version
    jimeng.settle!(form, priceList({}))
    return form.seconds
  }
  expect([lengthWith('seedance-2.5'), lengthWith('seedance-2.0'), lengthWith('seedance-2.5')]).toEqual([
    20, 15, 15,
  ])
})
