/*
 * Checks what remakeOf hands to a studio page: pictures, frames, personal media and the mode in
 * the route. The cases are raw records that workOf sends through readTask and normalizeWorkItem.
 * Without a second argument remakeOf takes the work for the user's own; with one it is somebody
 * else's, and that address may stand in for missing pictures.
 */
import { describe, expect, it } from 'vitest'
import { normalizeWorkItem } from './readWork'
import { readTask } from './records'
import { remakeOf } from './remake'

const workOf = (record: object) => normalizeWorkItem(readTask({ id: 12, status: 'success', ...record }))
const [one, two] = ['https://a.b/1.png', 'https://a.b/2.webp']

describe('the pictures of an order go along', () => {
  // The first field that holds a picture wins. So "[]" lets product_image step in, a clip in
  // `images` is sifted out and `image` found instead, and "lost", which is no JSON, counts as an
  // empty order.
  it.each([
    { from: 'a list', order: { images: [one, two] }, pictures: [one, two] },
    { from: 'a list as text', order: JSON.stringify({ images: JSON.stringify([one]) }), pictures: [one] },
    { from: 'one address', order: { images: one }, pictures: [one] },
    { from: 'a product', order: { images: '[]', product_image: one, model_image: two }, pictures: [one] },
    { from: 'a first frame', order: { first_frame_url: one }, pictures: [one] },
    { from: 'a clip', order: { images: ['https://a.b/1.mp4'], image: one }, pictures: [one] },
    { from: 'words', order: { prompt: '海' }, pictures: [] },
    { from: 'no known order', order: 'lost', pictures: [] },
  ])('from $from, never the result', ({ order, pictures }) => {
    const { left } = remakeOf(workOf({ request_params: order, result_url: 'https://a.b/result.png' }))
    expect(left).toMatchObject({ image: pictures[0] ?? '', image_urls: pictures })
  })

  // A list gives a last frame only if the order marks it as a pair, here by "adaptive"; with "r2v"
  // the key is missing, which reads as undefined.
  it.each([
    { maker: 'with fields', order: { first_frame_url: one, last_frame_url: two }, last: two },
    { maker: 'with a list', order: { images: [one, two], aspect_ratio: 'adaptive' }, last: two },
    { maker: 'that follows both', order: { images: [one, two], scene: 'r2v' }, last: undefined },
  ])('as first and last frame of a maker $maker: $last', ({ order, last }) => {
    expect(remakeOf(workOf({ request_params: order })).left.last_frame_url).toBe(last)
  })
})

it.each([
  { of: 'the face of somebody who speaks', order: { image_url: '/me.png' }, field: 'face_image' as const },
  { of: 'their voice', order: { audio_url: '/me.mp3' }, field: 'sounds' as const },
  { of: 'their video', order: { video_url: '/me.mp4' }, field: 'clips' as const },
  { of: 'a clip to follow', order: { ref_videos: '["/me.mp4"]' }, field: 'clips' as const },
  { of: 'a person in other clothes', order: { model_image: '/me.png' }, field: 'model_image' as const },
])('$of comes back to its own user alone', ({ order, field }) => {
  const work = workOf({ request_params: order })
  expect(JSON.stringify(remakeOf(work).left[field])).toContain('/me.')
  // The second argument leaves these fields out altogether, so the key itself must be missing, not
  // just empty.
  expect(remakeOf(work, '/c.mp4').left).not.toHaveProperty(field)
})

// These works have no order, so nothing but the result can fill `image`.
it.each([
  { result: '/c.webp', image: /\/c\.webp$/ },
  { result: '/c.mp4?x=1', image: /^$/ },
  { result: '/c.mp3', image: /^$/ },
])('somebody else begins with the result $result only if it is a picture', ({ result, image }) => {
  expect(remakeOf(workOf({ result_url: result }), result).left.image).toMatch(image)
})

// A mode named in the order wins; otherwise "image" in the project or model code means text2image.
it.each([
  { work: { project_code: 'wanxiang', request_params: { wanxiang_mode: 'img2video' } }, mode: 'img2video' },
  { work: { project_code: 'wanxiang', model_code: 'wan2.7-image-pro' }, mode: 'text2image' },
  { work: { project_code: 'wanxiang_image' }, mode: 'text2image' },
])('$work opens the mode that made it', ({ work, mode }) => {
  expect(remakeOf(workOf(work)).route).toBe(`/pages/video/wanxiang?mode=${mode}`)
})
