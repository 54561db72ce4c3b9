/*
 * Checks the veo studio through the job it builds and the form it fills. Most cases lay a few
 * chosen fields over the studio's own form, build a job against a small price table, and compare
 * price, request body or messages. The rest call chooseMode or the handler for given fields
 * directly and look at the form afterwards.
 */
import { describe, expect, it } from 'vitest'
import { priceList } from '@/points/points'
import { readGiven } from '@/studio/studio'
import { chooseMode, veo, type VeoForm } from './veo'

const [one, two, clip] = ['https://a.b/1.png', 'https://a.b/2.png', 'https://a.b/3.mp4']
/**
 * The clone gives each case its own arrays. The form's own prompt stays unless a case replaces it,
 * so the message about a missing prompt doesn't turn up among the others.
 */
const formWith = (chosen: Partial<VeoForm>) => ({ ...structuredClone(veo.form), ...chosen })
const jobOf = (chosen: Partial<VeoForm>, quality = {}) =>
  veo.job(formWith(chosen), priceList({ veo: { quality } }))

// The length doesn't enter the price, so 12 seconds still cost 8. The key "1080P" is not the size
// "1080p", so its 20 is passed over for the studio's 16, and a number 0 counts as no price.
it.each([
  { of: 'a long clip, like a short one', chosen: { duration: 12 }, quality: {}, price: 8 },
  { of: 'the larger size', chosen: { size: '1080p' as const }, quality: { '1080P': 20 }, price: 16 },
  { of: 'a tenant’s own price', chosen: { size: '1080p' as const }, quality: { '1080p': '20' }, price: 20 },
  { of: 'a price of 0', chosen: {}, quality: { '720p': 0 }, price: 8 },
])('$of: $price points a copy', ({ chosen, quality, price }) => {
  const { price: said, request } = jobOf(chosen, quality)
  expect(said).toBe(price)
  // The body repeats the price that the job states, and the two must not drift apart.
  expect(request).toMatchObject({ body: { points_cost: price } })
})

describe('each mode sends the media that its field shows', () => {
  const images = [clip, one, two]
  const frames = { mode: 'image', keyframes: true, images } as const
  // The clip stands first on purpose: the picture mode has to skip it and send the next entry. The
  // references hold four entries, of which three are sent. The frames are swapped against the
  // list, which shows that they come from their own fields.
  it.each([
    { when: 'text', chosen: { images }, type: 'TEXT', sent: [] },
    { when: 'one picture', chosen: { mode: 'image', images }, type: 'FIRST&LAST', sent: [one] },
    {
      when: 'frames',
      chosen: { ...frames, firstFrame: [two], lastFrame: [one] },
      type: 'FIRST&LAST',
      sent: [two, one],
    },
    {
      when: 'references',
      chosen: { mode: 'ref', images: [...images, one] },
      type: 'REFERENCE',
      sent: images,
    },
  ] as const)('$when', ({ chosen, type, sent }) => {
    expect(jobOf(chosen as Partial<VeoForm>).request).toMatchObject({
      body: { images: JSON.stringify(sent), generation_type: type },
    })
  })
})

it.each([
  {
    without: 'a picture, though there is a video',
    chosen: { mode: 'image', images: [clip] },
    says: '请上传参考图片',
  },
  {
    without: 'a first frame',
    chosen: { mode: 'image', keyframes: true, lastFrame: [one] },
    says: '请上传首帧图片',
  },
  { without: 'references', chosen: { mode: 'ref' }, says: '请上传参考素材（图片或视频）' },
  {
    without: 'a ratio that suits references',
    chosen: { mode: 'ref', images: [clip], aspect_ratio: '9:16' },
    says: '参考生视频暂不支持 9:16，请改用 16:9',
  },
] as const)('stops without $without', ({ chosen, says }) => {
  // The checks also hold false for what is in order, and entries that are no text. Only the
  // strings are messages.
  const faults = jobOf(chosen as unknown as Partial<VeoForm>).checks.filter(
    (check) => typeof check === 'string',
  )
  // Comparing the whole list also proves that no second message appears.
  expect(faults).toEqual([says])
})

it('the mode for references leaves the upright ratio and the frames, once', () => {
  const form = formWith({ mode: 'image', keyframes: true, aspect_ratio: '9:16' })
  chooseMode(form, 'ref')
  expect(form).toMatchObject({ mode: 'ref', keyframes: false, aspect_ratio: '16:9' })
})

// Where a first frame and a picture come together, the frame wins and the picture is left out. An
// empty picture address counts as none, so the mode stays with text.
it.each([
  {
    what: 'frames',
    left: { first_frame_url: one, image: two },
    fills: { mode: 'image', keyframes: true, firstFrame: [one], images: [] },
  },
  { what: 'a picture', left: { image: one }, fills: { mode: 'image', keyframes: false, images: [one] } },
  { what: 'words alone', left: { prompt: '猫', image: '' }, fills: { mode: 'text', prompt: '猫' } },
])('takes $what from another page', ({ left, fills }) => {
  const form = formWith({})
  veo.takes!.given!(form, readGiven(left))
  expect(form).toMatchObject(fills)
})
