/*
 * Checks how a `kling` form becomes an order and how the form is fitted to a model, a channel or
 * an earlier work. One form serves two kinds of video orders and one of pictures, which differ in
 * project, fields and price. The first half goes through prices, bodies and refusals with one
 * common price list. The second half changes a form by `chooseModel`, `settle`, `adapt` or
 * `fillFrom` and looks at what is left of the choices.
 */
import { describe, expect, it, vi } from 'vitest'
import { priceList } from '@/points/points'
import { dialogs } from '@/shell/dialogs'
import type { Order } from '@/studio/checks'
import { fillFrom } from '@/studio/studio'
import { kling } from './kling'
import { chooseModel } from './klingModels'

type Form = typeof kling.form
const formOf = (chosen: Partial<Form>): Form => ({ ...kling.form, prompt: '雪山日出', ...chosen })
/**
 * The entries overlap on purpose: `kling-3.0-turbo_720p` is priced in two tables, sound is priced
 * for 1080p but not for 4k, and `kling-2.5-turbo` costs 0, which is a price and not a gap.
 */
const prices = priceList({
  kling: {
    quality: { 'kling-v2-6': 3, 'kling-3.0-turbo_720p': 99 },
    duration: { '5s': 40 },
    combo: { 'kling-v3_10s': 70, 'kling-2.6_10s': 80, 'kling-v2-1-master_10s': 90 },
  },
  kling_official: {
    quality: {
      'kling-3.0-turbo_720p': '5',
      'kling-3.0_1080p': 10,
      'kling-3.0_1080p_audio': 12,
      'kling-3.0_4k': 26,
      'kling-2.5-turbo': 0,
    },
  },
  kling_official_image: { quality: { 'kling-image-3.0': 8, 'kling-image-3.0_2k': 12 } },
})
const job = (chosen: Partial<Form>, list = prices) => kling.job(formOf(chosen), list)

const best: Partial<Form> = { klingModel: 'kling-3.0', size: '1080p', seconds: 10 }
const picture: Partial<Form> = { klingModel: 'kling-image-3.0', size: '2k', mode: 'text2image' }

// Sound costs 12 for 10 seconds, so 120; for 4k it has no price, and the plain 26 gives 260. The
// turbo model takes 5 from the official table, hence 25 for 5 seconds, not the 99 of the other.
// `kling-v2-1-master` has a clip price for 10 seconds only, so 5 seconds cost the general 40.
// Pictures are not multiplied by seconds: 8 stays 8 with a length of 10.
it.each<{ of: string; chosen: Partial<Form>; price?: number }>([
  { of: 'its seconds with sound', chosen: { ...best, audio: true }, price: 120 },
  { of: 'its seconds, where sound has no price', chosen: { ...best, size: '4k', audio: true }, price: 260 },
  { of: 'the official channel, where both name one', chosen: { klingModel: 'kling-3.0-turbo' }, price: 25 },
  { of: 'any size', chosen: { klingModel: 'kling-v2-6', size: '1080p', audio: true }, price: 15 },
  { of: 'its own clip', chosen: { klingModel: 'kling-2.6', seconds: 10 }, price: 80 },
  { of: 'a clip of any model', chosen: { klingModel: 'kling-v2-1-master' }, price: 40 },
  { of: 'a picture of that size', chosen: picture, price: 12 },
  { of: 'any picture', chosen: { ...picture, size: '1k', seconds: 10 }, price: 8 },
  { of: 'a free model', chosen: { klingModel: 'kling-2.5-turbo', seconds: 7 }, price: 0 },
  { of: 'nobody knows what', chosen: { klingModel: 'kling-3.0-omni', seconds: 7 }, price: undefined },
])('a copy costs the price of $of', ({ chosen, price }) => {
  expect(job(chosen)).toMatchObject({ request: { body: { points_cost: price ?? 0 } } })
  // The body says 0 both for a free copy and for an unknown price; only the job's own price tells
  // them apart.
  expect(job(chosen).price).toBe(price)
})

describe('an order', () => {
  const pictures = { images: ['a'], firstFrame: ['first'], lastFrame: ['last'] }
  const frames = { first_frame: 'first', last_frame: 'last' }
  // The order of an untouched form with a prompt: 5 seconds at 3 points make 15.
  const plain = {
    model: 'kling-v2-6',
    model_code: 'kling-v2-6_720p',
    prompt: '雪山日出',
    negative_prompt: '',
    images: '[]',
    aspect_ratio: '9:16',
    size: '720p',
    seconds: 5,
    kling_mode: 'std',
    points_cost: 15,
    project: 'kling',
  }
  // Official videos carry more fields: mode, sound, several shots and both frames, which are empty
  // texts when unused. Ten seconds at 10 points make 100.
  const official = {
    ...plain,
    model: 'kling-3.0',
    model_code: 'kling-3.0_1080p',
    size: '1080p',
    seconds: 10,
    points_cost: 100,
    project: 'kling_official',
    mode: 'text',
    audio: false,
    multi_shot: false,
    first_frame: '',
    last_frame: '',
  }
  // A picture has no length and no `kling_mode`, so these are sent as 0 and an empty text.
  const drawn = {
    ...plain,
    model: 'kling-image-3.0',
    model_code: 'kling-image-3.0_2k',
    size: '2k',
    seconds: 0,
    kling_mode: '',
    points_cost: 12,
    project: 'kling_official_image',
    mode: 'text2image',
  }

  // Frames ask for an adaptive ratio in a plain order but for an empty one in an official order.
  // An official order from words still names frames that were left in the form, while its `images`
  // stay empty. A picture model sends `text2image` even if the form is in a mode for videos.
  it.each<{ of: string; chosen: Partial<Form>; body: object }>([
    {
      of: 'a video from words',
      chosen: { ...pictures, negativePrompt: '水印' },
      body: { ...plain, negative_prompt: '水印' },
    },
    {
      of: 'a video from a picture',
      chosen: { ...pictures, mode: 'image' },
      body: { ...plain, images: '["a"]' },
    },
    {
      of: 'a video between frames',
      chosen: { ...pictures, mode: 'image', keyframes: true },
      body: { ...plain, images: '["first","last"]', aspect_ratio: 'adaptive' },
    },
    {
      of: 'an official video from words',
      chosen: { ...best, audio: true, multiShot: true, klingMode: 'pro' },
      body: { ...official, points_cost: 120, audio: true, multi_shot: true, kling_mode: 'pro' },
    },
    {
      of: 'an official video from a picture',
      chosen: { ...best, images: ['a'], mode: 'image' },
      body: { ...official, mode: 'image', images: '["a"]' },
    },
    {
      of: 'an official video between frames',
      chosen: { ...best, ...pictures, mode: 'image', keyframes: true },
      body: { ...official, ...frames, mode: 'image', images: '["first","last"]', aspect_ratio: '' },
    },
    {
      of: 'an official video from words, whose frames are still there',
      chosen: { ...best, ...pictures },
      body: { ...official, ...frames },
    },
    { of: 'a picture', chosen: picture, body: drawn },
    { of: 'a picture, in the mode for videos', chosen: { ...picture, mode: 'text' }, body: drawn },
  ])('for $of', ({ chosen, body }) => {
    expect(job(chosen).request).toMatchObject({ method: 'Video.Create' })
    // Compares the body as a whole, so a field that belongs to another kind of order makes the
    // case fail.
    expect(job(chosen).request).toHaveProperty('body', body)
  })

  // A frame does not stand in for a picture, nor a last frame for the first: each mode asks for
  // its own.
  it.each<{ chosen: Partial<Form>; says: string }>([
    { chosen: { prompt: ' ' }, says: '请输入提示词' },
    { chosen: { mode: 'image', keyframes: true, lastFrame: ['last'] }, says: '请上传首帧图片' },
    { chosen: { mode: 'image', firstFrame: ['first'] }, says: '请上传参考图片' },
    { chosen: { mode: 'text2image' }, says: '当前模型不支持文生图片，请更换模型' },
  ])('is refused: $says', ({ chosen, says }) => {
    expect(job(chosen).checks.find(Boolean)).toBe(says)
  })

  it('for a picture is asked about in the modes for videos, and lies among the pictures', async () => {
    // Stands for a user who declines the question.
    const modal = vi.spyOn(dialogs, 'modal').mockResolvedValue({ confirm: false, text: '' })
    const order: Order = { total: 12, balance: 20, offerPoints() {} }
    // The checks mix texts, false and functions. Only the functions are run here, and all of them,
    // even after one has refused.
    const answers = ({ checks }: ReturnType<typeof job>) =>
      Promise.all(checks.filter((check) => typeof check === 'function').map((check) => check(order)))

    expect(await answers(job(picture))).toEqual([true])
    expect(modal).not.toHaveBeenCalled()
    // The additional first answer is the declined question; the other check still passes.
    expect(await answers(job({ ...picture, mode: 'text' }))).toEqual([false, true])
    expect(modal).toHaveBeenCalledOnce()
    // The place where the user looks for the result follows the kind of order: pictures have a tab
    // of their own.
    expect(job(picture).works?.nav).toBe('image')
    expect(job(best).works?.nav).toBe('works')
  })
})

/**
 * Every option at its highest, so that anything a model does not offer has to give way.
 */
const rich: Partial<Form> = { klingModel: 'kling-3.0', size: '4k', seconds: 15, audio: true, multiShot: true }

// `kling-3.0-omni` keeps everything. `kling-2.6` cuts 15 seconds to 10 and drops the several
// shots; it keeps the sound at 1080p, but loses it when 4k falls to 720p. A length of 8 becomes 10
// for `kling-2.5-turbo`. Changing between videos and pictures also changes the mode and the size,
// since neither kind has those of the other.
it.each<{ model: string; from: Partial<Form>; to: Partial<Form> }>([
  { model: 'kling-3.0-omni', from: rich, to: rich },
  { model: 'kling-2.6', from: rich, to: { size: '720p', seconds: 10, audio: false, multiShot: false } },
  {
    model: 'kling-2.6',
    from: { ...rich, size: '1080p' },
    to: { size: '1080p', audio: true, multiShot: false },
  },
  { model: 'kling-2.5-turbo', from: { seconds: 8 }, to: { seconds: 10, size: '720p' } },
  {
    model: 'kling-image-3.0',
    from: { mode: 'image', keyframes: true, seconds: 8 },
    to: { mode: 'text2image', keyframes: false, size: '1k', seconds: 8 },
  },
  { model: 'kling-3.0', from: picture, to: { mode: 'text', size: '720p' } },
])('a tap on $model turns $from into $to', ({ model, from, to }) => {
  const form = formOf(from)
  chooseModel(form, model)
  // The expected form is that after both steps, the choice of the model and the settling of the
  // other options.
  kling.settle!(form, prices)
  expect(form).toMatchObject({ ...to, klingModel: model })
})

// Without a named channel, or with the official one, an official model keeps its options. The
// official channel replaces the default `kling-v2-6` by `kling-3.0-turbo`. The other channel does
// the reverse, and the size, length, sound and shots shrink with the model. The last case corrects
// the mode: a picture model remembered with `image` returns to `text2image`.
it.each<{ channel?: string; remembered: Partial<Form>; becomes: Partial<Form> }>([
  { channel: undefined, remembered: rich, becomes: rich },
  { channel: 'official', remembered: rich, becomes: rich },
  { channel: 'official', remembered: {}, becomes: { klingModel: 'kling-3.0-turbo', seconds: 5 } },
  {
    channel: 'duomi',
    remembered: rich,
    becomes: { klingModel: 'kling-v2-6', size: '720p', seconds: 10, audio: false, multiShot: false },
  },
  { channel: 'official', remembered: { ...picture, mode: 'image' }, becomes: picture },
])('the channel $channel turns $remembered into $becomes', ({ channel, remembered, becomes }) => {
  const form = formOf(remembered)
  kling.adapt!(form, priceList({ kling_channel: channel }))
  expect(form).toMatchObject(becomes)
})

// The form starts with a picture model each time. What names no model must still become a video,
// so the model gives way to `kling-3.0-turbo`; a model that is named stays, along with its mode.
it.each<{ of: string; left: object; form: Partial<Form> }>([
  { of: 'the assistant', left: {}, form: { klingModel: 'kling-3.0-turbo', mode: 'text' } },
  {
    of: 'a video',
    left: { model: 'kling-3.0', mode: 'image', image_url: 'a' },
    form: { klingModel: 'kling-3.0', mode: 'image' },
  },
  {
    of: 'a picture',
    left: { model: 'kling-image-2.1', mode: 'text2image' },
    form: { klingModel: 'kling-image-2.1', mode: 'text2image' },
  },
])('after a picture, $of is made as what it is', ({ left, form }) => {
  // The remembered options bring the model, but not the mode.
  const filled = formOf({ klingModel: 'kling-image-3.0', size: '1k' })
  // Filling comes before adapting, so that the channel is applied to the model and mode that were
  // handed over, not just to the remembered ones.
  fillFrom({ prompt: '海', ...left }, filled, kling)
  kling.adapt!(filled, priceList({ kling_channel: 'official' }))
  expect(filled).toMatchObject({ prompt: '海', ...form })
})
