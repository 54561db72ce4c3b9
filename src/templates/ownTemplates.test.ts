/*
 * Checks how a row of the user's own templates becomes a cover and a review state.
 */
import { expect, it } from 'vitest'
import { readOwnTemplate } from './ownTemplates'

const site = location.origin
const still = 'x-oss-process=video/snapshot,t_1000,f_jpg,w_400,m_fast'
const small = 'x-oss-process=image/resize,w_400'

// A stored picture goes before the clip, and its old `w_40` query is cut off before `w_400` is
// added. A clip from elsewhere gives no still.
it.each([
  {
    has: 'a stored clip alone',
    row: { video_url: '/uploads/a.mp4' },
    cover: `${site}/uploads/a.mp4?${still}`,
  },
  { has: 'a clip from elsewhere', row: { video_url: 'https://a.b/c.mp4' }, cover: '' },
  {
    has: 'a picture that another page had cut',
    row: { image_url: '/uploads/a.jpg?x-oss-process=image/resize,w_40', video_url: '/uploads/a.mp4' },
    cover: `${site}/uploads/a.jpg?${small}`,
  },
  { has: 'nothing', row: {}, cover: '' },
])('a template with $has is shown by "$cover"', ({ row, cover }) => {
  expect(readOwnTemplate(row).cover).toBe(cover)
})

// The state may come as text. State 3 is in no table, so it looks open, and its empty text gets
// the default.
it.each([
  { audit_status: '1', audit_text: '已采纳', look: 'ok', review: '已采纳' },
  { audit_status: 2, audit_text: '未通过', look: 'bad', review: '未通过' },
  { audit_status: 3, audit_text: '', look: 'warn', review: '待审核' },
])('review state $audit_status is $review', ({ look, review, ...row }) => {
  expect(readOwnTemplate(row)).toMatchObject({ look, review })
})
