/*
 * Checks how raw section settings become the values drawn, and with them the countdown and the
 * colour that goes on below a header. Most cases are tables of input and expected reading.
 */
import { expect, it } from 'vitest'
import { timeOf } from '@/utils/time'
import { headerBaseColor } from './headerBaseColor'
import { timeLeft } from './sections/countdown'
import { cssLengths, getSectionConfig } from './settings'

// A setting left out and one that is emptied can read differently: hero cards without a radius get
// 16, with radius 0 they get 28. The last row has a type that exists only on the object prototype,
// so its config must come back as it is.
it.each([
  { type: 'hero_cards', config: {}, read: { radius: 16, padding: '0 16px' } },
  { type: 'hero_cards', config: { radius: 0, padding: '' }, read: { radius: 28, padding: '0 24rpx' } },
  { type: 'grid_menu', config: { cols: '4', rows: -1 }, read: { cols: 4, rows: 2 } },
  { type: 'grid_menu', config: { swiper: null }, read: { swiper: true } },
  { type: 'grid_menu', config: { swiper: false }, read: { swiper: false } },
  { type: 'notice', config: { radius: 0, height: '40px' }, read: { radius: 0, height: '40px' } },
  { type: 'notice', config: { scrollable: 0 }, read: { scrollable: false } },
  { type: 'feed_ad', config: { show_cta: 'false', title: '' }, read: { show_cta: false, title: '' } },
  { type: 'product_card', config: { price: 0 }, read: { price: '' } },
  { type: 'product_card', config: { price: '0' }, read: { price: '0' } },
  { type: 'media_cards', config: { cards: [] }, read: { cards: [] } },
  { type: 'blank', config: { height: 0 }, read: { height: 20 } },
  { type: 'toString', config: { a: 1 }, read: { a: 1 } },
])('$type with $config reads $read', ({ type, config, read }) => {
  // Only the settings named in the row are compared; the result holds the other defaults too.
  expect(getSectionConfig({ id: '1', type, config })).toMatchObject(read)
})

it('gives media cards four places to fill when nothing is set', () => {
  expect(getSectionConfig({ id: '1', type: 'media_cards' }).cards).toHaveLength(4)
})

it('understands screen-relative lengths', () => {
  expect(cssLengths('0 24rpx 8px')).toBe('0 calc(24 * var(--rpx)) 8px')
})

const now = timeOf('2027-01-01 12:00:00')
// Hours don't wrap into days: 90061 seconds read 25:01:01. A past end stops at zero, and an end
// that can't be read counts as a whole day.
it.each([
  { end: '2027-01-02 13:01:01', left: '25:01:01' },
  { end: ' 2027-01-01T12:00:09 ', left: '00:00:09' },
  { end: '2026-12-31 12:00:00', left: '00:00:00' },
  { end: '', left: '24:00:00' },
  { end: '明天', left: '24:00:00' },
])('counts $left until "$end"', ({ end, left }) => {
  expect(timeLeft(end, now).join(':')).toBe(left)
})

// In a gradient the last colour counts, even one with commas inside; without a colour that can be
// read, the fixed one stands.
it.each([
  { header: ' #fff ', base: '#fff' },
  { header: 'linear-gradient(180deg, #DCE8FB 0%, rgba(1, 2, 3, 0.5) 100%)', base: 'rgba(1, 2, 3, 0.5)' },
  { header: 'linear-gradient(red, blue)', base: '#F3F6FD' },
])('goes on below "$header" with $base', ({ header, base }) => {
  expect(headerBaseColor(header)).toBe(base)
})
