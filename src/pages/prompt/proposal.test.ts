/*
 * Follows a proposal from a work or template, through the check for missing fields and the merge
 * with what was saved meanwhile, to the body that is sent. The cases vary one complete proposal,
 * so each outcome comes from the fields that it names.
 */
import { describe, expect, it } from 'vitest'
import {
  bodyOf,
  changedIn,
  missingIn,
  newProposal,
  type Proposal,
  proposalOfTemplate,
  proposalOfWork,
  sampleFields,
} from './proposal'

const [picture, video] = ['https://media.test/uploads/a.png', 'https://media.test/uploads/a.mp4']
const complete: Proposal = { ...newProposal(), title: '猫', prompt: '海边的猫', image_url: picture }

describe('the body of a proposal', () => {
  it.each([
    {
      of: 'texts with blanks around them',
      given: { title: ' 猫 ', tags: ' 国风 ' },
      body: { title: '猫', tags: '国风' },
    },
    { of: 'a part of a point', given: { points_cost: '12.7' }, body: { points_cost: 12 } },
    { of: 'no price', given: { points_cost: '' }, body: { points_cost: 0 } },
    { of: 'a changed template', given: { id: 7 }, body: { id: 7 } },
    {
      of: 'a video in place of the picture',
      given: sampleFields(video),
      body: { image_url: '', video_url: video },
    },
  ])('holds $body for $of', ({ given, body }) => {
    // Only the named fields are compared; the next test covers the absence of `id`.
    expect(bodyOf({ ...complete, ...given })).toMatchObject(body)
  })

  it('names no template when it is new', () => expect(bodyOf(complete)).not.toHaveProperty('id'))
})

it.each([
  { given: { title: ' ' }, missing: '请输入模板标题' },
  { given: { prompt: '\n' }, missing: '请输入提示词内容' },
  { given: sampleFields(''), missing: '请上传视频或图片' },
  { given: {}, missing: '' },
])('with $given the user reads "$missing"', ({ given, missing }) => {
  expect(missingIn({ ...complete, ...given })).toBe(missing)
})

it('a work whose address does not tell its kind stays a video', () => {
  // The address has no file ending, so the sample's kind has to come from `mediaType`.
  const work = { prompt: '日落', mediaUrl: 'https://media.test/7', mediaType: 'video' }
  expect(proposalOfWork(work)).toMatchObject({ prompt: '日落', image_url: '', video_url: work.mediaUrl })
})

it('a template with a picture and a video is sent back as it came', () => {
  const template = {
    id: 7,
    title: '猫',
    prompt: '海边的猫',
    category_id: 3,
    image_url: picture,
    video_url: video,
    points_cost: 5,
    tags: '国风',
  }
  // `proposalOfTemplate` makes numbers of both ids but keeps the price as text; `bodyOf` turns "5"
  // into 5.
  const asText = { ...template, id: '7', category_id: '3', points_cost: '5' }
  expect(bodyOf(proposalOfTemplate(asText))).toEqual(template)
})

it('a template that was changed on two phones keeps the changes of both', () => {
  const opened = { ...complete, id: 7 }
  // The other phone saved a new prompt and a video; this one changed only the title, so all three
  // must survive.
  const now = { ...opened, prompt: '山里的猫', ...sampleFields(video) }
  expect(changedIn(now, { ...opened, title: '小猫' }, opened)).toEqual({ ...now, title: '小猫' })
  const own = sampleFields('b.png')
  // Only `image_url` differs from `opened`, yet both sample fields are taken. The empty
  // `video_url` must clear the other phone's video, or the template would hold two samples.
  expect(changedIn(now, { ...opened, ...own }, opened)).toEqual({ ...now, ...own })
})
