/*
 * Checks what the clip tools charge and send for clips of known and unknown length. Small wrappers
 * build a job from a clip and an optional quoted price, so that one table can cover several tools.
 * Subtitle removal is tested apart because it is paid by the minute, not by the second. The last
 * tests look at the checks and the request body of redrawing.
 */
import { expect, it } from 'vitest'
import type { Clip } from '@/media/upload/clips'
import { priceList } from '@/points/points'
import { motionControl } from './motion-control'
import { redraw } from './redraw'
import { lengthLabel, removeSubtitle } from './removeSubtitle'
import { upscale } from './upscale'

/**
 * Without an argument the clip has no length, as when its file could not be measured.
 */
const clip = (seconds?: number): Clip[] => [{ url: 'https://cdn.test/a.mp4', seconds }]
const prices = priceList({})

const studios = {
  upscale: (held: Clip[], quote?: object) => upscale.job({ clip: held }, prices, { ...quote }),
  motion: (held: Clip[], quote?: object) =>
    motionControl.job({ ...motionControl.form, clip: held }, prices, { ...quote }),
  redraw: (held: Clip[], quote?: object) => redraw.job({ ...redraw.form, clip: held }, prices, { ...quote }),
  // The same tool at 1080P, which has a higher price per second.
  fineRedraw: (held: Clip[], quote?: object) =>
    redraw.job({ ...redraw.form, resolution: '1080P', clip: held }, prices, { ...quote }),
}

// Seconds are rounded, then held between 1 and the tool's longest: 45 becomes 30, and 30 × 2.5 =
// 75. A quoted price that is 0, missing or unreadable gives way to the tool's own, so 7.6 seconds
// of motion cost 8 × 4 = 32.
it.each([
  { studio: 'upscale', length: 12.4, unit: 2, price: 24, seconds: 12 },
  { studio: 'upscale', length: 45, unit: '2.5', price: 75, seconds: 30 },
  { studio: 'upscale', length: 0.3, unit: 'abc', price: 2, seconds: 1 },
  { studio: 'motion', length: 7.6, unit: 0, price: 32, seconds: 8 },
  { studio: 'redraw', length: 7, unit: 6, price: 42, seconds: 7 },
  { studio: 'redraw', length: 2, unit: undefined, price: 12, seconds: 2 },
  { studio: 'fineRedraw', length: 15.4, unit: undefined, price: 165, seconds: 15 },
] as const)('$studio of $length seconds at $unit points costs $price', (row) => {
  const job = studios[row.studio](clip(row.length), { unit_points: row.unit })
  expect(job).toMatchObject({ price: row.price, request: { body: { seconds: row.seconds } } })
  expect(job.least).toBeUndefined()
})

// An unknown length is paid as the longest one, here 15 × 6 = 90 for redrawing. `least` is the
// lower price for the button, 3 × 6 = 18.
it.each([
  { studio: 'upscale', least: 2, price: 60, seconds: 30 },
  { studio: 'motion', least: 4, price: 120, seconds: 30 },
  { studio: 'redraw', least: 18, price: 90, seconds: 15 },
  { studio: 'fineRedraw', least: 33, price: 165, seconds: 15 },
] as const)('$studio of a clip without a length costs $price, and no less than the button says', (row) => {
  const { studio, seconds, ...price } = row
  expect(studios[studio](clip())).toMatchObject({ ...price, request: { body: { seconds } } })
})

// 0.4 rounds to 0 seconds but is still a known length, so the notice must not depend on the
// rounded value.
it.each([
  { length: undefined, isTold: true },
  { length: 0.4, isTold: false },
  { length: 7, isTold: false },
])('a clip of $length seconds is sent as the longest one, and its user hears it: $isTold', (row) => {
  const { success } = studios.redraw(clip(row.length))
  expect(success?.toast?.includes('已按 15 秒上限提交') ?? false).toBe(row.isTold)
})

// Started minutes are paid in full, after fractions of a second are dropped: 60.8 is one minute,
// 61 is two. An unknown length costs one minute, is sent as 0 and has no label.
it.each([
  { length: 45, standard: 40, pro: 100, label: '45秒（按1分钟计）' },
  { length: 60.8, standard: 40, pro: 100, label: '1分钟' },
  { length: 61, standard: 80, pro: 200, label: '1分1秒（按2分钟计）' },
  { length: 125, standard: 120, pro: 300, label: '2分5秒（按3分钟计）' },
  { length: undefined, standard: 40, pro: 100, label: '' },
])('subtitles of $length seconds go for $standard or $pro points', ({ length, label, ...points }) => {
  for (const quality of ['standard', 'pro'] as const) {
    const job = removeSubtitle.job({ clip: clip(length), quality }, prices)
    expect(job).toMatchObject({
      price: points[quality],
      request: { body: { duration: Math.floor(length ?? 0) } },
    })
  }
  expect(lengthLabel(clip(length)[0]!)).toBe(label)
})

// Without a clip the price is that of one minute. A number written as text counts. For the
// standard quality 0 and null are different cases, giving 10 and 40.
it.each([
  { set: { standard: '12.5', pro: 0 }, standard: 12.5, pro: 100 },
  { set: { standard: 0, pro: 'abc' }, standard: 10, pro: 100 },
  { set: { standard: null }, standard: 40, pro: 100 },
])('a minute at $set costs $standard or $pro points', ({ set, ...points }) => {
  const tenant = priceList({ remove_subtitle: { quality: set } })
  for (const quality of ['standard', 'pro'] as const)
    expect(removeSubtitle.job({ clip: [], quality }, tenant).price).toBe(points[quality])
})

it.each([
  { when: 'it is too long', form: { clip: clip(20) }, says: '原片 20 秒超出 15 秒上限，请先裁剪后再生成' },
  {
    when: 'the new character is missing',
    form: { mode: 'replace' as const },
    says: '换角色需要上传角色图片',
  },
  { when: 'nothing says what to change', form: { prompt: ' ' }, says: '请填写改造描述' },
])('a clip is not redrawn when $when', ({ form, says }) => {
  // The row's form comes last, so it spoils one thing in a form that is otherwise filled in.
  const { checks } = redraw.job({ ...redraw.form, clip: clip(7), prompt: '水墨', ...form }, prices)
  // Checks that pass are false, and the first truthy one is taken. A check that is a function
  // would be found too, so these texts must stand before any such check.
  expect(checks.find(Boolean)).toBe(says)
})

it('a character goes along only where the page asks for one', () => {
  const character = ['https://cdn.test/a.png']
  const sent = (mode: 'replace' | 'style') =>
    redraw.job({ ...redraw.form, mode, character, clip: clip(7) }, prices).request
  expect(sent('replace')).toMatchObject({ body: { images: JSON.stringify(character) } })
  // The form still holds the character, as after switching modes, yet an empty list is sent. Lists
  // travel as JSON texts.
  expect(sent('style')).toMatchObject({ body: { images: '[]', ref_videos: '["https://cdn.test/a.mp4"]' } })
})
