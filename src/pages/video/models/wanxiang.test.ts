/*
 * Checks the wanxiang studio: prices and request bodies for the five modes, the seconds that are
 * paid, the messages for missing input, and how modes, links and earlier works change the form.
 * Most cases start from one filled form with two pictures, a clip and a prompt, and override just
 * the fields they are about.
 */
import { expect, it } from 'vitest'
import { megabyte } from '@/media/upload'
import { priceList } from '@/points/points'
import { fillFrom, type PaidRequest } from '@/studio/studio'
import { chooseMode, secondsOf, wanxiang, type WanxiangForm } from './wanxiang'

const image = 'https://a.b/1.png'
/**
 * 8.2 seconds are paid as 9, which the prices of both modes with a clip build on.
 */
const clip = { url: 'https://a.b/2.mp4', seconds: 8.2 }
const formWith = (chosen: Partial<WanxiangForm>): WanxiangForm => ({
  ...wanxiang.form,
  images: [image, 'https://a.b/3.png'],
  video: [clip],
  prompt: '猫',
  ...chosen,
})
/**
 * The form holds two pictures, but the request carries the first one only.
 */
const images = JSON.stringify([image])

// By mode: (35 + 1) * 9 = 324; (35 + 0) * 9 = 315, where the chosen 10 seconds don't count because
// the clip's length does; 2 + 1 * 10 + 20 = 32; 2 + 0 * 5 + 10 = 12; and a flat 1 for a picture.
it.each<{ chosen: Partial<WanxiangForm>; price: number; sent: object }>([
  {
    chosen: { mode: 'faceswap', quality: '1080p' },
    price: 324,
    sent: { model: 'wan2.2-animate-mix', images, video_url: clip.url, seconds: 9, size: '1280*720' },
  },
  {
    chosen: { mode: 'img2motion', seconds: 10 },
    price: 315,
    sent: { model: 'wan2.2-animate-move', images, video_url: clip.url, seconds: 9 },
  },
  {
    chosen: { mode: 'img2video', quality: '1080p', seconds: 10, ratio: '1:1', prompt: '' },
    price: 32,
    sent: { model: 'wan2.7-i2v', images, video_url: undefined, size: '960*960', prompt: '视频生成' },
  },
  {
    chosen: { mode: 'text2video' },
    price: 12,
    sent: { model: 'wan2.7-t2v', images: undefined, video_url: undefined, seconds: 5 },
  },
  {
    chosen: { mode: 'text2image' },
    price: 1,
    sent: { model: 'wan2.7-image-pro', images: undefined, type: 'video', size: '768*1360', seconds: 5 },
  },
])('$chosen.mode costs $price points', ({ chosen, price, sent }) => {
  const job = wanxiang.job(formWith(chosen), priceList({}))
  expect(job.price).toBe(price)
  const body = { ...sent, wanxiang_mode: chosen.mode, points_cost: price }
  expect(job.request).toMatchObject({ body })
})

it('a tenant prices single parts, and what cannot be read stays as it was', () => {
  const prices = priceList({ wanxiang: { quality: { '1080p': '2' }, mode: { img2video: 'abc' } } })
  const form = formWith({ mode: 'img2video', quality: '1080p', seconds: 10 })
  // 2 for the mode, whose "abc" is passed over, plus the tenant's 2 * 10 for the quality, plus 20
  // for the length.
  expect(wanxiang.job(form, prices).price).toBe(42)
})

// A known length goes before the size, however large the file. By size, two megabytes make a
// second: ten give 5, and a small rest is rounded up to 1.
it.each([
  { when: 'its length', clip: { seconds: 7.4, size: 99 * megabyte }, seconds: 8 },
  { when: 'only its size', clip: { size: 10 * megabyte }, seconds: 5 },
  { when: 'a very small size', clip: { size: 300_000 }, seconds: 1 },
  { when: 'nothing', clip: {}, seconds: 5 },
])('a clip is paid by $when: $seconds seconds', ({ clip, seconds }) => {
  expect(secondsOf(formWith({ video: [{ url: image, ...clip }] }))).toBe(seconds)
})

// The first two cases run in the form's initial mode, faceswap, which needs both a picture and a
// clip. The third has no pictures either, which shows that a mode from text doesn't ask for one.
it.each([
  { lacks: 'a picture', chosen: { images: [] }, says: '请上传图片' },
  { lacks: 'a clip', chosen: { video: [] }, says: '请上传参考视频' },
  { lacks: 'words', chosen: { mode: 'text2image' as const, prompt: ' ', images: [] }, says: '请输入描述' },
])('says that it lacks $lacks', ({ chosen, says }) => {
  const { checks } = wanxiang.job(formWith(chosen), priceList({}))
  expect(checks.filter((check) => typeof check === 'string')).toEqual([says])
})

it('a mode without a clip lets it go, and the other one with a clip keeps it', () => {
  const form = formWith({ mode: 'faceswap', seconds: 10 })
  chooseMode(form, 'img2motion')
  // Both modes work with a clip, so the change between them keeps it.
  expect(form.video).toEqual([clip])
  chooseMode(form, 'img2video')
  expect(form).toMatchObject({ mode: 'img2video', video: [], seconds: 5, prompt: '猫' })
})

// "constructor" is a name that every plain object inherits, so it would pass a test that looks
// beyond the object's own keys.
it.each([
  { asked: 'text2image', opens: 'text2image' },
  { asked: 'x', opens: 'faceswap' },
  { asked: 'constructor', opens: 'faceswap' },
])('a link to the mode "$asked" opens $opens', ({ asked, opens }) => {
  // A copy, because the handler writes the mode into the form it gets, and the studio's own form
  // is shared by the other cases.
  const form = { ...wanxiang.form }
  wanxiang.takes!.choice!(form, { mode: asked })
  expect(form.mode).toBe(opens)
})

it.each(['挥手', ''])('a work that was ordered with "%s" comes back with it', (prompt) => {
  const { request } = wanxiang.job(formWith({ prompt }), priceList({}))
  const form = { ...wanxiang.form }
  fillFrom((request as PaidRequest).body, form, wanxiang)
  expect(form.prompt).toBe(prompt)
})
