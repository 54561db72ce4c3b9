/*
 * Checks that an imitate job names the same price in its own field and in the request, that the
 * number of copies stays out of the body, and which complaint comes first when something is
 * missing.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { imitate } from './imitate'

/**
 * The empty first entry shows that the job looks for the first real address, and the leading space
 * that the prompt goes out untrimmed.
 */
const filled = { ...imitate.form, images: ['', 'https://a.b/1.png'], prompt: ' 海边日落' }
const body = {
  image_url: 'https://a.b/1.png',
  prompt: ' 海边日落',
  aspect_ratio: '3:4',
  count: 1,
  points_cost: 10,
}

it.each([
  { of: 'the usual choices', chosen: {}, base: {}, copies: 1, sent: {} },
  { of: 'four copies', chosen: { count: 4 }, base: {}, copies: 4, sent: {} },
  {
    of: 'a tenant’s own price',
    chosen: {},
    base: { default: '12.5' },
    copies: 1,
    sent: { points_cost: 12.5 },
  },
  { of: 'a price of 0', chosen: {}, base: { default: '0' }, copies: 1, sent: {} },
])('$of: every copy is one request that names its own price', ({ chosen, base, copies, sent }) => {
  const job = imitate.job({ ...filled, ...chosen }, priceList({ imitate: { base } }))
  // The expected price is read from the expected body, so a job whose two prices differ fails
  // here.
  expect(job).toMatchObject({ copies, price: { ...body, ...sent }.points_cost, request: { verb: 'get' } })
  expect(job.request).toHaveProperty('body', { ...body, ...sent })
})

it.each([
  { missing: 'both', chosen: imitate.form, told: '请上传参考图片' },
  { missing: 'the words', chosen: { ...filled, prompt: ' \n' }, told: '请输入描述' },
])('without $missing nothing is sent', ({ chosen, told }) => {
  // The first truthy entry is the one that counts. With both missing, that is the complaint about
  // the picture, as it stands before the one about the words.
  expect(imitate.job(chosen, priceList({})).checks.find(Boolean)).toBe(told)
})
