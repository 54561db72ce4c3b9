/*
 * Checks which of several prices a job gets: the image's own, the chosen model's, the tenant's for
 * that model, or the one for its speed or kind. All cases share one tenant configuration, and each
 * compares both points and counts.
 */
import { expect, it } from 'vitest'
import { usageCost } from './usageCost'

/**
 * Switches and prices come as text or as numbers, and both must work. The 99 for sora_2 must not
 * show up in any result, since its switch is 0 and the routine price of 10 holds. There is no
 * `ad_video_productions`, so an advertisement costs 0 counts.
 */
const tenant = {
  model_billing_enable: '1',
  model_billing_pix_enable: 1,
  model_billing_pix_point: 12.1,
  model_billing_sora_2_enable: 0,
  model_billing_sora_2_point: 99,
  routine_video_point: 10,
  routine_video_point_fast: '5',
  routine_video_productions_fast: 1,
  ad_video_point: 8,
}

it.each([
  { when: 'an image', job: { type: 'image', generateCount: 4 }, cost: [10, 1] },
  { when: 'an image of the pro channel', job: { type: 'image', imageType: '2' }, cost: [20, 1] },
  {
    when: 'an image with the tenant’s price',
    job: { type: 'image', imageConfig: { normal_point: '7', normal_productions: 2 } },
    cost: [7, 2],
  },
  { when: 'three fast videos', job: { type: 1, video_type: 20, generateCount: 3 }, cost: [15, 3] },
  { when: 'an advertisement', job: { type: 2, generateCount: '2' }, cost: [16, 0] },
  {
    when: 'a model with its own price',
    job: { type: 1, video_type: 10, video_model: 'pix', generateCount: 3 },
    cost: [36.3, 0],
  },
  {
    when: 'a model whose price is off',
    job: { type: 1, video_type: 10, video_model: 'sora_2' },
    cost: [10, 0],
  },
  {
    when: 'a chosen model that costs only counts',
    job: { type: 1, video_type: 10, modelBilling: { deduct_times: 2 }, generateCount: 2 },
    cost: [0, 4],
  },
  {
    when: 'a chosen model without prices of its own',
    job: { type: 1, video_type: 10, modelBilling: { deduct_point: null, deduct_times: null } },
    cost: [10, 0],
  },
])('$when costs $cost (points, counts)', ({ job, cost: [point, productions] }) => {
  expect(usageCost(job, tenant)).toEqual({ point, productions })
})
