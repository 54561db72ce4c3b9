/*
 * Pins down what a question sends, which questions look things up in the web, and how marks on
 * replies are kept. The helpers build finished rounds and pass them to `chatRequest` with a fixed
 * session and two frames, so a case states only what matters to it.
 */
import { describe, expect, it } from 'vitest'
import { feedbackKey, readFeedback, writeFeedback } from './feedback'
import { chatRequest, isSearchQuery } from './request'
import { type ChatAttachment, newRound, type Outcome, type Round } from './round'

const image: ChatAttachment = { type: 'image', url: 'https://a.b/1.png' }
const video: ChatAttachment = { type: 'video', url: 'https://a.b/1.mp4' }
/**
 * Complete by default, since the reply of a round that is still "asked" would not count as an
 * answer.
 */
const round = (question: string, reply = '', outcome: Outcome = 'complete', media: ChatAttachment[] = []) =>
  newRound(question, media, { reply, outcome })
const send = (asked: Round, earlier: Round[] = []) =>
  chatRequest(asked, earlier, { session_id: 's1', frames: ['f1', 'f2'] })

it('a question goes out with its media and switches', () => {
  const asked = newRound(' 去哪里 ', [image, video, image], { searches: true })
  expect(send(asked)).toEqual({
    message: ' 去哪里 ',
    images: `${image.url},${image.url}`,
    video_url: video.url,
    frame_urls: 'f1,f2',
    enable_search: 1,
    creative: 0,
    history: '[]',
    session_id: 's1',
  })
})

describe('what was said before', () => {
  const user = (content: string, media?: ChatAttachment[]) => ({
    role: 'user',
    content,
    ...(media && { media }),
  })
  const assistant = (content: string) => ({ role: 'assistant', content })
  // Only what `hasAnswer` accepts becomes an assistant turn. Media without words are counted in
  // full, but just the first two attachments go along.
  it.each([
    { of: 'an answer', earlier: round('一', '1'), turns: [user('一'), assistant('1')] },
    { of: 'half an answer', earlier: round('一', '1', 'cut'), turns: [user('一'), assistant('1')] },
    { of: 'a refusal', earlier: round('一', '换个话题吧', 'refused'), turns: [user('一')] },
    { of: 'a stopped round', earlier: round('一', '已停止生成', 'stopped'), turns: [user('一')] },
    { of: 'a lost question', earlier: round('', '1'), turns: [assistant('1')] },
    {
      of: 'media alone',
      earlier: round('', '1', 'complete', [image, image, video]),
      turns: [user('（用户上传了2张图片、1个视频，未附带文字）', [image, image]), assistant('1')],
    },
  ])('tells of $of', ({ earlier, turns }) => {
    expect(JSON.parse(send(round('二'), [earlier]).history)).toEqual(turns)
  })

  it('goes back 60 turns', () => {
    // 35 rounds make 70 turns; keeping the last 60 drops rounds 0 to 4, so question 5 comes first.
    const earlier = Array.from({ length: 35 }, (_, number) => round(`${number}`, '答'))
    const turns = JSON.parse(send(round('二'), earlier).history)
    expect(turns).toHaveLength(60)
    expect(turns[0]).toEqual(user('5'))
  })
})

// The poem has ten characters between 今天 and 几号, where the pattern allows four. The long text
// names the weather, but has 62 characters, and the limit is 60.
it.each([
  ['今天天气怎么样', true],
  ['现在是几点', true],
  ['今天是星期几', true],
  ['最近有什么新消息', true],
  ['帮我写一段自我介绍', false],
  ['今天想写一首关于爱的诗，几号都行', false],
  [`${'很长'.repeat(30)}天气`, false],
  ['', false],
])('"%s" looks things up in the web: %s', (question, searches) => {
  expect(isSearchQuery(question)).toBe(searches)
})

it('the phone remembers which replies were liked, the 400 newest of them', () => {
  const key = feedbackKey('s1', round('', '海边'))
  // For two characters the sum stays below 2^31, so plain arithmetic gives the same hash as the
  // 32-bit steps.
  expect(key).toBe('s1:' + ((5381 * 33 + 0x6d77) * 33 + 0x8fb9).toString(36) + ':2')
  expect(feedbackKey('', round('', '海边'))).toMatch(/^local:/)
  const marks = Object.fromEntries(
    Array.from({ length: 400 }, (_, number) => [`s0:${number}`, 'up' as const]),
  )
  // This is mark 401, so `s0:0`, the first one written, falls out and `s0:1` stays.
  writeFeedback({ ...marks, [key]: 'down' })
  expect(Object.keys(readFeedback())).toHaveLength(400)
  expect(readFeedback()).toMatchObject({ [key]: 'down', 's0:1': 'up' })
})
