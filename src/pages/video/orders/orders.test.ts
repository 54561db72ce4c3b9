/*
 * Checks what the video studios of `creator` and `classicVideo` charge and send. Tables of cases
 * lay form values over a studio's own form, let the studio settle that form against the settings,
 * prices and model list, and then compare the price and body of the job. Settling works on the
 * form in place, so it comes before the job is built. The other tests look at the offered speeds
 * and lengths, at series fields and at the check that holds back an order.
 */
import { expect, it } from 'vitest'
import { creator, type CreatorForm, offerOf, speedsIn } from '@/pages/creator/creator'
import { priceList } from '@/points/points'
import type { Fields } from '@/utils/values'
import { type ClassicForm, classicVideo, offerFor } from './classic'

/**
 * Empty on purpose of the tables below: amounts they expect, such as 40 or 19, are figures from
 * `settings`.
 */
const prices = priceList({})
const settings: Fields = {
  is_show_shot: 1,
  is_show_ad_video: 1,
  routine_video_point: 10,
  routine_video_point_fast: 15,
  pro_video_point: 40,
  ad_video_point: 8,
  model_billing_runway_enable: 1,
  model_billing_runway_point: 19,
}
/**
 * Only with this switch does the model's own price count. `settings` alone enables runway too, yet
 * a plain video there costs 15; with `billed` it costs 19 and lasts 5 seconds.
 */
const billed = { ...settings, model_billing_enable: 1 }
const actors = [{ id: '7', name: '小满' }]
const story = { prompt: '@小满出海', actors, usage: 1 }

/** The order as it is once all settings are known. */
function orderOf(form: Partial<CreatorForm>, config: Fields) {
  const studio = creator(() => config)
  // Later spreads win, so a case can overrule the story: `usage: 0` replaces its 1 and brings the
  // price to 0.
  const filled = { ...studio.form, ...story, ...form }
  // Its result is not used: what it corrects it writes into `filled`, which the job then reads.
  // Without this step a type that is not offered would reach the job as it is.
  studio.settle?.(filled, prices)
  const { price, request } = studio.job(filled, prices)
  return { price, body: 'body' in request ? request.body : {} }
}

// The form names what the user picked and the body what is really sent. With `video_type: 30`, 10
// seconds become 25 for 40 points; with `is_show_shot: 0`, type 3 becomes type 1 for 15.
it.each([
  { of: 'a fast video', form: {}, config: settings, price: 15, body: { duration: 15, roleIds: ['7'] } },
  { of: 'one paid with counts', form: { usage: 0 }, config: settings, price: 0, body: { usage: 0 } },
  {
    of: 'the longest one, which alone is made by the best way',
    form: { video_type: 30, duration: 10 },
    config: settings,
    price: 40,
    body: { duration: 25, video_type: 30 },
  },
  {
    of: 'a model with its own price and length, which cannot name actors',
    form: { duration: 25 },
    config: billed,
    price: 19,
    body: { video_model: 'runway', duration: 5, roleIds: [] },
  },
  {
    of: 'an advertisement, for which the model does not count',
    form: { type: 2, video_model: 'runway' },
    config: billed,
    price: 8,
    body: { video_type: 0, video_model: 'runway', model_duration: 5, duration: 15 },
  },
  {
    of: 'a kind of video that is not offered',
    form: { type: 3 },
    config: { ...settings, is_show_shot: 0 },
    price: 15,
    body: { type: 1 },
  },
])('the creator charges and sends $of', ({ form, config, price, body }) => {
  // Keys that a case does not list go unchecked, but a listed array must match in full, so
  // `roleIds: []` demands that no actor is sent.
  expect(orderOf(form, config)).toMatchObject({ price, body })
})

// `is_show_pro: 0` takes away 30. `is_user_select: 0` fixes the usual speed to `video_type`, as
// number or text, and leaves 30 beside it; if 30 is itself the fixed one, nothing remains to
// choose.
it.each([
  { config: {}, usual: 20, offered: [20, 10, 30] },
  { config: { is_show_pro: 0 }, usual: 20, offered: [20, 10] },
  { config: { is_user_select: 0, is_show_pro: 0, video_type: 10 }, usual: 10, offered: [10] },
  { config: { is_user_select: 0, video_type: '10' }, usual: 10, offered: [10, 30] },
  { config: { is_user_select: 0, video_type: 30 }, usual: 30, offered: [] },
])('with $config the user chooses from the speeds $offered', ({ config, usual, offered }) => {
  const speeds = speedsIn(config)
  // Compares order as well as content: the usual speed 20 is expected before 10 and 30.
  expect([speeds.usual, speeds.offered.map(({ value }) => value)]).toEqual([usual, offered])
})

it('without 25 seconds a tenant offers two lengths', () => {
  // The setting is the text '0', which has to count as switched off although it is a truthy
  // string.
  const { lengths } = offerOf(creator(() => ({})).form, { is_show_25: '0' })
  expect(lengths.map(({ value }) => value)).toEqual([10, 15])
})

/**
 * The entries mix the shapes a list may have: formats as text or as an object with `value`,
 * lengths and prices as text or number. Model 3 has status 0 and is passed over, and model 12
 * lacks `support_role`, so its order carries no actors.
 */
const models = [
  { id: 3, status: 0, name: '旧' },
  {
    id: 11,
    status: 1,
    alias: '灵动',
    aspect_ratio: ['16:9', { value: '21:9' }],
    duration_support: ['5', 15],
    deduct_point: '6.5',
    support_role: 1,
  },
  { id: 12, status: 1, name: '长片', duration_support: [25], deduct_point: 30, deduct_times: 2 },
]

// Amounts come from `deduct_point` times the quantity: 6.5 × 3 = 19.5. A length the model supports
// stays, as 15 does for model 11, while model 12 forces its single 25. Without a list the order
// falls back to 15 points and 10 seconds.
it.each([
  {
    of: 'the first model, whose length and format the rest must fit',
    form: { generate_count: 3 },
    answer: models,
    price: 19.5,
    body: { model_id: 11, duration: 5, aspectRatio: '16:9', quantity: 3, roleIds: ['7'] },
  },
  {
    of: 'the length of a work that is made again',
    form: { video_model: '11', duration: 15, aspectRatio: '21:9' },
    answer: models,
    price: 6.5,
    body: { duration: 15, aspectRatio: '21:9' },
  },
  {
    of: 'the one length of a model',
    form: { video_model: '12' },
    answer: models,
    price: 30,
    body: { model_id: 12, duration: 25, roleIds: [] },
  },
  {
    of: 'another model in place of one that is gone',
    form: { video_model: '3' },
    answer: models,
    price: 6.5,
    body: { model_id: 11 },
  },
  {
    of: 'no model while there is no list',
    form: {},
    answer: undefined,
    price: 15,
    body: { model_id: '', duration: 10 },
  },
])('a page with the service’s models charges and sends $of', ({ form, answer, price, body }) => {
  const studio = classicVideo('create', () => settings)
  const filled: ClassicForm = { ...studio.form, ...story, ...form }
  const quote = answer as unknown as Fields
  // Settling, the job and the offer below must get the same list, since the form is corrected to
  // fit it.
  studio.settle?.(filled, prices, quote)
  const job = studio.job(filled, prices, quote)
  expect(job).toMatchObject({ price, request: { body } })
  // Looks up the model by the id that the form holds after settling; ids are numbers in the list
  // and text in the form. `?? undefined` is there because `toBe` tells null from undefined.
  expect(offerFor(filled, quote, settings).cost.modelBilling?.deduct_point ?? undefined).toBe(
    answer?.find(({ id }) => String(id) === filled.video_model)?.deduct_point,
  )
})

it('the next episode of a series tells which one it follows, and a short story its title', () => {
  const bodyOf = (kind: 'sequel' | 'shortStory') => {
    // Both kinds get the same `shot_id`, so its absence from the short story shows that the kind
    // leaves it out.
    const studio = classicVideo(
      kind,
      () => settings,
      () => ({ shot_id: 5 }),
    )
    return studio.job({ ...studio.form, product_name: '小猫' }, prices).request
  }
  expect(bodyOf('sequel')).toMatchObject({ body: { type: 3, product_name: '小猫', shot_id: 5 } })
  expect(bodyOf('shortStory')).not.toHaveProperty('body.shot_id')
})

it('a model that the page cannot show is not ordered', async () => {
  const studio = classicVideo('create', () => settings)
  // A balance of 99 covers the total of 10, so a refusal cannot come from missing points.
  const order = { total: 10, balance: 99, offerPoints() {} }
  const mayGo = (video_model: string) => {
    // No list is passed here, so model 11 cannot be found, while an empty id names no model and
    // may go.
    const [first] = studio.job({ ...studio.form, video_model }, prices).checks
    return typeof first === 'function' && first(order)
  }
  expect([mayGo('11'), mayGo('')]).toEqual([false, true])
})
