/*
 * Checks the design studio: which service method an order goes to, what it costs, and how a tap on
 * a style changes the prompt. A photo decides the method, with or without words beside it.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { design, toggleStyle } from './design'

const image_url = 'https://a.b/room.png'
const byPhoto = { image_url, aspect_ratio: '4:3', count: 1, project: 'design' }
/**
 * Neither body carries the 4 copies that the test asks for: the photo's says 1, and this one has
 * no count.
 */
const byWords = { model: 'design', aspect_ratio: '4:3', type: 'image', project: 'design' }

it.each([
  { from: 'words', prompt: '客厅', images: [], method: 'Video.Create', body: { ...byWords, prompt: '客厅' } },
  {
    from: 'a photo and words',
    prompt: '客厅',
    images: [image_url],
    method: 'Imitate.Generate',
    body: { ...byPhoto, prompt: '客厅' },
  },
  {
    from: 'a photo alone',
    prompt: ' ',
    images: [image_url],
    method: 'Imitate.Generate',
    body: { ...byPhoto, prompt: '室内装修设计' },
  },
])('a design from $from goes to $method', ({ prompt, images, method, body }) => {
  const { request, checks } = design.job({ ...design.form, prompt, images, count: 4 }, priceList({}))
  // toEqual also fails on additional fields. Only an order from words is grouped.
  expect(request).toEqual({ method, body, ...(images.length ? {} : { grouped: true }) })
  expect(checks[0]).toBe(false)
})

// base.default goes before default. Even a 0 there hides the outer 20 and leads to the usual 15,
// while a base without a default lets the 20 through.
it.each([
  { priced: {}, price: 15 },
  { priced: { base: { default: '12.5' }, default: 20 }, price: 12.5 },
  { priced: { base: { default: 0 }, default: 20 }, price: 15 },
  { priced: { base: { other: 9 }, default: 20 }, price: 20 },
])('costs $price points with $priced', ({ priced, price }) => {
  expect(design.job(design.form, priceList({ design: priced })).price).toBe(price)
})

// A style that is missing is added behind a comma; one that is there is taken out along with its
// comma, whether it stands first, last or in between.
it.each([
  { typed: '', style: '北欧', gives: '北欧' },
  { typed: '客厅', style: '北欧', gives: '客厅，北欧' },
  { typed: '现代简约，奶油风', style: '现代简约', gives: '奶油风' },
  { typed: '奶油风，现代简约，北欧', style: '现代简约', gives: '奶油风，北欧' },
  { typed: '客厅，北欧', style: '北欧', gives: '客厅' },
  { typed: '工业风家庭办公室', style: '工业', gives: '风家庭办公室' },
])('a tap on $style turns "$typed" into "$gives"', ({ typed, style, gives }) => {
  expect(toggleStyle(typed, style)).toBe(gives)
})
