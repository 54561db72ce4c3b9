/*
 * Checks the price, the request and the refusals of the reference studio for both kinds, pixverse
 * and hailuo. Each case names a few form fields, which are laid over the page's own form and
 * handed to its job or quote method. The same choice mostly runs through both kinds, since they
 * share the scene but word it differently for their services. Nothing is sent: the tests look at
 * the job and the price question as plain objects.
 */
import { expect, it } from 'vitest'
import { priceList } from '@/points/points'
import type { Job } from '@/studio/studio'
import type { Fields } from '@/utils/values'
import { kinds } from './kinds'
import { referenceStudio } from './reference'

/**
 * Both studios are built once and shared by all tests, so the helpers below copy the form instead
 * of writing to it.
 */
const pages = { pixverse: referenceStudio(kinds.pixverse), hailuo: referenceStudio(kinds.hailuo) }
/**
 * One type serves both pages, because referenceStudio gives every kind the same form fields.
 */
type Form = typeof pages.hailuo.form
/**
 * The blanks around the prompt are there to be trimmed: the orders below expect the bare
 * character.
 */
const chosenOn = (page: keyof typeof pages, chosen: Partial<Form>) => ({
  ...pages[page].form,
  prompt: ' 猫\n',
  ...chosen,
})
/**
 * The price list can be empty, as the job takes its price from the quote or the usual 5 points a
 * second.
 */
const order = (page: keyof typeof pages, chosen: Partial<Form>, quote?: Fields): Job<Form> =>
  pages[page].job(chosenOn(page, chosen), priceList({}), quote)
/** What is left of it on its way. */
const sent = (value: unknown) => JSON.parse(JSON.stringify(value))

/**
 * The name marks a clip as the user's own; fromLibrary has none, so its 9 seconds are not charged.
 */
const own = (seconds?: number) => ({ url: `https://a/${seconds}.mp4`, name: 'a.mp4', seconds })
const fromLibrary = { url: 'https://a/old.mp4', seconds: 9 }
/**
 * Every kind of material is filled in at once, so a case also shows that what belongs to other
 * modes stays out of the order.
 */
const media = { images: ['a', 'b'], firstFrame: ['first'], lastFrame: ['last'], referenceVideo: [own(7)] }
const image = { mode: 'image', ...media }
const ref = { mode: 'ref', ...media }

// In the case with clips, 6.6 and 2.4 seconds round to 7 and 2, and the library clip adds none.
// With the 5 seconds of the video that makes 14, at 5 points each 70. Pixverse is sent the sum,
// hailuo the 5 and the 9 apart.
it.each<{ of: string; chosen: Partial<Form>; price: number; pixverse: object; hailuo: object }>([
  {
    of: 'words',
    chosen: media,
    price: 25,
    pixverse: { scene: 't2v', seconds: 5, duration: 5, aspect_ratio: '16:9' },
    hailuo: { scene: 't2v', duration: 5, ratio: '16:9' },
  },
  {
    of: 'a picture without words',
    chosen: { ...image, prompt: '' },
    price: 25,
    pixverse: { scene: 'i2v', prompt: '', seconds: 5, duration: 5, image_url: 'a' },
    hailuo: { scene: 'i2v', prompt: '', duration: 5, first_frame_url: 'a' },
  },
  {
    of: 'two frames',
    chosen: { ...image, keyframes: true },
    price: 25,
    pixverse: {
      scene: 'kf2v',
      seconds: 5,
      duration: 5,
      image_url: 'first',
      first_frame_url: 'first',
      last_frame_url: 'last',
    },
    hailuo: { scene: 'kf2v', duration: 5, first_frame_url: 'first', last_frame_url: 'last' },
  },
  {
    of: 'a first frame alone',
    chosen: { ...image, keyframes: true, lastFrame: [] },
    price: 25,
    pixverse: { scene: 'i2v', seconds: 5, duration: 5, image_url: 'first' },
    hailuo: { scene: 'i2v', duration: 5, first_frame_url: 'first' },
  },
  {
    of: 'pictures',
    chosen: { ...ref, referenceVideo: [] },
    price: 25,
    pixverse: {
      scene: 'r2v',
      seconds: 5,
      duration: 5,
      aspect_ratio: '16:9',
      images: ['a', 'b'],
      ref_videos: [],
    },
    hailuo: {
      scene: 'r2v',
      duration: 5,
      ratio: '16:9',
      images: ['a', 'b'],
      ref_videos: [],
      ref_video_seconds: 0,
    },
  },
  {
    of: 'clips, whose seconds are paid for unless they come from the library',
    chosen: { ...ref, images: [], referenceVideo: [own(6.6), own(2.4), fromLibrary] },
    price: 70,
    pixverse: {
      scene: 'r2v',
      seconds: 14,
      duration: 0,
      aspect_ratio: '16:9',
      images: [],
      ref_videos: ['https://a/6.6.mp4', 'https://a/2.4.mp4', 'https://a/old.mp4'],
    },
    hailuo: {
      scene: 'r2v',
      duration: 5,
      ratio: '16:9',
      images: [],
      ref_videos: ['https://a/6.6.mp4', 'https://a/2.4.mp4', 'https://a/old.mp4'],
      ref_video_seconds: 9,
    },
  },
])('a video after $of costs $price points and is ordered as such', ({ chosen, price, pixverse, hailuo }) => {
  // An empty quote has no unit price, so the usual one applies.
  const orders = [order('pixverse', chosen, {}), order('hailuo', chosen, {})]
  expect(orders.map((job) => job.price)).toEqual([price, price])
  // A string among the checks is a message to the user; undefined means that none was raised.
  expect(orders.map(({ checks }) => checks.find((check) => typeof check === 'string'))).toEqual([
    undefined,
    undefined,
  ])
  // The case is spread last so that its empty prompt can replace the usual one.
  expect(orders.map(({ request }) => sent(request).body)).toEqual([
    { prompt: '猫', resolution: '720P', audio: 0, ...pixverse },
    { prompt: '猫', resolution: '768P', ...hailuo },
  ])
})

// A lone first frame is quoted as kf2v, although the order for it above goes out as i2v.
it.each<{ of: string; chosen: Partial<Form>; pixverse: object; hailuo: object }>([
  {
    of: 'a first frame alone, as for a pair',
    chosen: { ...image, keyframes: true, lastFrame: [], hasSound: true },
    pixverse: { scene: 'kf2v', seconds: 5, audio: 1, has_ref_video: 0 },
    hailuo: { scene: 'kf2v', duration: 5, ref_video_seconds: 0 },
  },
  {
    of: 'a clip',
    chosen: { ...ref, seconds: 10 },
    pixverse: { scene: 'r2v', seconds: 17, audio: 0, has_ref_video: 1 },
    hailuo: { scene: 'r2v', duration: 10, ref_video_seconds: 7 },
  },
])('the service is asked for the price of $of', ({ chosen, pixverse, hailuo }) => {
  expect(pages.pixverse.quote!(chosenOn('pixverse', chosen))).toEqual({
    method: 'Pixverse.GetPointsCost',
    body: { resolution: '720P', ...pixverse },
  })
  expect(pages.hailuo.quote!(chosenOn('hailuo', chosen))).toEqual({
    method: 'MinimaxVideo.GetPointsCost',
    body: { resolution: '768P', ...hailuo },
  })
})

// The 12 seconds are 5 of video and 7 of the clip in ref. A price of 0 or an unreadable one falls
// back to 5 points, hence 60.
it.each([
  { unit_points: '1.115', price: 13.38 },
  { unit_points: 0, price: 60 },
  { unit_points: 'x', price: 60 },
])('12 seconds cost $price points when the service says $unit_points', ({ unit_points, price }) => {
  expect(order('hailuo', ref, { unit_points }).price).toBe(price)
})

it.each<{ chosen: Partial<Form>; text: string }>([
  { chosen: { prompt: ' ' }, text: '请输入提示词' },
  { chosen: { ...ref, prompt: '' }, text: '请输入提示词' },
  { chosen: { ...image, images: [] }, text: '请上传参考图片' },
  { chosen: { ...image, keyframes: true, firstFrame: [] }, text: '请上传首帧图片' },
  { chosen: { mode: 'ref' }, text: '请至少上传一张参考图或一段参考视频' },
])('says “$text”', ({ chosen, text }) => {
  // The first truthy entry is the message expected; were its rule silent, the search would run on
  // to hasPoints and the test would fail.
  expect(order('hailuo', chosen).checks.find(Boolean)).toBe(text)
})
