/*
 * Follows a copied video from the model's raw answer to the order for the film: finding the
 * analysis in the text, making the first prompt, choosing pictures for each shot, and building the
 * request with its price. The cases share one small answer with a single shot, which names neither
 * number nor length.
 */
import { describe, expect, it } from 'vitest'
import { buildHotcopyFilmRequest, defaultFilmPrompt, matchShotSlots, parseHotcopyAnalysis } from './analysis'
import { copyRates, filmPrice, formatFilmDuration } from './options'
import type { ReferenceSlots, SlotKind } from './references'

const answer = { overall_style: '清新', shots: [{ summary: '海', prompt: '海边的猫' }] }
const json = JSON.stringify(answer)

describe('the analysis of a video', () => {
  // The thoughts hold a brace of their own, so they must go before the first { is looked for. The
  // shot's number and its 5 seconds are filled in by the parser.
  it.each([
    { in: 'plain', text: json },
    { in: 'thoughts and a fence', text: `<think>{"shots":\n</think>好的：\n\`\`\`json\n${json}\n\`\`\`` },
    { in: 'other words', text: `结果如下 ${json} 请查收` },
  ])('is found in $in', ({ text }) =>
    expect(parseHotcopyAnalysis(text)).toMatchObject({
      overall_style: '清新',
      shots: [{ shot_no: 1, seconds: 5 }],
    }),
  )
  // In the last case the only } stands before the {, so the cut between them is empty and cannot
  // be parsed.
  it.each(['', '{}', '没有', '{"shots":[]}', '{"shots":"三"}', '} {'])('is not there in %j', (text) =>
    expect(parseHotcopyAnalysis(text)).toBeUndefined(),
  )
})

const analysis = parseHotcopyAnalysis(json)!
it('a film begins with the style and the first shot', () => {
  expect(defaultFilmPrompt(analysis)).toBe(
    '整体风格：清新。海边的猫。（避免出现：画面抖动、肢体变形、面部扭曲、多余的肢体、文字乱码）',
  )
})

const slots: ReferenceSlots = { role: ['r1', 'r2'], product: ['p'], scene: ['s'] }
/**
 * Empties the shot's own words first, so that only those of the case can call for pictures.
 */
const shot = (words: object) => ({ ...analysis.shots[0]!, prompt: '', summary: '', ...words })
// Words that name no kind take all three. A user's choice beats the words and keeps its own order,
// and an empty choice means no pictures, not all of them.
it.each([
  { words: { summary: '女孩在厨房手持口红' }, kinds: ['role', 'product', 'scene'] },
  { words: { summary: '特写', prompt: '窗边' }, kinds: ['scene'] },
  { words: { summary: '特写' }, kinds: ['role', 'product', 'scene'] },
  { words: { summary: '女孩', imageKeys: ['scene', 'role'] as SlotKind[] }, kinds: ['scene', 'role'] },
  { words: { summary: '女孩', imageKeys: [] }, kinds: [] },
])('$words takes the pictures of $kinds', ({ words, kinds }) =>
  expect(matchShotSlots(shot(words), slots)).toEqual(kinds),
)

it('an order carries what the user has written, and one length for price and film', () => {
  // The second shot has no words and no usable length: it borrows the board's trimmed prompt,
  // takes every picture and counts as 5 seconds.
  const board = {
    script: '你好',
    emotion: '热情',
    prompt: ' 海边 ',
    shots: [shot({ summary: '女孩', dialogue: '早' }), { ...shot({}), seconds: Number.NaN }],
    slots,
    resolution: '720P',
    aspect: 'adaptive',
    isChained: false,
    voice: 'longwan_v2',
  }
  const request = buildHotcopyFilmRequest('t1', board)
  expect(request).toMatchObject({ aspect_ratio: '9:16', chain_mode: 'parallel', script: '你好' })
  expect(JSON.parse(request.shots)).toMatchObject([
    { seconds: 5, prompt: '海边', dialogue: '早', emotion: '热情', images: ['r1', 'r2'] },
    { seconds: 5, images: ['r1', 'r2', 'p', 's'] },
  ])
  // The price must count the unusable length as the order does: 60 points for two shots of 5
  // seconds.
  expect(filmPrice(board.shots, board.resolution, copyRates)).toBe(60)
})

it.each([
  [60, '1 分钟'],
  [75, '1 分 15 秒'],
  [45.4, '45 秒'],
  [0, '0 秒'],
])('%d seconds read "%s"', (seconds, text) => expect(formatFilmDuration(seconds)).toBe(text))
